/** What the summary tabs decide, without their view. */
import type { SummaryStreamChunk, SummaryTab } from '@/api/summaryApi'
import type { SummaryTemplate } from '@/api/template-api'
import { textOf, trimmedText } from '@/utils/looseFields'
import { markdownToPlainText } from '@/utils/markdownToPlainText'
import { AudioStatus } from '@/utils/recordingLabels'

/** A summary as a tab: what the server sent, and how far its own run has got. */
export interface RunningTab extends SummaryTab {
  /** Its run is under way, on this page. */
  isStreaming?: boolean
  /** Why the last run failed. */
  problem?: string
  /** What it was run with, when that happened on this page. */
  template?: SummaryTemplate
}

export const isWriting = (tab: RunningTab) => Boolean(tab.isStreaming) || tab.status === 0

export const noResult = '暂时没有分析结果～ 检查录音原文'

/** What a message adds to the reply. */
export function chunkText(chunk: SummaryStreamChunk | undefined): string {
  if (typeof chunk === 'string') return chunk === '[DONE]' ? '' : chunk
  if (!chunk || typeof chunk !== 'object') return ''
  if (chunk.event === 'NODE_MESSAGE') return String(chunk.content ?? '')
  return textOf(chunk.payload?.text) || textOf(chunk.content) || textOf(chunk.text)
}

export const isStreamComplete = (chunk: SummaryStreamChunk | undefined) =>
  chunk === '[DONE]' || (typeof chunk === 'object' && chunk?.event === 'COMPLETE')

const fenced = /^\s*```(?:markdown|md)[^\S\n]*\n([\s\S]*?)\n?```\s*$/i
/** Values come with JSON in double quotes, which would end at its first key. */
const markedValue = /\bdataset="(\{[^>]*?\})"/g

/** The markdown to draw: models like to wrap it in a fence. */
export function shownText({ highlightingContent, reply }: Pick<SummaryTab, 'highlightingContent' | 'reply'>) {
  const text = highlightingContent || reply || ''
  const inside = fenced.exec(text)?.[1] ?? text.replaceAll('```markdown', '').replaceAll('```', '')
  return inside.replace(markedValue, (_, value: string) => `dataset='${value.replaceAll("'", '&#39;')}'`)
}

/** Outside viewers see what was shared with them and nothing else. */
export function summariesToShow<T extends SummaryTab>(
  list: T[],
  ids: string[],
  { isOutside, isShare }: { isOutside?: boolean; isShare?: boolean },
): T[] {
  if (!isOutside && !(isShare && ids.length)) return list
  return list.filter(({ id }) => ids.includes(String(id)))
}

/** Which tab stands after a load: the wanted template, the tab that was open, the one that the route names. */
export function tabAfterLoad(
  tabs: SummaryTab[],
  {
    wanted,
    before,
    target,
    index,
  }: {
    wanted?: { id?: unknown; templateId?: unknown }
    before?: { id?: unknown; templateId?: unknown }
    target?: string
    index: number
  },
): number {
  const ofTemplate = (template: unknown) =>
    trimmedText(template)
      ? tabs.findIndex(({ templateId }) => trimmedText(templateId) === trimmedText(template))
      : -1
  const ofSummary = (id: unknown) =>
    trimmedText(id) ? tabs.findIndex(tab => trimmedText(tab.id) === trimmedText(id)) : -1
  const places = wanted
    ? [ofTemplate(trimmedText(wanted.templateId) || wanted.id)]
    : [ofSummary(before?.id), ofTemplate(before?.templateId), before ? -1 : ofSummary(target)]
  const found = places.find(place => place >= 0)
  return found ?? Math.max(0, Math.min(index, tabs.length - 1))
}

/** `number` 1 likes, any other dislikes; the same again takes it back. */
export function changeLike(tab: SummaryTab, number: number) {
  const [own, other] = number === 1 ? (['like', 'noLike'] as const) : (['noLike', 'like'] as const)
  const count = (kind: typeof own) => Number(tab[`${kind}Count`]) || 0
  const change: Partial<SummaryTab> = {
    [own]: tab[own] === 1 ? 0 : 1,
    [`${own}Count`]: Math.max(0, count(own) + (tab[own] === 1 ? -1 : 1)),
    [`${other}Count`]: count(other),
  }
  if (tab[own] !== 1 && tab[other] === 1) {
    change[other] = 0
    change[`${other}Count`] = Math.max(0, count(other) - 1)
  }
  Object.assign(tab, change)
}

const menuWidth = 132
const edge = 16

/** Under its tab, within the window; in px of the strip's box. */
export function tabMenuPlace(
  tab: { left: number; width: number; bottom: number },
  strip: { left: number; top: number },
  windowWidth: number,
) {
  const middle = tab.left + tab.width / 2 - menuWidth / 2
  const left = Math.max(edge, Math.min(middle, windowWidth - edge - menuWidth))
  return { left: left - strip.left, top: tab.bottom - strip.top + 8 }
}

/** Why a record has no summary, and whether running a template helps. */
export function emptyReason(record: { status?: number; shortAudio?: boolean; isOutside?: boolean }) {
  if (record.isOutside) return { text: '分享的总结已被删除或没有选择总结', canRun: false }
  if (record.shortAudio) return { text: '录音过短，暂不支持分析', canRun: false }
  if (record.status === AudioStatus.transcriptionFailed)
    return { text: '录音没有转写成功，无法生成总结', canRun: false }
  if (record.status === AudioStatus.waiting || record.status === AudioStatus.transcribing)
    return { text: '录音转写完成后自动生成总结', canRun: false }
  return { text: '暂无总结', canRun: true }
}

/** The text file that a summary becomes. */
export const getDownloadSummaryData = (summary: SummaryTab) => ({
  title: summary.question || '总结',
  content: markdownToPlainText(shownText(summary)),
})
