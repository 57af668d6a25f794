/*
 * Turns a funnel answer into the texts and ordered stages of a chart, and works out the shape of
 * the stages. Both funnels share the visit and deal stages; the visit stage gets a rate only in
 * the report funnel, where another stage comes before it. The widths are computed apart from the
 * stages, from a plain list of values in the same order.
 */
import type { LooseRecord } from '@/utils/looseFields'
import { numberOf } from '@/utils/looseFields'

interface FunnelStage {
  id: string
  name: string
  value: number | string
  rate?: string
}

export interface FunnelPage {
  desc: string
  seriesName: string
  stages: FunnelStage[]
}

/** The rates arrive in percent. */
const formatFunnelRate = (rate: unknown) => `${numberOf(rate).toFixed(2)}%`

const visitStage = (answer: LooseRecord) => ({
  id: 'visit',
  name: '到访客户（组）',
  value: answer.visitNumber ?? 0,
})
const dealStage = (answer: LooseRecord) => ({
  id: 'deal',
  name: '成交客户（套）',
  value: answer.dealNumber ?? 0,
  rate: formatFunnelRate(answer.visitDealRate),
})

export const buildReportFunnelPage = (answer: LooseRecord): FunnelPage => ({
  desc: '时间段内报备的客户中，有多少客户在当前已经到访，有多少客户在当前已经成交，展示此段时间到访客户的到访转化漏斗及成交转化漏斗',
  seriesName: '报备客户（人）',
  stages: [
    { id: 'report', name: '报备客户（人）', value: answer.reportNumber ?? 0 },
    { ...visitStage(answer), rate: formatFunnelRate(answer.reportVisitRate) },
    dealStage(answer),
  ],
})

export const buildVisitFunnelPage = (answer: LooseRecord): FunnelPage => ({
  desc: '时间段内到访的客户中，有多少客户在当前已经成交，展示此段时间到访客户的成交转化漏斗',
  seriesName: '到访客户（组）',
  stages: [visitStage(answer), dealStage(answer)],
})

/** The top and bottom width of each stage's trapezoid, in percent of the row. */
export function funnelWidths(values: unknown[]) {
  // At least 1, so that an empty or all-zero funnel never divides by zero.
  const largest = Math.max(1, ...values.map(numberOf))
  // Values 200, 50 and 10 give widths 100, 30 and 30, as 30 is the least; each bottom is the next
  // top, and the last is 18.
  const widths = values.map(value => Math.max(30, (numberOf(value) / largest) * 100))
  return widths.map((top, at) => ({ top, bottom: widths[at + 1] ?? 18 }))
}
