/** The rows behind the figures on visits, follow-ups, customers and staff work. `config` is a card's settings. */
import { world } from '#backend/world'
import { minute } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'
import { specialVisitReasonLabels } from '../../../src/qvapp-customer/utils/options'
import { ranked } from './figures'
import { customersIn, followsIn, perCustomer, visitsIn, type Row, type Scope, type VisitRow } from './scope'

type Config = Record<string, any>

export const ordinalOf = ({ ordinal }: Visit) => ['first', 'second'][ordinal - 1] ?? 'third_more'
export const isFinished = ({ visit }: VisitRow) => visit.state !== 'IN_SERVICE' && !visit.special

/** `kind` is an ordinal or, when visits are counted, "special". A customer has the kind of the latest visit. */
export function visitRows(scope: Scope, { dimension, visitTypes }: Config = {}) {
  const isPerCustomer = dimension === 'customer_num'
  return (isPerCustomer ? perCustomer(scope, visitsIn(scope)) : visitsIn(scope))
    .map(row => ({ ...row, kind: row.visit.special && !isPerCustomer ? 'special' : ordinalOf(row.visit) }))
    .filter(({ kind }) => !visitTypes || visitTypes.includes(kind))
}

const methodKeys = ['phone', 'sms', 'chat', 'wxPhone']

/** The follow-ups by the methods of `followTypes`, or their customers. */
export function followRows(scope: Scope, { dimension, followTypes }: Config = {}) {
  const rows = followsIn(scope).filter(
    ({ follow }) => !followTypes?.length || followTypes.includes(methodKeys[follow.method]),
  )
  return dimension === 'customer_num' ? perCustomer(scope, rows) : rows
}

export const hasDeal = ({ customer }: Row) => customer.dealStatus > 0

export const levelOf = ({ customer }: Row, { dimension }: Config) =>
  dimension === 'ai' ? customer.aiIntentLevel : customer.intentLevel

/** Customers by the values of a profile field such as "resistance" or "focus", the most frequent first. */
export const profileRanking = (scope: Scope, code: string, rows = customersIn(scope)) =>
  ranked(rows, ({ customer }) => customer.profile[code]?.split('、').filter(Boolean) ?? [])

/** The industry's average length of a reception. */
export const benchmarkMinutes = 12

/** The recorded receptions of `visitType` ("all" or an ordinal); `value` is the length in minutes. */
export function durationRows(scope: Scope, { dimension, visitType = 'all' }: Config = {}) {
  const rows = visitsIn(scope).filter(
    row =>
      isFinished(row) &&
      row.visit.recordingIds.length &&
      ['all', '', ordinalOf(row.visit)].includes(visitType),
  )
  return (dimension === 'customer' ? perCustomer(scope, rows) : rows).map(row => ({
    ...row,
    value: world.visits.duration(row.visit) / minute,
  }))
}
export const inInterval = (minutes: number, { start, end }: Config) =>
  minutes >= Number(start) && minutes < Number(end)

/** `value` is 100 or 0, so that the mean is the rate: recorded ("audio") or reviewed in full ("panke"). */
export function performanceRows(scope: Scope, rate: 'audio' | 'panke') {
  const isDone = (visit: Visit) =>
    rate === 'audio' ? visit.recordingIds.length : world.reviews.find(visit.id)?.status
  return visitsIn(scope)
    .filter(isFinished)
    .map(row => ({ ...row, value: isDone(row.visit) ? 100 : 0 }))
}

/** `value` is the service score. */
export function scoreRows(scope: Scope, { statDimension }: Config = {}) {
  const rows = visitsIn(scope).filter(row => isFinished(row) && row.customer.serviceScore > 0)
  return (statDimension === 'customer' ? perCustomer(scope, rows) : rows).map(row => ({
    ...row,
    value: row.customer.serviceScore,
  }))
}

/** Special visits of real customers ("effective"), of others ("invalid") or both, with the reason's code. */
export function specialRows(scope: Scope, dimension = 'all') {
  return visitsIn(scope).flatMap(row => {
    const state = row.visit.visitType === '0' ? 'invalid' : 'effective'
    if (!row.visit.special || (dimension !== 'all' && dimension !== state)) return []
    const known = Object.entries(specialVisitReasonLabels).find(pair =>
      pair.includes(row.visit.specialReason),
    )
    return { ...row, visitLabel: known?.[0] ?? `${state}_other` }
  })
}
