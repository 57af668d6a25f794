/*
 * Describes the metrics by which salespeople are ranked, formats a row's value for the chosen
 * metric and builds the parameters for opening the deals behind it. One table drives both
 * functions: an entry without `deals` is shown as a percentage and cannot be opened.
 */
import type { Id } from '@/qvapp-vrz/util/api/records'
import {
  type DateChipSelection,
  drillPeriod,
  type StatisticalParams,
} from '@/qvapp-vrz/util/statisticalParams'
import type { SaleRank } from '@/qvapp-vrz/util/statisticsRecords'
import { numberOf } from '@/utils/looseFields'
import { withCommas } from '@/utils/money'

export interface RankMetric {
  label: string
  id: string
  /** Sent as `dataType`. */
  enum: number
  /** Conversion rates have no deals to open. */
  deals?: { title: string; dataType: number; searchType: string }
}

/**
 * `enum` and `deals.dataType` are separate numberings: 认购金额 has enum 3 but opens deals of dataType
 * 2, as 认购套数 does.
 */
export const rankMetrics: RankMetric[] = [
  { label: '认筹数量', id: 'rcsl', enum: 1, deals: { title: '认筹', dataType: 1, searchType: '2' } },
  { label: '认筹转化率', id: 'rczhl', enum: 9 },
  { label: '认购套数', id: 'rgts', enum: 2, deals: { title: '认购', dataType: 2, searchType: '2' } },
  { label: '认购金额', id: 'rgje', enum: 3, deals: { title: '认购', dataType: 2, searchType: '1' } },
  { label: '认购转化率', id: 'rgzhl', enum: 10 },
  { label: '签约套数', id: 'qyts', enum: 4, deals: { title: '签约', dataType: 3, searchType: '2' } },
  { label: '签约金额', id: 'qyje', enum: 5, deals: { title: '签约', dataType: 3, searchType: '1' } },
  { label: '签约转化率', id: 'qyzhl', enum: 11 },
]

export const saleNameOf = (row: SaleRank) => row.name || row.nickName || ''

/**
 * Rates arrive in hundredths of a percent, so 1234 becomes 12.34%. Amounts get the suffix 万
 * without being converted. Null and undefined give '-', while 0 is shown as a value.
 */
export function metricText(value: unknown, { deals }: RankMetric) {
  if (value == null) return '-'
  if (!deals) return `${(numberOf(value) / 100).toFixed(2)}%`
  return `${withCommas(value)}${deals.searchType === '1' ? '万' : ''}`
}

export function rankDrillOf(row: SaleRank, { deals }: RankMetric, period: DateChipSelection, estateId: Id) {
  if (!deals) return
  // `title` is split off because it belongs inside `deep`, while the remaining two fields are
  // spread at the top level.
  const { title, ...kind } = deals
  return {
    saleId: row.saleId,
    saleName: saleNameOf(row),
    ...drillPeriod(period),
    ...kind,
    type: 3,
    tradeIds: [],
    deep: { title, requrl: 'doneStatisticsCusData', showNum: 6 },
    id: `${estateId}--${row.saleId}`,
  } satisfies StatisticalParams
}
