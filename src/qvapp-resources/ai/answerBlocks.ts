/*
 * Cuts assistant markdown into typed blocks and puts web addresses in place of file ids. `parse`
 * looks for quoted lines first, then for link and chart fences, then for picture and film links.
 * Each cut gives the text before the match, the blocks made from it, and whatever parsing the rest
 * yields. A fence that can't be read stays visible as markdown. For pictures, `resolvePictureUrls`
 * fetches the addresses that `applyPictureUrls` then writes into the text.
 */
import { markRaw } from 'vue'
import { getFileUrlsByIds, getFileUrlsByResourceFileIds, type StoredFile } from '@/api/resourceFilesApi'
import { isInTable, videoLinksToTags } from '@/components/ai/markdown/mdConfig'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { isRecord } from '@/utils/looseFields'
import { extractChartConfig, lastChartFence, lastLinkListFence } from '../utils/chartFence'

export interface AnswerBlock {
  type: 'markdown' | 'thoughts' | 'list' | 'chart' | 'ref' | (string & {})
  subType?: string | null
  id?: string
  data?: any
}

export const chartTypes = ['chart', 'bi', 'pie', 'bar', 'line', 'table']
const knownTypes = [...chartTypes, 'list', 'ref', 'thoughts']

export const createMarkdownContent = (content: string): AnswerBlock => ({
  type: 'markdown',
  data: { content },
})

/**
 * Blocks whose data is no record are dropped, so callers can read `data.content` directly, though
 * it may still be undefined.
 */
export const markdownBlocksOf = (blocks?: AnswerBlock[] | null) =>
  (blocks ?? []).filter(block => block.type === 'markdown' && isRecord(block.data))

/**
 * `markRaw` keeps Vue from wrapping the whole option in reactive proxies. An option without a
 * typed first series counts as a bar chart.
 */
export const chartBlock = (option: any): AnswerBlock => ({
  type: 'chart',
  subType: option.series?.[0]?.type ?? 'bar',
  data: markRaw(option),
})

/** A block of an unknown type shows as markdown. */
export const asKnownBlock = (block: AnswerBlock): AnswerBlock =>
  knownTypes.includes(block.type) ? block : { ...block, type: 'markdown' }

/**
 * The presence of a key decides, not its value: `{ avatar: null }` is still a customer. An audio
 * record may carry a `visitId` too, so `audioId` is tested first.
 */
function listKind(first: unknown) {
  if (!isRecord(first)) return 'default'
  if ('avatar' in first) return 'customer'
  return 'audioId' in first ? 'audio' : 'visitId' in first ? 'visit' : 'default'
}

/** The blocks of a link fence's JSON, up to the first element that is no object. */
export function linkListBlocks(json: unknown): { blocks: AnswerBlock[]; isComplete: boolean } {
  const blocks: AnswerBlock[] = []
  for (const item of Array.isArray(json) ? json : [json]) {
    if (!isRecord(item)) return { blocks, isComplete: false }
    const block: AnswerBlock = { ...item, type: item.type || 'list' }
    // A `subType` given in the JSON wins over the one derived from the first record.
    if (block.type === 'list') block.subType ||= listKind(block.data?.[0])
    blocks.push(block)
  }
  return { blocks, isComplete: true }
}

/**
 * Must stay free of capture groups, because `split` would mix their matches into the text between
 * the runs.
 */
const thoughtRun = /^>.*(?:\n>.*)*/gm
const pictureLink = /!\[[^[\]]*\]\((?:hlv|resource)_file:\/\/[\w.]+\)/g
const videoLink = /\[[^[\]]*\.mp4\]\((?:hlv|resource)_file:\/\/[^()\s]+\)/g
/**
 * `matchAll` works on a copy of the pattern, so the shared global patterns carry no position from
 * one call to the next. Links in table cells are passed over, since a cut there would break the
 * table.
 */
const firstOutsideTables = (link: RegExp, text: string) =>
  [...text.matchAll(link)].find(({ index }) => !isInTable(text, index))

const textBlocks = (text: string) => (text.trim() ? [createMarkdownContent(text.trim())] : [])
const before = (match: RegExpExecArray) => match.input.slice(0, match.index)
const after = (match: RegExpExecArray) => match.input.slice(match.index + match[0].length).trim()

type LinkResolver = (link: string) => Promise<string>

/** Cuts the markdown of a stored answer into blocks. */
export class MarkdownBlockParser {
  private options: { onImageFound?: LinkResolver; onVideoFound?: LinkResolver }

  constructor(options: MarkdownBlockParser['options'] = {}) {
    this.options = options
  }

  async parse(source: unknown): Promise<AnswerBlock[]> {
    if (!source || typeof source !== 'string') return []
    const text = source.replace(/\r\n/g, '\n')
    if (/^>/m.test(text)) return this.processThoughts(text)
    const links = lastLinkListFence.exec(text)
    const chart = lastChartFence.exec(text)
    // The earlier fence has to go first: the text before a match becomes plain markdown and is not
    // parsed again. The same holds for the picture and film below.
    if (links && !(chart && chart.index < links.index))
      return this.around(links, this.processInnerChain(links))
    if (chart) return this.around(chart, this.processEcharts(chart))
    const picture = firstOutsideTables(pictureLink, text)
    const video = firstOutsideTables(videoLink, text)
    const link = video && !(picture && picture.index < video.index) ? video : picture
    if (!link) return [createMarkdownContent(text)]
    const resolve = link === video ? this.options.onVideoFound : this.options.onImageFound
    // The link itself stays when there is no resolver or it gives null or undefined; an empty
    // string is taken as the answer.
    return this.around(link, [createMarkdownContent((await resolve?.(link[0])) ?? link[0])])
  }

  private async around(match: RegExpExecArray, blocks: AnswerBlock[]) {
    return [...textBlocks(before(match)), ...blocks, ...(await this.parse(after(match)))]
  }

  private async processThoughts(text: string) {
    // The match can't be null, because `parse` comes here only when some line starts with ">".
    const thoughts = text
      .match(thoughtRun)!
      .flatMap(run => run.split('\n'))
      .map(line => line.slice(1).trim())
      .filter(Boolean)
    const blocks: AnswerBlock[] = []
    // All quoted runs share one thoughts block, placed after the text before the first run. "前\n>
    // 一\n中\n> 二\n后" gives 前, then the thoughts 一 and 二, then 中 and 后.
    for (const [index, between] of text.split(thoughtRun).entries()) {
      // Trimming can move an indented ">" to a line start; it is still part of the text.
      blocks.push(...(/^\s*>/.test(between) ? textBlocks(between) : await this.parse(between.trim())))
      if (index === 0 && thoughts.length)
        blocks.push({ type: 'thoughts', data: { thoughts, status: 'completed', thinkTime: '' } })
    }
    return blocks
  }

  private processInnerChain([fence, json]: RegExpExecArray) {
    try {
      const { blocks, isComplete } = linkListBlocks(JSON.parse(json))
      // A list that breaks off keeps its readable blocks and shows the whole fence after them, so
      // no content is lost.
      return isComplete ? blocks : [...blocks, createMarkdownContent(fence)]
    } catch {
      return [createMarkdownContent(fence.trim())]
    }
  }

  private processEcharts([fence, body]: RegExpExecArray) {
    try {
      const option = extractChartConfig(body)
      if (option) return [chartBlock(option)]
    } catch (error) {
      reportError('stored chart not read', error)
    }
    return [createMarkdownContent(fence.trim())]
  }
}

export async function resolvePictureUrls(ids: {
  hlv_pictures?: string[] | null
  resource_pictures?: string[] | null
}): Promise<StoredFile[]> {
  // An empty list of ids sends no request. Both lookups run together, and if either rejects, so
  // does the whole call.
  const responses = await Promise.all([
    ids.hlv_pictures?.length ? getFileUrlsByIds(ids.hlv_pictures) : undefined,
    ids.resource_pictures?.length ? getFileUrlsByResourceFileIds(ids.resource_pictures) : undefined,
  ])
  return responses
    .flatMap(response => listOf(response?.data))
    .filter(({ url }) => url)
    .map(({ id, url }) => ({ id, url }))
}

export function applyPictureUrls(markdown: string, pictures: StoredFile[]) {
  // The added dots make the id match as a whole, with or without an extension: "1.jpg." starts
  // with "1.", but "12." does not. A link without a known address stays as it is.
  const known = markdown.replace(
    /(?:hlv|resource)_file:\/\/([\w.-]+)/g,
    (link, target: string) =>
      pictures.find(({ id, url }) => url && `${target}.`.startsWith(`${id}.`))?.url ?? link,
  )
  // The view looks up the other films, as long as they are links.
  return known.replace(/!?\[[^[\]]*\]\(https?:[^()\s]+\)/g, link => videoLinksToTags(link))
}
