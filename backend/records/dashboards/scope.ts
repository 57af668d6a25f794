/** Which rows of the sales statistics a dashboard request asks for. */
import dayjs from 'dayjs'
import { type Call, refuse } from '../../server/service'
import { customers } from '../../world/customers'
import { follows } from '../../world/follows'
import { estateOf } from '../../world/organisation'
import { people } from '../../world/people'
import { opportunities } from '../../world/sales/opportunities'
import { moduleRoleOf } from '../moduleSession'
import { allows } from '../sales/customerQuery'
import { type Fact, type FactKind, factsOf } from '../sales/statistics/facts'
import { groupsOf, saleIdOf, statEstateId, teamIdOf } from '../sales/statistics/figures'
import { type CycleUnit, cyclesUpTo, type Period, periodOf } from '../sales/statistics/periods'

export type Body = Record<string, any>
export type Row = Fact & { estateId: string }

/** The ids of a filter; "-1" and empty values stand for all. */
export const idsOf = (value: unknown) =>
  [value ?? []]
    .flat()
    .map(String)
    .filter(id => id && id !== '-1')

/** What each group of requests calls its projects and its consultants. */
const scopeNames: [path: string, projects: string[], consultants: string[]][] = [
  ['/cdp/board/overview/', ['projectIds', 'projectId'], ['saleIds']],
  ['/cdp/v2/channel-report/', ['projectIds'], []],
  ['/cdp/v2/overview/', ['estateIds'], ['saleIds', 'customerId']],
  ['/scene-customer/', ['estateIds'], ['saleIds', 'customerId']],
  ['/statistics-customers', ['estateId'], ['saleIds']],
  ['', ['estateId'], ['saleIdList']],
]
const projectNames = scopeNames.flatMap(([, names]) => names)
const namesOf = ({ request }: Call) => scopeNames.find(([path]) => request.url.includes(path))!
const firstOf = (body: Body, names: string[]) => idsOf(names.map(name => body[name]).find(Boolean))

export function estatesOf(call: Call, body: Body = call.body): string[] {
  const [, names] = namesOf(call)
  // A detail page without a record names no project; the session's is shown then.
  const isMisnamed = !names.some(name => body[name]) && projectNames.some(name => body[name])
  if (isMisnamed) refuse('400', '请选择项目')
  const ids = firstOf(body, names)
  return (ids.length ? ids : ['']).map(id => statEstateId(call, id))
}

function followFacts(estateId: string): Fact[] {
  return customers.ofEstate(estateId).flatMap(customer => {
    const { channelId, followUps } = opportunities.of(customer)
    return [...followUps, ...follows.withoutNote(customer)].map(({ time, userId: consultantId }) => {
      const teamId = people.teamIdIn(consultantId, estateId)
      return { time, consultantId, teamId, channelId, money: 0, area: 0, customer }
    })
  })
}

/** The rows of all times in the request's projects, oldest first. */
export const rowsOf = (call: Call, kind: FactKind | 'follow', body: Body = call.body): Row[] =>
  estatesOf(call, body)
    .flatMap(estateId =>
      (kind === 'follow' ? followFacts(estateId) : factsOf(estateId, kind)).map(row => ({
        ...row,
        estateId,
      })),
    )
    .sort((a, b) => Number(a.time > b.time) - Number(a.time < b.time))

/** Narrows rows to the request's team and consultants. A consultant gets only their own. */
export function ofStaff<T extends Fact>(call: Call, rows: T[], body: Body = call.body): T[] {
  const teams = idsOf(body.teamId)
  const sales = moduleRoleOf(call) === 'ZYGW' ? [call.user.saleId] : firstOf(body, namesOf(call)[2])
  return rows.filter(row => allows(teams, teamIdOf(row)) && allows(sales, saleIdOf(row)))
}

/** The first row of each customer. */
export function oncePerCustomer<T extends Fact>(rows: T[]): T[] {
  const seen = new Set<unknown>()
  return rows.filter(row => !seen.has(row.customer) && seen.add(row.customer))
}

export const byProject = (rows: Fact[]) =>
  groupsOf(
    rows,
    row => (row as Row).estateId,
    id => estateOf(id)!.name,
  ).map(group => ({ ...group, id: estateOf(group.id)!.moduleId }))

/** Administrators see projects, until they have chosen one. */
export const splitsByProject = (call: Call) =>
  estatesOf(call).length > 1 || (moduleRoleOf(call) === 'other' && Number(call.body.searchDimension) !== 3)

/** The period of a request that sends a code and no dates. Text codes come from the picker, numbers from the chips. */
export function codedPeriod(body: Body): Period {
  if (body.startTime) return periodOf(body)
  const today = dayjs().startOf('day')
  const month = today.startOf('month')
  const lastMonth = [month.subtract(1, 'month'), month]
  const table =
    typeof body.period === 'string'
      ? [
          [],
          [today],
          [today.subtract(6, 'day')],
          [today.subtract(29, 'day')],
          [month],
          lastMonth,
          [today.subtract(3, 'month')],
        ]
      : [
          [],
          [today],
          [today.subtract((today.day() + 6) % 7, 'day')],
          [month],
          lastMonth,
          [today.startOf('year')],
        ]
  const [start, next] = table[Number(body.period)] ?? []
  return periodOf({ startTime: start?.valueOf(), endTime: next && next.valueOf() - 1 })
}

const patterns = { day: 'MM-DD', week: 'MM-DD', month: 'YY年M月', year: 'YYYY年' }
const named = (cycles: Period[], unit: CycleUnit) =>
  cycles.map(cycle => ({ ...cycle, name: dayjs(cycle.startTime).format(patterns[unit]) }))

/** The period cut into days, or into months when it is long; at most the last two years. */
export function stepsOf({ startTime, endTime }: Period) {
  const end = dayjs(endTime)
  const unit = end.diff(startTime, 'day') > 92 ? 'month' : 'day'
  const count = Math.max(
    1,
    Math.min(end.startOf(unit).diff(dayjs(startTime).startOf(unit), unit) + 1, unit === 'day' ? 93 : 24),
  )
  const cycles = cyclesUpTo({ startTime: end.startOf(unit).valueOf(), endTime }, unit, count)
  return named(
    cycles.map(cycle => ({ ...cycle, startTime: Math.max(cycle.startTime, startTime) })),
    unit,
  )
}

/** A chip's period after the eleven before it. "上月" is followed by this month. */
export function timelineOf(body: Body) {
  const unit = ({ 1: 'day', 2: 'week', 3: 'month', 4: 'month', 5: 'year' } as const)[Number(body.timeRegion)]
  if (!unit) return stepsOf(periodOf(body))
  const period = periodOf(
    Number(body.timeRegion) === 4 ? { startTime: dayjs().startOf('month').valueOf() } : body,
  )
  return named(cyclesUpTo(period, unit, unit === 'year' ? 3 : 12), unit)
}
