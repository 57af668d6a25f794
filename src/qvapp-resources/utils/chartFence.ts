import { parseChartOption } from '@/utils/chartOption'

export const chartOpening = /```\s*echarts/i
export const linkListOpening = '```hlv-inner-chain'
export const chartFence = /```\s*echarts([\s\S]*?)```/i
export const linkListFence = /```hlv-inner-chain([\s\S]*?)```/

/** For complete answers: the end of the text closes a fence that was left open. */
export const lastChartFence = /```\s*echarts([\s\S]*?)(?:```|`{0,2}\s*$)/i
export const lastLinkListFence = /```hlv-inner-chain([\s\S]*?)(?:```|`{0,2}\s*$)/

/** Reads the body of a chart fence, for live and stored answers alike. Models sometimes omit the outer braces. */
export function extractChartConfig(body: string) {
  const text = body.trim()
  return parseChartOption(/^["']?\w+["']?\s*:/.test(text) ? `{${text}}` : text, { asWritten: true })
}
