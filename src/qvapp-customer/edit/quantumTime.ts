/** The data board's period is one of the time conditions: which one, after the filter was edited. */
import type { QuantumTempCondition } from '@/services/quantumStorage'
import { fieldCodeOf, type TempGroupCondition } from '@/utils/temp-condition'
import { timeTypeList } from '../utils/options'

/** Names the time condition that the board has made. The others are the user's. */
export const periodName = '时间筛选'

type BoardTime = Pick<QuantumTempCondition, 'pdate' | 'ptabIndex' | 'ptimeType'>

/** What tells two conditions on a time field apart. The days of a relative time change by themselves. */
function reduced(conditions: readonly TempGroupCondition[], code: string): string {
  const condition = conditions.find(one => fieldCodeOf(one) === code)
  if (!condition) return 'null'
  const { timeType, variable } = condition.dynamicsTime ?? {}
  const parts: unknown[] = timeType ? [timeType, variable] : [condition.values ?? []].flat()
  return JSON.stringify(parts.map(part => String(part ?? '')))
}

export function boardTime(
  stored: Partial<QuantumTempCondition>,
  saved: readonly TempGroupCondition[],
  lastChanged?: string,
): BoardTime {
  const before = stored.tempCondition?.conditions ?? []
  const { pdate = [], ptabIndex = '0', ptimeType = '' } = stored
  const changed = timeTypeList
    .map(({ id }) => id)
    .filter(id => reduced(before, id) !== reduced(saved, id))
    // The period stays when a condition on another field is removed.
    .filter(id => id === ptimeType || saved.some(one => fieldCodeOf(one) === id))
  if (!changed.length) return { pdate, ptabIndex, ptimeType }
  const code = changed.find(id => id === lastChanged) ?? changed[0]
  const days = saved.find(one => fieldCodeOf(one) === code)?.values ?? []
  return { pdate: days, ptabIndex: '0', ptimeType: code }
}

/** Of a parking tenant, whose board always shows a day: today by the follow time. */
export function parkingReset(today: string): Partial<QuantumTempCondition> {
  const values = [`${today} 00:00:00`, `${today} 23:59:59`]
  const condition = {
    fieldCode: 'follow_time',
    fieldName: periodName,
    field: periodName,
    fieldFormat: 5,
    isChange: true,
    values,
  }
  return {
    groupId: '0',
    actionInfo: {},
    ptabIndex: '0',
    ptimeType: 'follow_time',
    pdate: values,
    tabIndex: '',
    time: Date.now(),
    tempCondition: { groupIds: ['0'], conditions: [condition] },
  }
}
