/**
 * The board's filter as pure steps. The condition on the time field in force holds the board's period, and the date
 * selector moves it from field to field. All other conditions are the user's: only the filter editor changes them.
 */
import dayjs from 'dayjs'
import { listOf } from '@/qv-base/http/dataOf'
import { periodName } from '@/qvapp-customer/edit/quantumTime'
import type { QuantumTempCondition as Filter } from '@/services/quantumStorage'
import { localTimeRange } from '@/utils/dynamicTime'
import { fieldCodeOf, mergeTempConditions, type TempGroupCondition } from '@/utils/temp-condition'
import {
  DEFAULT_TIME_FIELD,
  isTimeCondition,
  replaceTimeConditionValues,
  timeCondition,
  wholeDays,
} from '../utils/condition'
import { alignPeriod, dateText, minDate, type DateRangeChange } from '../utils/period'

type Segment = Filter['tempCondition']
type PeriodChoice = Pick<DateRangeChange, 'fieldCode' | 'date' | 'type' | 'shouldClearPrev'>

const conditionsOf = (segment?: Segment | null) => listOf(segment?.conditions).filter(Boolean)
const realGroupIds = (segment?: Segment | null) => listOf(segment?.groupIds).filter(id => String(id) !== '0')
const withConditions = (filter: Filter, conditions: TempGroupCondition[]): Filter => ({
  ...filter,
  tempCondition: { ...filter.tempCondition, conditions: mergeTempConditions(conditions) },
})

export const ownConditions = ({ tempCondition, ptimeType }: Filter) =>
  conditionsOf(tempCondition).filter(one => fieldCodeOf(one) !== ptimeType)

/** The filter holds something that the user can drop. */
export const hasTempCondition = (filter: Filter) =>
  realGroupIds(filter.tempCondition).length > 0 || ownConditions(filter).length > 0

/** A relative time stands for other days each day. */
function withDaysOf(today: string, condition: TempGroupCondition): TempGroupCondition {
  const { timeType, variable } = condition.dynamicsTime ?? {}
  const values = localTimeRange(timeType, Number(variable), dayjs(today))
  return values ? { ...condition, values } : condition
}

/** A stored filter as it counts today. */
export function currentFilter(stored: Filter, today: string): Filter {
  const conditions = conditionsOf(stored.tempCondition).map(one => withDaysOf(today, one))
  const times = conditions.filter(isTimeCondition)
  const inForce = times.find(one => fieldCodeOf(one) === stored.ptimeType) ?? times[0]
  const ptimeType = inForce ? fieldCodeOf(inForce) : DEFAULT_TIME_FIELD
  const dates = [inForce?.values, stored.pdate].map(listOf).find(list => list.length) ?? [today, today]
  const storedOn = stored.time && !inForce?.dynamicsTime ? dateText(dayjs(stored.time)) : today
  const { tab, range } = alignPeriod(String(stored.ptabIndex || '0'), dates, today, storedOn)
  const pdate = wholeDays(range)
  const tempCondition = { ...stored.tempCondition, groupIds: realGroupIds(stored.tempCondition) }
  // Earlier versions have left conditions of the board on former fields.
  const own = conditions.filter(one => fieldCodeOf(one) !== ptimeType && one.fieldName !== periodName)
  return withConditions({ ...stored, ptabIndex: tab, ptimeType, pdate, tempCondition }, [
    ...own,
    inForce ? { ...inForce, values: pdate } : timeCondition(ptimeType, pdate),
  ])
}

/** Moves the period. A field on which the user has set days comes with those days instead. */
export function changedFilter(before: Filter, change: PeriodChoice, today = dateText()): Filter {
  const { date, type, shouldClearPrev } = change
  const filter = currentFilter(before, today)
  const ptimeType = change.fieldCode || DEFAULT_TIME_FIELD
  const pdate = wholeDays(date)
  const isSamePeriod = `${[type.id, pdate]}` === `${[filter.ptabIndex, filter.pdate]}`
  if (isSamePeriod && ptimeType === filter.ptimeType) return filter
  const own = ownConditions(filter).filter(one => !shouldClearPrev || !isTimeCondition(one))
  if (own.some(one => fieldCodeOf(one) === ptimeType))
    return currentFilter({ ...filter, ptabIndex: '0', ptimeType, time: null }, today)
  const inForce = conditionsOf(filter.tempCondition).find(one => fieldCodeOf(one) === filter.ptimeType)
  const dynamicsTime = isSamePeriod ? inForce?.dynamicsTime : undefined
  return withConditions({ ...filter, ptabIndex: type.id, ptimeType, pdate }, [
    ...own,
    { ...timeCondition(ptimeType, pdate), dynamicsTime },
  ])
}

export function buildRequestCustomerParam(filter: Filter): Filter | null {
  const conditions = conditionsOf(filter.tempCondition)
  if (!conditions.length) return null
  return {
    ...filter,
    groupId: String(filter.groupId ?? '') ? filter.groupId : (filter.tempCondition.groupIds?.[0] ?? '0'),
    tempCondition: {
      ...filter.tempCondition,
      conditions: replaceTimeConditionValues(conditions, filter.ptimeType, filter.pdate),
    },
  }
}

/** Deleting the board's segment puts the customer list's own filter in its place, if there is one. */
export function clearedFilter(filter: Filter, listSegment: Segment | undefined, today: string): Filter {
  const conditions = conditionsOf(listSegment)
  const visitTime = conditions.find(one => fieldCodeOf(one) === DEFAULT_TIME_FIELD)
  return {
    ...filter,
    tempCondition: { ...listSegment, conditions },
    ptabIndex: visitTime ? '0' : '4',
    pdate: visitTime?.values ?? wholeDays([minDate, today]),
  }
}

/** The filter that the portrait page is opened with; the total tab sends no dates. */
export function portraitFilter(filter: Filter): Filter {
  const { tempCondition, ptimeType, ptabIndex, pdate } = filter
  const groupIds = tempCondition.groupIds?.length ? tempCondition.groupIds : ['0']
  const actionInfo = { fieldFormat: -1, fieldCode: 'xxx', fieldName: '量子', values: [] }
  return withConditions(
    { ...filter, actionInfo, groupId: filter.groupId ?? '0', tempCondition: { ...tempCondition, groupIds } },
    replaceTimeConditionValues(tempCondition.conditions, ptimeType, ptabIndex === '4' ? [] : pdate),
  )
}
