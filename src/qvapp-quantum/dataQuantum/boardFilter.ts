/** The board's filter as pure steps: each takes a filter record and returns the next one. */
import dayjs from 'dayjs'
import { listOf } from '@/qv-base/http/dataOf'
import type { QuantumTempCondition as Filter } from '@/services/quantumStorage'
import { mergeTempConditions, type TempGroupCondition, fieldCodeOf } from '@/utils/temp-condition'
import {
  DEFAULT_TIME_FIELD,
  isTimeCondition,
  PARKING_TIME_FIELD,
  periodName,
  replaceTimeConditionValues,
  timeCondition,
  wholeDays,
} from '../utils/condition'
import { alignPeriod, dateText, minDate, type DateRangeChange } from '../utils/period'

type Segment = Filter['tempCondition']

const conditionsOf = (segment?: Segment | null) => listOf(segment?.conditions).filter(Boolean)
const realGroupIds = (segment?: Segment | null) => listOf(segment?.groupIds).filter(id => String(id) !== '0')
const withConditions = (filter: Filter, conditions: TempGroupCondition[]): Filter => ({
  ...filter,
  tempCondition: { ...filter.tempCondition, conditions: mergeTempConditions(conditions) },
})

/** The board's own time conditions follow its period. Those that the user has set stay. */
const movePeriod = (conditions: TempGroupCondition[], values: string[]) =>
  conditions.map(one => (isTimeCondition(one) && one.fieldName === periodName ? { ...one, values } : one))

/** Gives a time field these fixed dates, adding its condition when there is none. */
function keepField(conditions: TempGroupCondition[], code: string, values: string[]) {
  if (!conditions.some(one => fieldCodeOf(one) === code)) return [...conditions, timeCondition(code, values)]
  return conditions.map(one => {
    const { dynamicsTime, ...fixed } = one
    return fieldCodeOf(one) === code ? { ...fixed, values } : one
  })
}

/** The segment holds something that the user can drop. */
export const hasOwnConditions = (segment?: Segment | null) =>
  realGroupIds(segment).length > 0 || conditionsOf(segment).some(one => !isTimeCondition(one))

export const hasTempCondition = (segment?: Segment | null) =>
  hasOwnConditions(segment) || conditionsOf(segment).length > 1

export function restoredFilter(stored: Filter, today: string): Filter {
  const conditions = conditionsOf(stored.tempCondition)
  const times = conditions.filter(isTimeCondition)
  const inForce = times.find(one => fieldCodeOf(one) === stored.ptimeType) ?? times[0]
  const ptimeType = inForce ? fieldCodeOf(inForce) : DEFAULT_TIME_FIELD
  const dates = [inForce?.values, stored.pdate].map(listOf).find(list => list.length) ?? [today, today]
  const storedOn = stored.time ? dateText(dayjs(stored.time)) : undefined
  const { tab, range } = alignPeriod(String(stored.ptabIndex || '0'), dates, today, storedOn)
  const pdate = wholeDays(range)
  const tempCondition = { ...stored.tempCondition, groupIds: realGroupIds(stored.tempCondition) }
  // A condition whose dates stand may also hold a relative time, which fixed dates would replace.
  const isCurrent = listOf(inForce?.values).join() === pdate.join()
  return withConditions(
    { ...stored, ptabIndex: tab, ptimeType, pdate, tempCondition },
    isCurrent ? conditions : keepField(movePeriod(conditions, pdate), ptimeType, pdate),
  )
}

/** What a parking tenant starts with: today by follow-up time. */
export function parkingFilter(filter: Filter, today: string): Filter {
  const pdate = wholeDays([today, today])
  return withConditions(
    { ...filter, ptabIndex: '0', ptimeType: PARKING_TIME_FIELD, pdate },
    keepField(conditionsOf(filter.tempCondition), PARKING_TIME_FIELD, pdate),
  )
}

export function changedFilter(filter: Filter, change: DateRangeChange): Filter {
  const { prevFieldCode, shouldClearPrev, allTypeFieldCode, prevFieldDate } = change
  const ptimeType = change.fieldCode || DEFAULT_TIME_FIELD
  const pdate = wholeDays(change.date)
  const moved = movePeriod(conditionsOf(filter.tempCondition), pdate)
  let conditions = keepField(moved, ptimeType, pdate)
  const without = (codes: string[]) =>
    conditions.filter(one => fieldCodeOf(one) === ptimeType || !codes.includes(fieldCodeOf(one)))
  if (shouldClearPrev && allTypeFieldCode?.length) conditions = without(allTypeFieldCode)
  else if (prevFieldCode)
    conditions =
      !shouldClearPrev && prevFieldDate?.length
        ? keepField(conditions, prevFieldCode, pdate)
        : without([prevFieldCode])
  return withConditions({ ...filter, ptabIndex: change.type.id, ptimeType, pdate }, conditions)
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
