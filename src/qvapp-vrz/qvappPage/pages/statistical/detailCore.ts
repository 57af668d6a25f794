/** What the detail pages share: their record, their request, and the way to the next level. */
import { onPageShow } from '@/platform/pages'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { barParams } from '@/qvapp-vrz/components/charts/options'
import {
  type DrillRequest,
  drillPages,
  type StatisticalParams,
  storedParams,
} from '@/qvapp-vrz/util/statisticalParams'
import { statisticsApi } from '@/qvapp-vrz/util/statisticsApi'
import type { BarListRow, BarResponse } from '@/qvapp-vrz/util/statisticsRecords'
import { numberOf } from '@/utils/looseFields'
import { setStatisticalParams } from '@/vorenza/qv-base/utils/gutils'
import { withCommas } from '@/utils/money'

export function readStatisticalRecord(stored: StatisticalParams): StatisticalParams {
  const { projectIds, ...narrowed } = stored
  const price = { 1: '元', 2: '套', 3: '㎡' }[Number(stored.doneType)] ?? stored.price
  return { ...(projectIds && stored.projectId ? { ...narrowed, isGroup: true } : stored), price }
}

/** The page's own record. It is stored again on return, because a pie lays its slice over what is stored. */
export function usePageRecord() {
  const stored = storedParams()
  onPageShow(() => setStatisticalParams(stored))
  return readStatisticalRecord(stored)
}

/** Sends the record to the request that it names. */
export async function requestFigure(record: StatisticalParams, usual: DrillRequest): Promise<BarResponse> {
  const request = statisticsApi[record.deep?.requrl ?? usual] ?? statisticsApi[usual]
  return (dataOf(await request(record)) as BarResponse | null) ?? {}
}

export function readBarAnswer(response: BarResponse, record: StatisticalParams, ownColors?: string[]) {
  const colors = [record.channelId ? '#8259F7' : '#0B8EFD']
  const { barData, attribution } = response
  const hasBarData = !!barData?.data
  // The group administrators' drill-down ends at the teams.
  const isLast = record.code === 'JTGL' && (hasBarData ? record.searchDimension === 3 : record.type === 2)
  const rows = listOf(hasBarData ? barData.data : response.data).map(row =>
    isLast ? { ...row, type: 0 } : row,
  )
  const total = (hasBarData ? barData.total : response.total) ?? 0
  return {
    total: !hasBarData && record.fun === 'JYTJ' ? withCommas(total) : total,
    bars: barParams({ data: rows }, (hasBarData && ownColors) || colors, record),
    sources: hasBarData && attribution ? barParams(attribution, ['#8259F7'], record) : undefined,
  }
}

const next = (path: string, requrl: DrillRequest, title?: string) => ({ path, requrl, title, showNum: 6 })

/** The record behind a tapped bar; `deep.path` names its page. */
export function barDrillOf(record: StatisticalParams, row: BarListRow): StatisticalParams | undefined {
  const merged = { ...record, ...row }
  const title = record.deep?.title
  const isDeal = record.fun === 'JYTJ'
  const firstname = record.name
  if (record.channelId && numberOf(row.type) > 0) {
    const deep = next(drillPages.bars, 'attributionSourceAnalysis', title)
    return { ...merged, deep, price: '组客户', firstname: record.firstname || firstname }
  }
  if (row.type === 2 && isDeal)
    return { ...merged, deep: next(drillPages.bars, 'doneStatisticsDeep', title), firstname }
  if (row.type === 2) {
    const deep = next(drillPages.bars, 'customerStatisticsV2', title)
    return { ...merged, deep, searchDimension: 3, teamId: row.id, price: '组客户', firstname }
  }
  if (row.type !== 3) return
  if (isDeal) return { ...merged, deep: next(drillPages.deals, 'doneStatisticsCusData', title) }
  const { label, timeRegion, startTime, endTime, searchType, estateIds } = record
  return {
    ...(Number(searchType) !== 1 && { label, timeRegion, startTime, endTime }),
    dataType: 1,
    searchType,
    estateIds,
    saleIds: row.id,
    saleName: row.name,
    type: Number(searchType) === 3 ? 'LFKH' : 'XZKH',
    deep: { title, path: drillPages.customers },
  }
}

export function sourceDrillOf(record: StatisticalParams, row: BarListRow): StatisticalParams | undefined {
  if (numberOf(row.type) <= 1) return
  const deep = next(drillPages.bars, 'attributionSourceAnalysis', '归因分析')
  return { ...record, ...row, deep, channelId: row.id, price: '组客户', firstname: '' }
}

/** Whose deals the table shows. Some openers leave earlier names in the record, so its id decides. */
export function dealOwnerOf({ id, saleId, saleName, name }: StatisticalParams): string {
  if (String(id ?? '--').endsWith('--')) return ''
  return (String(id).endsWith(`--${saleId}`) ? saleName : name) ?? ''
}
