/*
 * Turns a reply of loosely known shape into a flat list of typed blocks. `parseFinalMessage` takes
 * the content out of the message, `contentToBlocks` sorts each item by its shape and declared
 * type, and `splitMarkdownBlocks` cuts text at charts and embedded images. JSON is tried before
 * markdown, and repeated charts are dropped last, within one message. Charts read from fences are
 * kept in a map that all messages share.
 */
import type { ChartRecord } from '@/utils/chartLayout'
import { parseChartOption } from '@/utils/chartOption'
import {
  firstFilled,
  firstList,
  firstPresent,
  firstText,
  isRecord,
  parseJsonObject,
  recordOf,
  type LooseRecord,
} from '@/utils/looseFields'
import type { AgentComponent } from './cards'
import { stripDiagrams } from './stripDiagrams'

export interface TableColumn {
  key: string
  title: string
}

export type AgentMessageBlock =
  | { type: 'markdown'; text: string }
  | { type: 'echarts'; option: ChartRecord; title?: string }
  | { type: 'table'; columns: TableColumn[]; rows: unknown[] }
  | { type: 'image'; url: string; title: string }
  | { type: 'file'; url: string; filename: string }
  | { type: 'json'; data: unknown }
  | { type: 'reference'; metadata: LooseRecord }

const textKeys = ['text', 'content', 'markdown', 'value']
const blockTypes = ['json', 'table', 'image', 'file', 'echarts', 'reference']
/**
 * Keys that wrap a message without being its content. `contentOf` tests them when there is no
 * content field: a message with only `role` and `id` is empty, while one further key such as
 * `rows` makes the whole message the content.
 */
const envelopeKey =
  /^(?:role|type|id|name|status|metadata|annotations|additional_kwargs|components|component_?events|error(?:_?message)?|final_?message|(?:message|run|thread|conversation)_?id|(?:created|updated)_?at)$/i
/**
 * Group 1 is the code in a fence, groups 2 and 3 are the alt text and data URL of an image. The
 * closing fence is required, so a chart that is still arriving is not matched yet.
 */
const chartOrImage =
  /```(?:echarts|chart|javascript|js)[ \t]*\n([\s\S]*?)```|!\[([^\]]*)\]\((data:image\/[^)]*)\)/gi

function chartBlock(source: unknown, title?: string): AgentMessageBlock | undefined {
  const option = parseChartOption(source)
  return option?.series?.length ? { type: 'echarts', option, title } : undefined
}

const keptCharts = 50
/**
 * Failures are stored too, as undefined, which is why the lookup asks `has` before `get`.
 */
const fencedCharts = new Map<string, AgentMessageBlock | undefined>()

/** A reply that grows is cut anew with each piece of text; its charts are read once, and stay as drawn. */
function fencedChart(source: string) {
  if (!fencedCharts.has(source)) {
    // Emptying the map bounds its size. Charts still in use are then parsed again and get new
    // block objects.
    if (fencedCharts.size >= keptCharts) fencedCharts.clear()
    fencedCharts.set(source, chartBlock(source))
  }
  return fencedCharts.get(source)
}

function imageBlockFromUrl(given: string, title = ''): AgentMessageBlock | undefined {
  const url = given.trim()
  if (/^data:image\//i.test(url)) {
    const comma = url.indexOf(',')
    // A data URL that was shortened with dots, or has nothing after its comma, cannot be drawn and
    // gives no block.
    if (/\.\.\.|…/.test(url) || comma < 0 || comma === url.length - 1) return undefined
    // Whitespace is allowed because base64 may be broken over lines; any other foreign character
    // rejects the image.
    if (/;base64,/i.test(url) && /[^A-Za-z0-9+/=\s]/.test(url.slice(comma + 1))) return undefined
  }
  return url ? { type: 'image', url, title } : undefined
}

function splitMarkdownBlocks(source: string): AgentMessageBlock[] {
  const text = stripDiagrams(source)
  const blocks: AgentMessageBlock[] = []
  const addText = (piece: string) => piece.trim() && blocks.push({ type: 'markdown', text: piece })
  let from = 0
  for (const match of text.matchAll(chartOrImage)) {
    const [whole, chart, alt, image] = match
    addText(text.slice(from, match.index))
    const block = image ? imageBlockFromUrl(image, alt) : fencedChart(chart)
    // A fence that holds no chart, such as ordinary `js` code, stays in the text with its fence
    // marks. An unusable image is left out.
    if (block) blocks.push(block)
    else if (!image) addText(whole)
    from = match.index + whole.length
  }
  addText(text.slice(from))
  // Blank text still gives one markdown block, which `isRenderableBlock` turns down later.
  return blocks.length ? blocks : [{ type: 'markdown', text }]
}

function detectJsonBlock(item: unknown): AgentMessageBlock | undefined {
  const data = Array.isArray(item) ? item : parseJsonObject(item)
  if (data) return { type: 'json', data }
  if (!isRecord(item) || 'type' in item) return undefined
  const text = firstFilled(item, ...textKeys) ?? ''
  // A text key may hold something other than text: a record there becomes the data, while a number
  // such as { value: 5 } keeps the whole item as data.
  if (typeof text !== 'string') return { type: 'json', data: isRecord(text) ? text : item }
  // The text is tested once more on its own, so { text: '{"a":1}' } becomes a JSON block for a =
  // 1, and { text: 'hello' } goes on to markdown.
  if (text.trim()) return detectJsonBlock(text)
  // Blank text under a known key is an empty reply, not data. A record with none of those keys is
  // shown as JSON.
  return textKeys.some(key => key in item) ? undefined : { type: 'json', data: item }
}

function tableBlock(item: LooseRecord): AgentMessageBlock {
  const rows = firstList(item, 'rows', 'data.rows', 'data') ?? []
  // Array rows are read by position, so their columns get the keys "0", "1" and so on, whatever
  // names were sent. Record rows need the column's own key. The first row decides for the whole
  // table.
  const columns = (firstList(item, 'columns', 'headers', 'data.columns') ?? []).map((column, at) => {
    const key = isRecord(column) ? firstText(column, 'key', 'field', 'name', 'title') : String(column ?? '')
    return {
      key: Array.isArray(rows[0]) ? String(at) : key,
      title: firstText(column, 'title', 'label') || key,
    }
  })
  return { type: 'table', columns, rows }
}

const typedItems: Record<string, (item: LooseRecord) => AgentMessageBlock | undefined> = {
  echarts: item =>
    chartBlock(
      firstFilled(item, 'option', 'metadata.option', 'data.option', 'content', 'text', 'data'),
      firstText(item, 'title', 'metadata.title'),
    ),
  table: tableBlock,
  image: item => imageBlockFromUrl(firstText(item, 'url', 'src'), firstText(item, 'title')),
  file: item => ({
    type: 'file',
    url: firstText(item, 'url', 'signed_url', 'signedUrl'),
    filename: firstText(item, 'filename', 'name', 'title') || '文件',
  }),
  // Only undefined is skipped, so `data: null` stays null and is not rendered, instead of falling
  // back to the item itself.
  json: item => ({ type: 'json', data: [item.data, item.content, item].find(value => value !== undefined) }),
  reference: item => ({ type: 'reference', metadata: recordOf(item.metadata ?? item.data) }),
}

function contentToBlocks(item: unknown): AgentMessageBlock[] {
  const json = detectJsonBlock(item)
  if (json) return [json]
  if (!isRecord(item)) return splitMarkdownBlocks(String(item ?? ''))
  const type = item.type ?? 'markdown'
  // A typed item that yields nothing, such as a chart without series, becomes an empty list here
  // and disappears.
  if (blockTypes.includes(type)) return [typedItems[type](item) ?? []].flat()
  const value = firstFilled(item, ...textKeys)
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value ?? '')
  // The text goes round again as a bare string, so that JSON inside a text item is found. A string
  // returns before it reaches this line, so this happens once at most.
  if (type === 'text' || type === 'markdown') return contentToBlocks(text)
  return splitMarkdownBlocks(text || JSON.stringify(item, null, 2))
}

/** Pies with the same title and slices are the same chart, whatever the order of the slices. */
function chartIdentity(option: ChartRecord): string {
  const series: ChartRecord[] = option.series ?? []
  // Only a chart made up entirely of pies is compared loosely. In other charts the order of the
  // data can matter, so the full option is the identity.
  if (!series.length || series.some(({ type }) => type !== 'pie')) return JSON.stringify(option)
  const slices = (data: unknown) =>
    [data ?? []]
      .flat()
      .map(slice => JSON.stringify(isRecord(slice) ? [slice.name, slice.value] : slice))
      .sort()
  return JSON.stringify([
    option.title?.text ?? '',
    series.map(({ name, data }) => [name ?? '', slices(data)]),
  ])
}

function contentOf(message: unknown): unknown {
  if (!isRecord(message)) return message
  const key = ['content', 'contents', 'text'].find(name => name in message)
  if (key) return message[key]
  return blockTypes.includes(message.type) || Object.keys(message).some(name => !envelopeKey.test(name))
    ? message
    : ''
}

export function parseFinalMessage(message: unknown) {
  const charts = new Set<string>()
  // Content may be one item or a list; `flat` makes both a list of items.
  const blocks = [contentOf(message)]
    .flat()
    .flatMap(contentToBlocks)
    .filter(block => {
      if (block.type !== 'echarts') return true
      const identity = chartIdentity(block.option)
      // `add` returns the set, which is truthy, so the first chart of its kind is recorded and
      // kept in one step.
      return !charts.has(identity) && charts.add(identity)
    })
  return { role: firstPresent(message, 'role') ?? 'assistant', blocks, raw: message }
}

export function isRenderableBlock(block: AgentMessageBlock): boolean {
  if (block.type === 'markdown') return !!block.text.trim()
  if (block.type === 'table') return block.columns.length + block.rows.length > 0
  if (block.type === 'json') return block.data != null
  if (block.type === 'reference') return Object.keys(block.metadata).length > 0
  // A chart block is made only when it has series, so it needs no further test; images and files
  // need a URL.
  return block.type === 'echarts' || !!block.url
}

/**
 * A reply whose only card is still "incomplete" counts as empty.
 */
export const hasRenderableReply = (reply: {
  text: string
  blocks: AgentMessageBlock[]
  components: AgentComponent[]
}) =>
  !!reply.text.trim() ||
  reply.blocks.some(isRenderableBlock) ||
  reply.components.some(({ streamStatus }) => streamStatus !== 'incomplete')
