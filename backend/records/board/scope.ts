/**
 * The query layer of the statistics. A scope (period, segment, staff) selects rows; a figure is a count,
 * mean or rate of rows; teams and staff split the same rows by `userId`. So card, teams, staff and list agree.
 */
import { refuse, type Call } from '#backend/server/service'
import { contactsOf, type Contact } from '#backend/records/contacts'
import { customerFilter } from '#backend/records/filters'
import { tempTest } from '#backend/services/customer/customers'
import { world } from '#backend/world'
import type { Customer } from '#backend/world/customers'
import { msOf, stamp, stretchBefore } from '#backend/world/time'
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
  /** The customers of the scope that the user may see. */
  seen: Customer[]
  /** Those of them who are in the user's customer list, with or without a consultant. */
  listed: Customer[]
  /** The consultants whose records count. */
  userIds: string[]
  /** Whether these are the staff or team that was asked for, and not just all whom the user may see. */
  isOfStaff?: boolean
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
  follow: Contact
}

const earliest = '2022-01-01 00:00:00'

/** Those who have left stay in their team's figures. */
const consultantsOf = (estateId: string) =>
  world.people.all.filter(one => one.roles[estateId] === 'consultant' && (one.enable || one.teamId))

/** A whole project in a period. Spread over it to change the period; `ofStaff` narrows it. */
export function estateScope(estateId: string, startTime = '', endTime = stamp()): Scope {
  const segment = world.customers.ofEstate(estateId)
  return {
    estateId,
    startTime: startTime || earliest,
    endTime,
    timeType: 'last_event_time',
    segment,
    seen: segment,
    listed: segment.filter(customer => customer.valid),
    userIds: consultantsOf(estateId).map(({ id }) => id),
  }
}

/** Only what those of the scope's consultants own and have done who are in `staffIds`. */
export function ofStaff(scope: Scope, staffIds: string[]): Scope {
  const userIds = scope.userIds.filter(id => staffIds.includes(id))
  const listed = scope.listed.filter(({ consultantId }) => userIds.includes(consultantId))
  return { ...scope, userIds, isOfStaff: true, listed }
}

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
  const isInSegment = tempTest(call, { groupIds, conditions })
  const isNarrowed = groupIds.length || conditions.length
  const seen = world.customers.seenBy(user.id, session.estateId)
  const listed = seen.filter(isInSegment)
  const scope = {
    ...whole,
    timeType,
    segment: isNarrowed ? whole.segment.filter(isInSegment) : whole.segment,
    seen: isNarrowed ? listed : seen,
    listed,
    userIds: whole.userIds.filter(id => id === user.id || world.people.manages(user, session.estateId)),
  }
  if (!teamId && !userListIds?.length) return scope
  return ofStaff(
    scope,
    scope.userIds.filter(
      id =>
        (!teamId || world.people.teamIn(world.people.get(id), session.estateId)?.id === String(teamId)) &&
        (!userListIds?.length || userListIds.map(String).includes(id)),
    ),
  )
}

/** Of a request that has to name its tenant and project. */
export function namedScopeOf(call: Call): Scope {
  const { tenantId, estateId } = call.body ?? {}
  if (!tenantId || !estateId) refuse('400', '参数不完整')
  return scopeOf(call)
}

/** The period with which this one is compared, if the history reaches back to it. */
export function previousOf(scope: Scope): Scope | undefined {
  const before = stretchBefore(msOf(scope.startTime), msOf(scope.endTime) + 1000)
  return before && { ...scope, startTime: stamp(before.from), endTime: stamp(before.to - 1000) }
}

/** The request's `config`, which comes as JSON text. */
export const configOf = ({ body }: Call): Record<string, any> => JSON.parse(body?.config || '{}')

export const isWithin = ({ startTime, endTime }: Scope, time: string) =>
  Boolean(time) && time >= startTime && time <= endTime

const inPeriod = (scope: Scope, customers: Customer[], ...more: TempGroupCondition[]) =>
  customers.filter(
    customerFilter(scope.estateId, [
      { fieldCode: scope.timeType, fieldFormat: 5, values: [scope.startTime, scope.endTime] },
      ...more,
    ]),
  )

/** The customers that the list shows for the period and these conditions, each counted for the owner. */
export const customersIn = (scope: Scope, ...conditions: TempGroupCondition[]): Row[] =>
  inPeriod(scope, scope.listed, ...conditions).map(customer => ({ userId: customer.consultantId, customer }))

/** By visit time: the visits in the period. By another field: all visits of the period's customers. */
export function visitsIn(scope: Scope): VisitRow[] {
  const byVisitTime = scope.timeType === 'last_event_time'
  const rows: VisitRow[] = []
  for (const customer of byVisitTime ? scope.segment : inPeriod(scope, scope.segment))
    for (const visit of world.visits.ofCustomer(customer.vorId))
      if (scope.userIds.includes(visit.userId) && (!byVisitTime || isWithin(scope, visit.startTime)))
        rows.push({ userId: visit.userId, customer, visit })
  return rows
}

/**
 * By follow-up time: the follow-ups in the period, as the follow-up list shows them. By another field: all follow-ups
 * of the period's customers. A consultant's include those that colleagues made with shared customers.
 */
export function followsIn(scope: Scope): FollowRow[] {
  const byOwnTime = scope.timeType === 'follow_time'
  return (byOwnTime ? scope.seen : inPeriod(scope, scope.listed)).flatMap(customer =>
    contactsOf(customer)
      .filter(({ userId }) => !scope.isOfStaff || scope.userIds.includes(userId))
      .filter(({ time }) => !byOwnTime || isWithin(scope, time))
      .map(follow => ({ userId: follow.userId, customer, follow })),
  )
}

/** The last row of each listed customer, counted for the owner. */
export function perCustomer<T extends Row>(scope: Scope, rows: T[]): T[] {
  const listed = new Set(scope.listed)
  return [...new Map(rows.map(row => [row.customer, row])).values()]
    .filter(({ customer }) => listed.has(customer))
    .map(row => ({ ...row, userId: row.customer.consultantId }))
}
