import { parseChartOption } from '@/utils/chartOption'

export const chartOpening = /```\s*echarts/i
export const chartFence = /```\s*echarts([\s\S]*?)```/i
export const linkListOpening = '```hlv-inner-chain'

/** Reads the body of a chart fence, for live and stored answers alike. Models sometimes omit the outer braces. */
export function extractChartConfig(body: string) {
  const text = body.trim()
  return parseChartOption(/^["']?\w+["']?\s*:/.test(text) ? `{${text}}` : text)
}
