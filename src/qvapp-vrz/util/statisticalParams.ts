/** Drill-downs pass no route query: the opener stores one record, and the opened page reads it back. */
import dayjs from 'dayjs'
import { chipRange, type DateChipRange, periodChips } from '@/components/picker/periodChips'
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'
import { getStatisticalParams, setStatisticalParams } from '@/vorenza/qv-base/utils/gutils'
import type { Id } from './api/records'

export type DrillRequest =
  'customerStatisticsV2' | 'doneStatisticsDeep' | 'doneStatisticsCusData' | 'attributionSourceAnalysis'

export interface StatisticalParams {
  label?: string
  timeRegion?: number
  startTime?: number
  endTime?: number
  /** Customers: 2 new, 3 visiting, 4 followed, 5 conversion. Deals: 1 amount, 2 count, 3 area. */
  searchType?: Id
  /** Customer lists: 1 a consultant's, 2 a source's, 3 a field value's, 4 a whole figure. Deals: the stage. */
  dataType?: number
  deep?: { title?: string; requrl?: DrillRequest; path?: string; showNum?: number }
  estateIds?: Id[]
  /** "-1" stands for all teams, and in `saleIds` for all consultants. */
  teamId?: Id
  saleIds?: Id | Id[]
  name?: string
  /** The record of the customer list with analysis. */
  newParams?: StatisticalParams
  [field: string]: any
}

export type DateChipSelection = DateChipRange & { selectDateIndex: number }

const pages = '/qvapp-vrz/qvappPage/pages'
export const drillPages = {
  customers: `${pages}/statistic-customer-list/index`,
  analysis: `${pages}/statistic-customer-list-analyze/index`,
  figure: `${pages}/statistical/detail`,
  source: `${pages}/statistical/lydetail`,
  bars: `${pages}/statistical/newdetail`,
  deals: `${pages}/statistical/tabledetail`,
}

export const storedParams = (): StatisticalParams => getStatisticalParams<StatisticalParams>() ?? {}

/** These lists ask for the customers of one project. */
const singleProjectPages = [drillPages.customers, drillPages.analysis]

/** Replaces the stored record and opens the page. */
export function drillDown(path: string, record: StatisticalParams, query = {}) {
  const { estateIds = [] } = record.newParams ?? record
  if (singleProjectPages.includes(path) && estateIds.length > 1)
    return showToast('多个项目暂不支持穿透，请先选择一个项目')
  setStatisticalParams(record)
  return openPage(pageUrl(path, query))
}

/** Opens one consultant's customers. "XZKH" lists new, "LFKH" visiting and "GJKH" followed customers. */
export const consultantDrillDown = (record: StatisticalParams) =>
  drillDown(drillPages.customers, { ...record, dataType: 1 })

export const customerKindOf = (searchType: unknown) =>
  ({ 3: 'LFKH', 4: 'GJKH' })[Number(searchType)] ?? 'XZKH'

export function chipSelection(label = '今日'): DateChipSelection {
  const selectDateIndex = periodChips.findIndex(chip => chip.label === label)
  const chip = periodChips[selectDateIndex]
  return { ...chipRange(chip, chip.days!(dayjs())), selectDateIndex }
}

/** The period as requests carry it. */
export const periodQuery = ({ startTime, endTime, val, period, label }: DateChipRange) => ({
  startTime,
  endTime,
  val,
  period,
  label,
})

/** The period as drill-down records carry it. */
export const drillPeriod = ({ label, val, startTime, endTime }: DateChipRange) => ({
  label,
  timeRegion: Number(val),
  startTime,
  endTime,
})

export function periodLabel({ label, timeRegion, startTime, endTime }: StatisticalParams): string {
  const date = (time?: number) => dayjs(Number(time)).format('YYYY/M/D')
  // The record of a pie's slice leaves out the 0 of "全部", so that an earlier period's code may be left in it.
  if (label === '全部' || Number(timeRegion) === 0 || !startTime || !endTime) return label ?? ''
  return `${label ?? ''}(${date(startTime)}${Number(timeRegion) === 1 ? '' : ` - ${date(endTime)}`})`
}

export interface InfoLine {
  label: string
  value?: string
}

/** The lines with which every drill-down page begins. */
export const infoLinesOf = (record: StatisticalParams): InfoLine[] => [
  { label: '统计时间', value: periodLabel(record) },
  { label: '统计类型', value: record.deep?.title ?? '' },
]
