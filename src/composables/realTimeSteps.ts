import {
  reminderTags,
  type RealTimeMoment,
  type RealTimeRecordStep,
  type ReminderKind,
} from '@/api/realTimeApi'
import { toTimestampMs } from '@/utils/date'

/** An analysis that takes longer has failed, whatever the server still says. */
export const longestAnalysis = 10 * 60_000

const startOf = ({ startTime }: RealTimeRecordStep) => toTimestampMs(startTime) || 0

/** What happens now is read first, in whatever order the server keeps its steps. */
export const newestFirst = (steps: readonly RealTimeRecordStep[]) =>
  [...steps].sort((a, b) => startOf(b) - startOf(a))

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
