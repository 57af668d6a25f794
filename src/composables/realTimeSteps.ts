import {
  reminderTags,
  type RealTimeMoment,
  type RealTimeRecordStep,
  type ReminderKind,
} from '@/api/realTimeApi'
import { toTimestampMs } from '@/utils/date'

export const hasTag = ({ tagValue }: RealTimeRecordStep, kind: ReminderKind) =>
  [tagValue ?? []].flat().map(Number).includes(reminderTags[kind])

const endOf = ({ endTime }: RealTimeRecordStep) => toTimestampMs(endTime) || 0

/** Of the steps with one of these reminders, the one that ended last. Servers may send the oldest step first. */
export const latestTagged = (steps: readonly RealTimeRecordStep[], ...kinds: ReminderKind[]) =>
  steps
    .filter(step => kinds.some(kind => hasTag(step, kind)))
    .reduce<RealTimeRecordStep | undefined>(
      (latest, step) => (latest && endOf(latest) >= endOf(step) ? latest : step),
      undefined,
    )

/** When the latest step with that reminder ended (ms); nothing when there is none. */
export function latestTagTime(steps: readonly RealTimeRecordStep[], kind: ReminderKind): number | undefined {
  const latest = latestTagged(steps, kind)
  return (latest && endOf(latest)) || undefined
}

export const stepOfMoment = (steps: readonly RealTimeRecordStep[], { startTime, endTime }: RealTimeMoment) =>
  steps.find(step => step.startTime === startTime && step.endTime === endTime)
