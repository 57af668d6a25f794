import { parseChartOption } from '@/utils/chartOption'
import { recordsOf, type LooseRecord } from '@/utils/looseFields'
import { readLooseJson } from '@/utils/looseJson'

export const chartOpening = /```\s*echarts/i
export const linkListOpening = '```hlv-inner-chain'
export const chartFence = /```\s*echarts([\s\S]*?)```/i
export const linkListFence = /```hlv-inner-chain([\s\S]*?)```/

/** For complete answers: the end of the text closes a fence that was left open. */
export const lastChartFence = /```\s*echarts([\s\S]*?)(?:```|`{0,2}\s*$)/i
export const lastLinkListFence = /```hlv-inner-chain([\s\S]*?)(?:```|`{0,2}\s*$)/

/**
 * Reads the body of a chart fence, for live and stored answers alike: an option, or a list of records to draw as bars.
 * Models sometimes omit the outer braces.
 */
export function extractChartConfig(body: string): LooseRecord | undefined {
  const text = body.trim()
  if (text.startsWith('[')) {
    const records = recordsOf(readLooseJson(text))
    if (!records[0]?.series) return records
  }
  return parseChartOption(/^["']?\w+["']?\s*:/.test(text) ? `{${text}}` : text, { asWritten: true })
}
