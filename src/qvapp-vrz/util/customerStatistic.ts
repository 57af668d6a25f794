/** Turns the responses of the customer statistics into chart records. */
import { listOf } from '@/qv-base/http/dataOf'
import { numberOf } from '@/utils/looseFields'
import type { ChartParams, PieSlice } from '../components/charts/types'
import { barParams } from '../components/charts/options'
import { customerKindOf, drillPages, type StatisticalParams } from './statisticalParams'
import type { BarListRow, CustomerStatistics, Dimension, DimensionAnalysis } from './statisticsRecords'

export const customerViews = [
  { word: '到访', query: { searchType: 3, title: '到访客户', ttype: 'df' } },
  { word: '跟进', query: { searchType: 4, title: '跟进客户', ttype: 'gj' } },
  { word: '新增', query: { searchType: 2, title: '新增客户', ttype: 'xz' } },
  { word: '转化率', query: { searchType: 5 } },
]

export const newAndOld = [
  { name: '新客', color: '#2F60F1' },
  { name: '老客', color: '#1BCAF0' },
]
/**
 * Same order as `newAndOld`, which the two series of the time line must follow too.
 */
export const customerColors = newAndOld.map(one => one.color)

/** Over all times every visitor is a new one, so there is nothing to tell apart. */
export const tellsNewFromOld = ({ ttype, timeRegion }: StatisticalParams = {}) =>
  ttype === 'df' && Number(timeRegion) !== 0

export function buildCustomerStatistic(response: CustomerStatistics | null, param: StatisticalParams) {
  // Without bar data the whole response counts as empty, so a time line or attribution that came
  // along is not drawn either.
  const { barData, timeline, attribution } = response?.barData?.data ? response : ({} as CustomerStatistics)
  const points = listOf(timeline?.data)
  const timeRegion = Number(param.timeRegion)
  // The time line of "上月" runs on into this month.
  const index = Math.max(0, points.length - (timeRegion === 4 ? 2 : 1))
  const line: ChartParams = {
    ...barParams(timeline, customerColors, param),
    activeObj: { index, activeColor: customerColors },
  }
  // Names the marked point after the period. Without the length check an empty axis would gain an
  // entry, since `index` is 0 then.
  if (points.length && ![0, 6].includes(timeRegion)) line.axis![index] = param.label ?? ''
  if (tellsNewFromOld(param)) {
    // Replaces the single series of `barParams` by one for new and one for old customers, in the
    // order of the colours.
    line.seriesData = (['newCusValue', 'oldCusValue'] as const).map(key =>
      points.map(one => numberOf(one[key])),
    )
    line.seriesName = ['', '']
  }
  return {
    bars: barParams(barData, customerColors, param),
    line,
    sources: barParams(attribution, ['#8259F7'], param, '归因分析'),
  }
}

/**
 * The fields of the query that a slice carries into the stored record.
 */
const coverFields = ['label', 'startTime', 'endTime', 'searchType', 'timeRegion', 'level']

/** `cover` adds what the host's customer list needs beyond the period. */
export function buildDimensionPie(
  response: DimensionAnalysis | null,
  query: StatisticalParams,
  field: Dimension,
  cover?: StatisticalParams,
): ChartParams<PieSlice> {
  // Falsy values are left out, the period code 0 among them, so they overwrite nothing when the
  // slice is laid over a record.
  const set = Object.fromEntries(coverFields.filter(key => query[key]).map(key => [key, query[key]]))
  // `cover` wins over the query's fields. The title goes along only when there is a `cover`;
  // spreading undefined or an empty title adds nothing.
  const realCover = { ...set, ...cover, ...(cover && query.title && { deep: { title: query.title } }) }
  return {
    total: numberOf(response?.total),
    seriesData: listOf(response?.items).map(({ total, name, extKeyId }) => ({
      value: numberOf(total),
      name: name ?? '',
      extKeyId,
      selectIName: field.fieldName,
      fieldId: field.fieldId,
      estateIds: query.estateIds,
      realCover,
    })),
  }
}

/** The record that a pie slice stores. A slice without ids leaves the stored record as it is. */
export function sliceRecord(slice: PieSlice, stored: StatisticalParams): StatisticalParams {
  const { fieldId, channelId, id, name, extKeyId, totalRecords, selectIName, realCover } = slice
  // A `fieldId` takes precedence; a channel slice needs both `channelId` and `id`.
  const kind = fieldId
    ? { dataType: 3, option: { fieldId, name, extKeyId } }
    : channelId && id && { dataType: 2, knowWay: name, option: { channelId, id, extKeyId } }
  if (!kind) return stored
  const estateIds = slice.estateIds ?? stored.estateIds
  // Later spreads win: with `teamId` "9" stored and "-1" in `realCover`, the result holds "-1".
  // Stored fields that nobody names survive.
  return { ...stored, ...kind, totalRecords, estateIds, selectIName, ...realCover }
}

/** Where a row of a customer figure leads: `tab` "ly" holds sources, "kh" projects, teams or consultants. */
export function rowDrillOf(
  row: BarListRow,
  tab: string,
  param: StatisticalParams,
): StatisticalParams | undefined {
  // A row whose type is not above 0 leads nowhere.
  if (!(numberOf(row.type) > 0)) return
  const { id, name } = row
  // The title of an earlier drill comes first, so it stays the same from level to level.
  const title = param.deep?.title ?? param.title
  if (tab === 'ly') {
    const deep = { title, path: drillPages.source, requrl: 'attributionSourceAnalysis' } as const
    return { ...param, id, name, channelId: id, deep }
  }
  // A consultant's row ends the drill at the customer list; the rows below lead to a further
  // figure.
  if (row.type === 3) {
    const deep = { title, path: drillPages.customers }
    return {
      ...param,
      dataType: 1,
      saleIds: id,
      saleName: name,
      type: customerKindOf(param.searchType),
      deep,
    }
  }
  // Under this code the row's id names a project and replaces `estateIds`; otherwise it becomes
  // `teamId` and the project of `param` stays.
  const isProject = param.code === 'JTGL'
  return {
    ...param,
    ...(isProject ? { id, estateIds: [id!] } : { teamId: id }),
    name,
    searchDimension: 3,
    price: '组客户',
    deep: { title, path: drillPages.figure, requrl: 'customerStatisticsV2' },
  }
}
