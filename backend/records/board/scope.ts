/**
 * The query layer of the statistics. A scope (period, segment, staff) selects rows; a figure is a count,
 * mean or rate of rows; teams and staff split the same rows by `userId`. So card, teams, staff and list agree.
 */
import type { Call } from '#backend/server/service'
import { tempTest } from '#backend/services/customer/customers'
import { world } from '#backend/world'
import type { Customer } from '#backend/world/customers'
import type { Follow } from '#backend/world/follows'
import { msOf, stamp } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'
import type { TempGroupCondition } from '../../../src/utils/temp-condition'

export interface Scope {
  estateId: string
  startTime: string
  endTime: string
  /** The time field that the period applies to. */
  timeType: string
  /** The customers of the segment, whatever the period. */
  segment: Customer[]
  /** The consultants whose records count. */
  userIds: string[]
}

export interface Row {
  /** The consultant for whom the row counts. */
  userId: string
  customer: Customer
}
export interface VisitRow extends Row {
  visit: Visit
}
export interface FollowRow extends Row {
  follow: Follow
}

/** A whole project in a period. Spread over it to narrow it: `{ ...scope, userIds, startTime, endTime }`. */
export const estateScope = (estateId: string, startTime = '', endTime = stamp()): Scope => ({
  estateId,
  startTime,
  endTime,
  timeType: 'last_event_time',
  segment: world.customers.ofEstate(estateId),
  userIds: world.people.consultants(estateId).map(({ id }) => id),
})

/** Reads a request's period, `customerParam`, `teamId` and `userListIds`. Consultants see only themselves. */
export function scopeOf(call: Call): Scope {
  const { startTime, endTime, customerParam, teamId, userListIds } = call.body ?? {}
  const { user, session } = call
  const whole = estateScope(session.estateId, startTime, endTime)
  const timeType = call.body?.timeType || whole.timeType
  const groupIds = (customerParam?.tempCondition?.groupIds ?? []).filter((id: string) => id !== '0')
  const conditions = (customerParam?.tempCondition?.conditions ?? []).filter(
    (one: TempGroupCondition) => (one.fieldCode || one.filedCode) !== timeType,
  )
  const isNarrowed = groupIds.length || conditions.length
  return {
    ...whole,
    timeType,
    segment: isNarrowed ? whole.segment.filter(tempTest(call, { groupIds, conditions })) : whole.segment,
    userIds: whole.userIds.filter(
      id =>
        (id === user.id || world.people.manages(user, session.estateId)) &&
        (!teamId || world.people.teamIn(world.people.get(id), session.estateId)?.id === String(teamId)) &&
        (!userListIds?.length || userListIds.map(String).includes(id)),
    ),
  }
}

/** The period of the same length just before. */
export function previousOf(scope: Scope): Scope {
  const [start, end] = [scope.startTime || '2022-01-01 00:00:00', scope.endTime].map(msOf)
  return { ...scope, startTime: stamp(2 * start - end - 1000), endTime: stamp(start - 1000) }
}

/** The request's `config`, which comes as JSON text. */
export const configOf = ({ body }: Call): Record<string, any> => JSON.parse(body?.config || '{}')

export const isWithin = ({ startTime, endTime }: Scope, time: string) =>
  Boolean(time) && time >= startTime && time <= endTime

const timesOf: Record<string, (customer: Customer) => string[]> = {
  last_event_time: ({ vorId }) => world.visits.ofCustomer(vorId).map(visit => visit.startTime),
  follow_time: customer => world.follows.ofCustomer(customer).map(follow => follow.time),
  reserve_time: customer => [customer.reserveTime],
  subscribe_time: customer => [customer.subscribeTime],
  sign_time: customer => [customer.signTime],
}
const inPeriod = (scope: Scope) =>
  scope.segment.filter(one => timesOf[scope.timeType]?.(one).some(time => isWithin(scope, time)))

/** The customers that the customer list shows for this filter, each counted for its owner. */
export const customersIn = (scope: Scope): Row[] =>
  inPeriod(scope)
    .filter(customer => customer.valid && scope.userIds.includes(customer.consultantId))
    .map(customer => ({ userId: customer.consultantId, customer }))

/** By visit time: the visits in the period. By another field: all visits of the period's customers. */
export function visitsIn(scope: Scope): VisitRow[] {
  const byVisitTime = scope.timeType === 'last_event_time'
  const rows: VisitRow[] = []
  for (const customer of byVisitTime ? scope.segment : inPeriod(scope))
    for (const visit of world.visits.ofCustomer(customer.vorId))
      if (scope.userIds.includes(visit.userId) && (!byVisitTime || isWithin(scope, visit.startTime)))
        rows.push({ userId: visit.userId, customer, visit })
  return rows
}

/** By visit or follow-up time: the follow-ups in the period. By a deal's time: all of the period's customers. */
export function followsIn(scope: Scope): FollowRow[] {
  const byOwnTime = ['last_event_time', 'follow_time'].includes(scope.timeType)
  return (byOwnTime ? scope.segment : inPeriod(scope)).flatMap(customer =>
    world.follows
      .ofCustomer(customer)
      .filter(follow => scope.userIds.includes(follow.userId) && (!byOwnTime || isWithin(scope, follow.time)))
      .map(follow => ({ userId: follow.userId, customer, follow })),
  )
}

/** The last row of each valid customer, counted for the owner. */
export const perCustomer = <T extends Row>(scope: Scope, rows: T[]): T[] =>
  [...new Map(rows.map(row => [row.customer, row])).values()]
    .filter(({ customer }) => customer.valid && scope.userIds.includes(customer.consultantId))
    .map(row => ({ ...row, userId: row.customer.consultantId }))
