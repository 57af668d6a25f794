/** Reads a request of the manager's statistics: its project, period and drill-down. */
import dayjs from 'dayjs'
import { type Call, refuse } from '../../../server/service'
import { channelIds } from '../../../world/sales/catalogue'
import { managesCustomers } from '../access'
import { type Fact, type FactKind, factsOf, finalKindOf, isFromChannel } from './facts'
import { countOf, saleIdOf, statEstateId, teamIdOf } from './figures'
import { byCycle, cyclesUpTo, type CycleUnit, periodOf, within } from './periods'

export type Drill = Record<string, any>

/** Has come back to the project's contents since the clue was won. */
export const isActiveClue = ({ clue }: Fact) => !!clue && clue.latestVisitTime > clue.addTime

const reportChannels: Record<string, string> = {
  REP_PEOPLE: channelIds.owner,
  REP_SELF: channelIds.staff,
  REP_AGENCY: channelIds.broker,
}

function hasType(row: Fact, type: string) {
  if (type in reportChannels) return row.channelId === reportChannels[type]
  if (/_(COURT|CHANNEL)$/.test(type)) return isFromChannel(row) === type.endsWith('_CHANNEL')
  return type !== 'CLUE_LIVE' || isActiveClue(row)
}

/** An `onlyId` is "sale|…", "source|…" or "agent|…". */
function isRankRow(row: Fact, onlyId: string) {
  const [dimension, id] = onlyId.split('|')
  return id === (dimension === 'sale' ? saleIdOf(row) : dimension === 'agent' ? row.agent?.id : row.channelId)
}

function isOfDealKind({ deal }: Fact, { kind, estateStage, buildId }: Drill) {
  const building = deal?.house.building
  return (
    (!kind || building?.kind === kind) &&
    (!estateStage || building?.stage === estateStage) &&
    (!buildId || building?.id === String(buildId))
  )
}

function hasKeyword({ clue, report, customer }: Fact, keyword: string) {
  const person = report ?? customer
  const texts = clue ? [clue.nickName, clue.phone] : [person?.name, person?.phone]
  return texts.some(text => text?.includes(keyword))
}

const tests: Record<string, (row: Fact, value: any) => boolean> = {
  type: hasType,
  customStatus: (row, status) => (row.visit?.ordinal === 1) === (status === 'NEW'),
  // 1: the deal is still at its own stage; 2 and 3: it has moved on by one or two stages.
  status: ({ deal }, status) => !deal || (finalKindOf(deal) - deal.kind) / 10 + 1 === Number(status),
  teamId: (row, id) => teamIdOf(row) === String(id),
  saleId: (row, id) => saleIdOf(row) === String(id),
  onlyId: isRankRow,
  intentLevels: ({ customer }, levels: number[]) =>
    levels.some(level => 'ABCDE'[level - 1] === customer?.intentLevel),
  visitNumber: ({ customer }, count) => customer?.visitCount === Number(count),
  dealKind: isOfDealKind,
  buildId: (row, buildId) => isOfDealKind(row, { buildId }),
  keyword: hasKeyword,
}

export const narrow = (rows: Fact[], drill: Drill) =>
  Object.entries(tests).reduce(
    (left, [key, test]) => ((drill[key] ?? '') === '' ? left : left.filter(row => test(row, drill[key]))),
    rows,
  )

/** `allTimes` and `rows` (those of the period) are narrowed by `drill`, which is the request's body by default. */
export function statRequest(call: Call, kind: FactKind, drill: Drill = call.body) {
  if (!managesCustomers(call)) refuse('403', '暂无查看权限')
  const estateId = statEstateId(call, call.body.estateId)
  const period = periodOf(call.body)
  const allTimes = narrow(factsOf(estateId, kind), drill)
  return { estateId, period, allTimes, rows: within(allTimes, period) }
}

const cycleKinds: Record<string, [CycleUnit, count: number] | undefined> = {
  DAY: ['day', 365],
  WEEK: ['week', 26],
  MONTH: ['month', 12],
  YEAR: ['year', 3],
}

/** The chart's figures. The last cycle holds the requested period; a free period is the only one. */
export function cyclesOf(allTimes: Fact[], body: Drill, measure = countOf) {
  const period = periodOf(body)
  const [unit, count] = cycleKinds[body.periodType] ?? []
  const cycles = unit
    ? cyclesUpTo({ ...period, endTime: dayjs(period.startTime).add(1, unit).valueOf() - 1 }, unit, count!)
    : [period]
  return byCycle(allTimes, cycles).map((rows, at) => ({ ...cycles[at], total: measure(rows) }))
}

/** Largest first, or smallest first for the direction "UP". */
export const ordered = <T>(rows: T[], { direction }: Drill, valueOf: (row: T) => number) =>
  [...rows].sort((a, b) => (valueOf(b) - valueOf(a)) * (direction === 'UP' ? -1 : 1))
