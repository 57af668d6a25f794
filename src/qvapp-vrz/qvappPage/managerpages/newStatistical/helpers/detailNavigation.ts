/** Opens the lists behind a figure, and reads their query. */
import { periodChips } from '@/components/picker/periodChips'
import { openPage, pageUrl, type Query, queryTexts } from '@/platform/pages'
import { type LooseRecord, parseJsonObject, isEmpty } from '@/utils/looseFields'
import type { StatChartPoint } from './statFigures'
import { customPosition, isPosition, positionOf, type StatPeriod, wholePeriod } from './statPeriod'
import { withoutEmpty } from './statValues'

export const statRoot = '/qvapp-vrz/qvappPage/managerpages/newStatistical'

export type DetailType = 'CLUE' | 'NEW' | 'REPORT' | 'VISIT' | 'PRE' | 'SUB' | 'SIGN' | 'RETURN'

const listPages: Record<DetailType, string> = {
  CLUE: 'clueDetailList',
  NEW: 'newCustomerDetailList',
  REPORT: 'reportDetailList',
  VISIT: 'visitDetailList',
  PRE: 'visitDetailList',
  SUB: 'visitDetailList',
  SIGN: 'visitDetailList',
  RETURN: 'visitDetailList',
}

export interface DetailRequest {
  detailType: DetailType
  title?: string
  paths: string[]
  value?: string | number
  params: LooseRecord
  selectDate: StatPeriod
}

export const openStatPage = (page: string, query: LooseRecord) =>
  openPage(pageUrl(`${statRoot}/pages/${page}`, withoutEmpty(query)))

export function openStatDetailList({ title, paths, value, detailType, params, selectDate }: DetailRequest) {
  // A bar of the chart may stand for another day or month than the chosen chip. The running one ends later, and
  // the server's times may lack the milliseconds.
  const isOwnRange = params.startTime === selectDate.startTime && params.endTime > selectDate.endTime - 1000
  const position = isOwnRange
    ? (selectDate.selectDateIndex ?? selectDate.val ?? selectDate.period)
    : customPosition
  return openStatPage(listPages[detailType], {
    paths,
    value,
    ...params,
    // The chip's own days, so that the list moves on with them on a new day.
    ...(isOwnRange && { endTime: selectDate.endTime }),
    detailType,
    selectDateIndex: isPosition(position) ? position : '',
    title,
  })
}

/** The point's own period, where it has one. */
export const rangeOf = (point?: StatChartPoint) =>
  withoutEmpty({ startTime: point?.startTime, endTime: point?.endTime })

/** A rank row opens the list for the period of the latest bar. */
export function openRankDetailList({
  chartList,
  ...request
}: DetailRequest & { chartList: StatChartPoint[] }) {
  const point = chartList.findLast(one => one.drillable !== false) ?? chartList.at(-1)
  const params = { ...request.params, ...rangeOf(point) }
  return openStatDetailList({ ...request, params, value: request.value ?? point?.value })
}

export function navigateWithStatQuery(
  page: string,
  {
    selectDate,
    queryParams,
    extra,
  }: { selectDate: StatPeriod; queryParams: LooseRecord; extra?: LooseRecord },
) {
  const { startTime, endTime, selectDateIndex } = selectDate
  return openStatPage(page, { ...queryParams, ...extra, startTime, endTime, selectDateIndex })
}

const screenKeys = ['title', 'paths', 'value', 'page', 'tab', 'detailType']

/** The request's keys of a route query; JSON texts become records and lists. */
const decodeStatDetailQuery = (query: Query): LooseRecord =>
  Object.fromEntries(
    Object.entries(queryTexts(query))
      .filter(([key]) => !screenKeys.includes(key))
      .map(([key, text]) => [key, parseJsonObject(text) ?? text]),
  )

function carryStatPeriod(decoded: LooseRecord, fallback: StatPeriod): StatPeriod {
  const [startTime, endTime] = [decoded.startTime, decoded.endTime].map(time => (isEmpty(time) ? NaN : +time))
  if (!Number.isFinite(startTime + endTime)) return fallback
  const at = positionOf(decoded)
  return { startTime, endTime, val: at, period: at, label: periodChips[at].label, selectDateIndex: at }
}

/** The period, and the other keys as the extras of the list's requests. */
export function readStatQuery(query: Query) {
  const decoded = decodeStatDetailQuery(query)
  const periodKeys = ['startTime', 'endTime', 'selectDateIndex']
  const queryParams: LooseRecord = Object.fromEntries(
    Object.entries(decoded).filter(([key]) => !periodKeys.includes(key)),
  )
  return { selectDate: carryStatPeriod(decoded, wholePeriod()), queryParams }
}
