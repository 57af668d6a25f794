/*
 * Turns blocks into plain text for copying, with `blockText` choosing the form by block type.
 * Tables become tab-separated lines under a title row, with columns and cells read through
 * `normalizeColumns` and `getCellText`, so rows may be arrays or records. Charts, images and files
 * give an empty string.
 */
import { firstList, firstText, type LooseRecord } from '@/utils/looseFields'
import { answerToPlainText } from '@/utils/markdownToPlainText'
import type { AgentMessageBlock, TableColumn } from './blocks'

export const formatJsonBlock = (value: unknown) => `\`\`\`json\n${JSON.stringify(value, null, 2)}\n\`\`\``

export function formatReferenceBlock(metadata: LooseRecord): string {
  const lines = (firstList(metadata, 'references') ?? []).map((reference, at) => {
    const title = firstText(reference, 'title', 'name') || `参考资料 ${at + 1}`
    const url = firstText(reference, 'url')
    const snippet = firstText(reference, 'snippet', 'text')
    return `- ${title}${url && `：${url}`}${snippet && `\n  ${snippet}`}`
  })
  // Without references the whole metadata is shown as a JSON fence instead of nothing.
  return lines.join('\n') || formatJsonBlock(metadata)
}

/**
 * Given columns win. Otherwise the first row alone decides: ["a", "b"] gives keys "0" and "1" with
 * titles 列1 and 列2, and a record gives its own keys.
 */
export function normalizeColumns(columns: TableColumn[], [first]: unknown[]): TableColumn[] {
  if (columns.length) return columns
  if (Array.isArray(first)) return first.map((_, at) => ({ key: String(at), title: `列${at + 1}` }))
  return Object.keys(first ?? {}).map(key => ({ key, title: key }))
}

export function getCellText(row: any, key: string): string {
  // Null becomes an empty string here, so the object test below never prints "null".
  const cell = row?.[key] ?? ''
  if (Array.isArray(cell)) return cell.join('，')
  return typeof cell === 'object' ? JSON.stringify(cell) : String(cell)
}

/** What "copy" takes from a block. */
export function blockText(block: AgentMessageBlock): string {
  if (block.type === 'markdown') return answerToPlainText(block.text)
  if (block.type === 'json') return JSON.stringify(block.data, null, 2)
  if (block.type === 'reference') return formatReferenceBlock(block.metadata)
  if (block.type !== 'table') return ''
  const columns = normalizeColumns(block.columns, block.rows)
  const rows = block.rows.map(row => columns.map(({ key }) => getCellText(row, key)))
  return [columns.map(({ title }) => title), ...rows].map(cells => cells.join('\t')).join('\n')
}
