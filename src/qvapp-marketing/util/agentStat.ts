/*
 * Translates the choices made on the statistics pages, such as period, source, team and role, into
 * request parameters, and the figures that come back into text. It also builds the filter that
 * opens the customer list on the customers behind a figure. Sources and states are plain numbers
 * that double as positions in lists, here and in the customer list's filter, so those lists must
 * keep their order.
 */
import dayjs from 'dayjs'
import { periodChips, chipRange, type DateChipRange } from '@/components/picker/periodChips'
import { listOf } from '@/qv-base/http/dataOf'
import type { ChooserTree } from '@/qvapp-vrz/components/conditions/types'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { formatDate } from '@/utils/date'
import { type SearchParams, statusOptions } from '../marketingPages/customerList/filter'
import type { RepStat, RecruitStat, AgentTeam, RankRow } from './records'

/** The channel pages have no "昨日", and a chip's code is its position. */
export const marketingChips = periodChips
  .filter(chip => chip.label !== '昨日')
  .map((chip, code) => ({ ...chip, code }))

/**
 * The chip's position travels with its range, so that the next page can mark the same chip.
 */
export interface Period {
  index: number
  data: DateChipRange
}

/**
 * `index` must belong to a chip that has `days`; one without it would throw here.
 */
export const periodAt = (index: number, today = dayjs()): Period => ({
  index,
  data: chipRange(marketingChips[index], marketingChips[index].days!(today)),
})

export const handedPeriod = ({ index, data }: Period) => ({ selectDate: data, selectDateIndex: index })

export function periodTimes({ startTime, endTime }: Pick<DateChipRange, 'startTime' | 'endTime'>) {
  const text = (time: number) => formatDate(time, 'YYYY-MM-DD HH:mm:ss')
  return { startTime: text(startTime), endTime: text(endTime) }
}

/**
 * Source 0 stands for all and is sent as undefined, which sets no limit.
 */
export function customerParams({ data }: Period, sourceType: number) {
  const { startTime, endTime } = periodTimes(data)
  return { repStartTime: startTime, repEndTime: endTime, sourceType: sourceType || undefined }
}

export const sourceOptions = ['全部推荐', '自渠推荐', '外渠推荐'].map((label, value) => ({ label, value }))

/**
 * Ids become strings here, which is why `findTeam` compares strings. The value `0` is taken by the
 * entry for all teams.
 */
export const teamOptions = (teams?: AgentTeam[] | null) => [
  { label: '全部', value: '0' },
  ...(teams ?? []).map(team => ({ label: team.channelTeamName ?? '', value: String(team.channelTeamId) })),
]

export const findTeam = (teams: AgentTeam[] | null | undefined, id: string) =>
  id === '0' ? undefined : teams?.find(team => String(team.channelTeamId) === id)

export const agentIdsOf = (team?: AgentTeam) => listOf(team?.agents).map(agent => agent.agentId)

/**
 * 0, `'0'`, an empty id and a missing one all become undefined, so a team without a real parent
 * sends no `teamId`.
 */
const realId = (id?: Id) => (id && String(id) !== '0' ? id : undefined)
export const teamParams = (team?: AgentTeam) => ({
  subTeamId: realId(team?.channelTeamId),
  teamId: realId(team?.parentId),
})

export type StatusKind = 'all' | 'visited' | 'deal'
export interface Figure {
  label: string
  field: keyof (RepStat & RecruitStat)
  isRate?: boolean
  kind?: StatusKind
}

/**
 * Figures with a `kind` stand for a set of customers, whose states are in `statusFilters`; rates
 * have none.
 */
export const repStatFigures: Figure[] = [
  { label: '客户数量', field: 'followRepCount', kind: 'all' },
  { label: '已到访', field: 'visitCount', kind: 'visited' },
  { label: '到访率', field: 'visitPercent', isRate: true },
  { label: '已成交', field: 'dealCount', kind: 'deal' },
  { label: '成交率', field: 'dealPercent', isRate: true },
]

export const recruitFigures: Figure[] = [
  { label: '招募下线', field: 'subordinateCount' },
  { label: '下线推荐客户', field: 'subordinateRepCount' },
]

/**
 * A rate of 0.256 becomes `26%` and a missing one `0%`, while a missing count shows `--` to tell
 * it from a real 0.
 */
export const figureText = ({ field, isRate }: Figure, stat: RankRow) =>
  isRate ? `${Math.round((Number(stat[field]) || 0) * 100)}%` : String(stat[field] ?? '--')

/** The states of the customers that a figure counts; a deal that has lapsed was a visit all the same. */
export const statusFilters: Record<StatusKind, number[]> = {
  all: [],
  visited: [3, 4, 5, 6, 7, 9],
  deal: [4, 5, 6, 7],
}

export function buildSearchParams(choice: {
  period: Period
  statuses: number[]
  sourceType: number
  recommenders?: ChooserTree
  repAgentIds?: Id[]
}): SearchParams {
  const { period, statuses, sourceType, recommenders, repAgentIds } = choice
  // A state is the position of its option, so `[4, 5]` picks the fifth and sixth options.
  const multiList = statuses.map(value => ({
    ...statusOptions[value],
    actionType: 'multi',
    type: 'repShowStatus',
  }))
  // Source 1 takes the first branch of the recommender tree and source 2 the second. Their ids are
  // tree ids already, and because `filter` is set, `firstFilter` leaves them as they are.
  return {
    ...handedPeriod(period),
    filter: { radioList: [], multiList, timeList: [] },
    reportAgents: sourceType
      ? listOf(recommenders?.list?.[sourceType - 1]?.children).map(node => node.id)
      : undefined,
    repAgentIds,
    sourceType,
  }
}

/** Whose customers stand behind the team's figures; undefined for everybody's. */
export function teamFigureIds(roleCode: string, team?: AgentTeam, rows?: RankRow[] | null): Id[] | undefined {
  // For this role the rows on show decide, whatever team is given; rows without an agent id are
  // dropped.
  if (roleCode === 'commissioner') return listOf(rows).flatMap(row => row.agentId ?? [])
  // No team gives undefined, which means everybody, whereas a team with an empty agent list gives
  // an empty list.
  return team && agentIdsOf(team)
}

/**
 * The result is a `queryType`, a position in `listKinds`. Roles other than `personnel` get list 0;
 * `personnel` gets 2 for source 2, and 1 for sources 0 and 1.
 */
export const listTypeOf = (roleCode: string, sourceType: number) =>
  roleCode !== 'personnel' ? 0 : sourceType === 2 ? 2 : 1
