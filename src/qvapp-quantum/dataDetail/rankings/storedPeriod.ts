import { listOf } from '@/qv-base/http/dataOf'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import { DEFAULT_TIME_FIELD, wholeDays } from '../../utils/condition'
import { dateText, minDate, type BoardTimeParams } from '../../utils/period'

/** The board's period. Without a stored range it is today, or all time on the total tab. */
export function storedPeriod(filter: Partial<QuantumTempCondition>, today = dateText()): BoardTimeParams {
  const dateType = String(filter.ptabIndex || '0')
  const stored = listOf(filter.pdate)
  const [startTime, endTime] =
    stored.length === 2 ? stored : wholeDays([dateType === '4' ? minDate : today, today])
  return { dateType, startTime, endTime, timeType: filter.ptimeType || DEFAULT_TIME_FIELD }
}
