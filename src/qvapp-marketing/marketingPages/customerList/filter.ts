/*
 * Carries the customer list's filter through its three forms: the state it opens with, the tabs of
 * the filter bar and the fields of the request. The opening state comes from the route and from
 * what another page handed over; the tabs are preset from it, and the request is built from the
 * state in force. Recommenders are held by tree id in the state but sent by agent id and source,
 * so both conversions need the same recommender map.
 */
import type {
  ChooserTree,
  ConditionTab,
  FilterOption,
  FiltrateResult,
} from '@/qvapp-vrz/components/conditions/types'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { reportStates } from '@/qvapp-vrz/util/reportStates'
import { formatDate } from '@/utils/date'
import { sameId } from '@/utils/ids'
import type { RecommenderMap } from '../../util/records'

/** The filter that the statistics and downline pages hand to the customer list. */
export interface SearchParams {
  selectDate?: { startTime: number; endTime: number }
  selectDateIndex?: number
  filter?: { radioList: []; multiList: FilterOption[]; timeList: [] }
  reportAgents?: Id[]
  repAgentIds?: Id[]
  /** 0 all, 1 channel staff, 2 outside brokers. */
  sourceType?: number
}

/**
 * The filter in force, by tab. Missing parts count as nothing chosen, and a missing sort as 11.
 */
export interface FilterData {
  filter?: FiltrateResult
  repShowStatus?: FiltrateResult
  repAgentIds?: Id[]
  reportAgents?: Id[]
  sort?: { value?: number }
}

/**
 * The position is the `queryType`, so the order is fixed. A kind without `teamText` gets no team
 * tab.
 */
export const listKinds = [
  { title: '全部客户', actionIds: ['cxfp'], teamText: '跟进自渠' },
  { title: '我的客户', actionIds: ['txgj', 'zctj'] },
  { title: '外渠推荐客户', actionIds: ['txgj'], teamText: '下线' },
]

/**
 * Each value is the state's position in `reportStates`, and other code picks an option by that
 * position, so the list must not be sorted or filtered.
 */
export const statusOptions: FilterOption[] = reportStates.map((name, value) => ({
  id: String(value),
  name,
  value,
}))
/**
 * `field` names the request field that the value goes into: ticking this option sends
 * `customerTypes: [1]`.
 */
const lapsing = { id: 'customerTypeC01', name: '即将逾期', value: 1, field: 'customerTypes' }
const reportTime = { id: 'timeC01', name: '推荐时间', value: 11, field: 'timeType' }
const sortOptions = [
  { label: '最新推荐', value: 11 },
  { label: '最早推荐', value: 12 },
  { label: '最近跟进', value: 21 },
]

/**
 * Builds the state that the list opens with. What was handed over wins over the route, even an
 * empty `repAgentIds`, because only null or undefined falls back to the route's ids.
 */
export function firstFilter(
  queryType: number,
  query: { repAgentIds?: string; customerTypes?: string },
  handed: SearchParams,
  tuijianMap: RecommenderMap = {},
): Required<FilterData> {
  const { selectDate } = handed
  /** The recommenders are ticked by the ids of their tree. */
  const treeIdOf = (agentId: Id) =>
    Object.entries(tuijianMap).find(
      ([, one]) => sameId(one?.oldId, agentId) && sameId(one?.sourceType, handed.sourceType),
    )?.[0] ?? agentId
  // Splitting an empty string gives one empty id, which the filter removes; `12,,15` becomes `12`
  // and `15`. The other lists ignore the route's ids.
  const routeIds = queryType === 0 ? (query.repAgentIds ?? '').split(',').filter(Boolean) : []
  return {
    filter: {
      select: query.customerTypes === '1' ? [lapsing] : [],
      timeList: selectDate
        ? [{ ...reportTime, startTime: selectDate.startTime, endTime: selectDate.endTime }]
        : [],
    },
    repShowStatus: { select: handed.filter?.multiList ?? [], timeList: [] },
    repAgentIds: handed.repAgentIds ?? routeIds,
    // Without a filter it is a broker, handed over by agent id.
    reportAgents: (handed.reportAgents ?? []).map(id => (handed.filter ? id : treeIdOf(id))),
    sort: sortOptions[0],
  }
}

/** The filter bar's tabs, preset to `first`. */
export function filterIds(
  queryType: number,
  first: Required<FilterData>,
  trees: { team?: ChooserTree; recommenders?: ChooserTree },
): ConditionTab[] {
  // The tabs are preset by option id, while the request sends option values.
  const idsOf = ({ select }: FiltrateResult) => select.map(option => option.id)
  const [time] = first.filter.timeList
  const timeData = time && { timeId: time.id, startTime: time.startTime, endTime: time.endTime }
  const { teamText } = listKinds[queryType]
  const chooser = (
    field: 'repAgentIds' | 'reportAgents',
    type: string,
    text: string,
    tree?: ChooserTree,
  ): ConditionTab => ({
    id: field,
    field,
    type,
    text,
    // Teams may have groups below them.
    componentType: field === 'repAgentIds' ? 'source' : 'choose',
    data: tree ? [tree] : [],
    defaultValue: first[field],
  })
  // The sort tab's preset 11 has to agree with the first entry of `sortOptions`, which
  // `firstFilter` puts into the state.
  return [
    {
      id: 'sort',
      field: 'sort',
      type: 'sort',
      text: '排序',
      componentType: 'sort',
      data: sortOptions,
      defaultValue: [11],
    },
    {
      id: 'repShowStatus',
      field: 'repShowStatus',
      type: 'status',
      text: '状态',
      componentType: 'filtrate',
      data: [{ id: 'status', name: '报备状态', actionType: 'multi', children: statusOptions }],
      defaultValue: { selectId: idsOf(first.repShowStatus) },
    },
    ...(teamText
      ? [chooser('repAgentIds', queryType ? 'downline' : 'marketingTeam', teamText, trees.team)]
      : []),
    chooser('reportAgents', 'recommender', '推荐人', trees.recommenders),
    {
      id: 'filter',
      field: 'filter',
      type: 'filter',
      text: '筛选',
      componentType: 'filtrate',
      data: [
        { id: 'customerType', name: '客户类型', actionType: 'multi', children: [lapsing] },
        { id: 'time', name: '时间', actionType: 'radioTime', children: [reportTime] },
      ],
      defaultValue: first.filter.select.length ? { selectId: idsOf(first.filter) } : { timeData },
    },
  ]
}

/** A recommender whom the map lacks is a broker handed over by agent id, and is sent with the handed source. */
export function buildFilterRequest(
  queryType: number,
  data: FilterData,
  tuijianMap: RecommenderMap,
  handedSource?: number,
) {
  const { filter, repAgentIds = [] } = data
  // The raw `filter` goes along with the fields that are worked out from it below.
  const request: Record<string, any> = {
    filter,
    repAgentIds,
    repShowStatus: (data.repShowStatus?.select ?? []).map(option => option.value),
    reportAgents: (data.reportAgents ?? []).map(id => ({
      sourceType: tuijianMap[id]?.sourceType ?? handedSource,
      agentId: tuijianMap[id]?.oldId ?? id,
    })),
    sort: data.sort?.value ?? 11,
  }
  // Options of the same field gather in one list, and options without a field are passed over.
  for (const { field, value } of filter?.select ?? []) if (field) (request[field] ??= []).push(value)
  // Only the first time range is sent. Its field gets the option's value, so a recommendation time
  // adds `timeType: 11`.
  const time = filter?.timeList[0]
  if (time) {
    request[time.field!] = time.value
    request.startTime = formatDate(time.startTime, 'YYYY-MM-DD 00:00:00')
    // A range without an end covers the day it starts on. Both ends are widened to whole days,
    // whatever time of day they carry.
    request.endTime = formatDate(time.endTime || time.startTime, 'YYYY-MM-DD 23:59:59')
  }
  // The team ids are repeated under the name that belongs to the list; list 1 sends them as
  // `repAgentIds` alone.
  if (queryType === 0) request.followAgentIdList = repAgentIds
  if (queryType === 2) request.subordinateAgentIdList = repAgentIds
  return request
}
