import {
  reminderTags,
  type RealTimeMoment,
  type RealTimeRecordStep,
  type ReminderKind,
} from '@/api/realTimeApi'
import { toTimestampMs } from '@/utils/date'

export const hasTag = ({ tagValue }: RealTimeRecordStep, kind: ReminderKind) =>
  [tagValue ?? []].flat().map(Number).includes(reminderTags[kind])
export const isTagged = (step: RealTimeRecordStep) => hasTag(step, 'forcing') || hasTag(step, 'missing')

/** When the latest step with that reminder ended (ms); nothing when there is none. */
export function latestTagTime(steps: readonly RealTimeRecordStep[], kind: ReminderKind): number | undefined {
  const times = steps.filter(step => hasTag(step, kind)).map(({ endTime }) => toTimestampMs(endTime))
  const latest = Math.max(...times.filter(Number.isFinite))
  return Number.isFinite(latest) ? latest : undefined
}

export const stepOfMoment = (steps: readonly RealTimeRecordStep[], { startTime, endTime }: RealTimeMoment) =>
  steps.find(step => step.startTime === startTime && step.endTime === endTime)
