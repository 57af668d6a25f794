import { fileUrlCache, findFile, videoTag, type FileLink } from '@/components/ai/markdown/mdConfig'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { copyText } from '@/platform/share'
import { answerToPlainText } from '@/utils/markdownToPlainText'
import { markdownBlocksOf, type AnswerBlock } from './answerBlocks'

type Answer = { contextData?: AnswerBlock[] | null }

/** The first file link of a text with its address, which is empty when the lookup fails. */
export async function lookUpFileLink(text: string) {
  const match = /\((hlv)_file:\/\/([\w.]+)\)/.exec(text) ?? /\((resource)_file:\/\/([\w.]+)\)/.exec(text)
  if (!match) return undefined
  const [link, kind, target] = match
  const file = { kind, id: target.split('.')[0] } as FileLink
  if (!fileUrlCache.get(file)) await findFile(file)
  return { address: link.slice(1, -1), target, url: fileUrlCache.get(file) ?? '' }
}

export async function processResourceLink(text: string, kind: 'image' | 'video' = 'image') {
  const file = await lookUpFileLink(text)
  if (file) return kind === 'video' ? videoTag(file.url) : text.split(file.address).join(file.url)
  const webAddress = kind === 'video' && /\[[^\]]*\]\((https?:\/\/[^\s)]+)\)/.exec(text)?.[1]
  return webAddress ? videoTag(webAddress) : text
}

const mediaPatterns = [
  /!\[[^\]]*\]\([^)]*\.(?:png|jpe?g|gif|webp|bmp|svg|mp4|webm|ogg)\)/i,
  /<video/i,
  /\[VIDEO_PLACEHOLDER_/i,
  /(?:hlv|resource)_file:\/\/[^\s)]*\.(?:mp4|webm|ogg|mov)/i,
]

export const calculateShowMore = ({ contextData }: Answer) =>
  markdownBlocksOf(contextData)
    .map(({ data }) => String(data.content ?? ''))
    .some(text => text.length > 100 || mediaPatterns.some(pattern => pattern.test(text)))

/** Some answers hold their block list as JSON text; returns its first block's content, or undefined for other text. */
export function contentOfBlockJson(text: string): string | undefined {
  try {
    const parsed = JSON.parse(text.replace(/[\r\n]/g, ''))
    return typeof parsed === 'object' ? String(parsed?.[0]?.data?.content ?? '') : undefined
  } catch {
    return undefined
  }
}

/** Copies markdown with its media named in words. Resolves to whether it did. */
export async function copyAnswerText(markdown: string) {
  const text = answerToPlainText(
    markdown.replace(/!\[[^\]]*\]\([^)]*\)/g, '【图片】').replace(/<video[\s\S]*?<\/video>/gi, '【视频】'),
  )
  if (!text) {
    showToast('没有可复制文案')
    return false
  }
  try {
    await copyText(text)
    showToast('复制成功')
    return true
  } catch (error) {
    reportError('answer not copied', error)
    showToast('复制失败')
    return false
  }
}

/** All that an answer says; charts and lists may stand between its texts. */
export const textOfAnswer = ({ contextData }: Answer) =>
  markdownBlocksOf(contextData)
    .map(({ data }) => String(data.content ?? ''))
    .map(text => contentOfBlockJson(text) ?? text)
    .filter(text => text.trim())
    .join('\n\n')

export const copyAnswer = (answer: Answer) => copyAnswerText(textOfAnswer(answer))
