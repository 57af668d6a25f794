/** The rows behind the figures on visits, follow-ups, customers and staff work. `config` is a card's settings. */
import { world } from '#backend/world'
import { minute } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'
import { followTypeCodeEnum, visitTypeCodesEnum } from '../../../src/qvapp-quantum/dataDetail/enum'
import { specialVisitReasonLabels } from '../../../src/qvapp-customer/utils/options'
import { averageMinutes } from '../filters'
import { ranked } from './figures'
import {
  customersIn,
  followsIn,
  isWithin,
  perCustomer,
  visitsIn,
  type Row,
  type Scope,
  type VisitRow,
} from './scope'

type Config = Record<string, any>

const valueCondition = (fieldCode: string, values: string[]) => ({ fieldCode, fieldFormat: 2, values })

const stageAt = (visits: number) => ['first', 'second'][visits - 1] ?? 'third_more'
export const ordinalOf = ({ ordinal }: Visit) => stageAt(ordinal)
const isFinished = ({ visit }: VisitRow) => visit.state !== 'IN_SERVICE' && !visit.special

/** The visitors, or their visits. `kind` is the customer's stage, by which the customer list filters. */
export function visitRows(scope: Scope, { dimension }: Config = {}) {
  const visitors = customersIn(scope, valueCondition('visit_status', visitTypeCodesEnum[''])).map(row => ({
    ...row,
    kind: stageAt(row.customer.visitCount),
  }))
  if (dimension === 'customer_num') return visitors
  const isCounted = (visit: Visit) => scope.timeType !== 'last_event_time' || isWithin(scope, visit.startTime)
  return visitors.flatMap(row =>
    world.visits
      .ofCustomer(row.customer.vorId)
      .filter(isCounted)
      .map(() => row),
  )
}

const followMethods = ['phone', 'sms', 'chat', 'wxPhone']
const wechatOperators: Record<string, string> = { added: 'is_not_empty', notAdded: 'is_empty' }

/** Returns a function that gives the followed customers, or their follow-ups, of a method and a WeChat state. */
export function followRows(scope: Scope, { dimension }: Config): (choice?: Config) => Row[] {
  if (dimension !== 'customer_num') {
    const rows = followsIn(scope)
    return ({ followType } = {}) =>
      rows.filter(({ follow }) => !followType || followMethods[follow.method] === followType)
  }
  const ofPeriod = { ...scope, listed: customersIn(scope).map(({ customer }) => customer) }
  return ({ followType, wechatStatusType } = {}) => {
    const operator = wechatOperators[wechatStatusType]
    const codes = followType ? [followTypeCodeEnum[followType]] : Object.values(followTypeCodeEnum)
    return customersIn(
      ofPeriod,
      valueCondition('follow_method', codes),
      ...(operator ? [{ fieldCode: 'wechat_id', fieldFormat: 3, operator }] : []),
    )
  }
}

export const hasDeal = ({ customer }: Row) => customer.dealStatus > 0

export const levelOf = ({ customer }: Row, { dimension }: Config) =>
  dimension === 'ai' ? customer.aiIntentLevel : customer.intentLevel

/** Customers by the values of a profile field such as "resistance" or "focus", the most frequent first. */
export const profileRanking = (scope: Scope, code: string, rows = customersIn(scope)) =>
  ranked(rows, ({ customer }) => customer.profile[code]?.split('、').filter(Boolean) ?? [])

/** The industry's average length of a reception. */
export const benchmarkMinutes = 12

/**
 * The recorded receptions of `visitType` ("all" or an ordinal), or the consultants' visitors; `value` is the length in
 * minutes, of a customer the average.
 */
export function durationRows(
  scope: Scope,
  { dimension, visitType }: Config = {},
): (Row & { value: number })[] {
  const stage = visitType === 'all' ? '' : (visitType ?? '')
  if (dimension === 'customer')
    return customersIn(scope, valueCondition('visit_status', visitTypeCodesEnum[stage]))
      .filter(({ userId }) => userId)
      .map(row => ({ ...row, value: averageMinutes(row.customer) }))
  return visitsIn(scope)
    .filter(
      row => isFinished(row) && row.visit.recordingIds.length && ['', ordinalOf(row.visit)].includes(stage),
    )
    .map(row => ({ ...row, value: world.visits.duration(row.visit) / minute }))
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
