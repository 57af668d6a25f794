import { isAnalysing, type RealTimeRecordStep } from '@/api/realTimeApi'
import { hasTag, longestAnalysis } from '@/composables/realTimeSteps'
import { toTimestampMs } from '@/utils/date'

/** A step as it is drawn. */
export interface DrawnStep extends RealTimeRecordStep {
  /** It plays, or is about to. */
  check: boolean
  feedbackAccuracy: number | ''
  tagText: string
  tagTheme: 'danger' | ''
}

export const feedbackValue = (value: unknown): number | '' =>
  value === 0 || value === 1 || value === '0' || value === '1' ? Number(value) : ''

const tagTextOf = (step: RealTimeRecordStep) =>
  [hasTag(step, 'missing') && '丢单', hasTag(step, 'forcing') && '逼单'].filter(Boolean).join('/')

export function drawnStep(
  step: RealTimeRecordStep,
  currentFileId: string,
  chosen: ReadonlyMap<string, number | ''>,
): DrawnStep {
  const tagText = tagTextOf(step)
  return {
    ...step,
    check: Boolean(step.fileId) && step.fileId === currentFileId,
    feedbackAccuracy: step.fileId ? (chosen.get(step.fileId) ?? feedbackValue(step.feedbackAccuracy)) : '',
    tagText,
    tagTheme: tagText && 'danger',
  }
}

/** An analysis that should have ended long ago has failed, whatever the server still says. */
export function shownStatus({ status, endTime }: RealTimeRecordStep, now: number, retriedAt = 0): number {
  const since = Math.max(toTimestampMs(endTime) || now, retriedAt)
  return isAnalysing(status) && now - since > longestAnalysis ? -1 : status
}

const clock = (time: string) => /\d{2}:\d{2}:\d{2}$/.exec(time ?? '')?.[0] ?? ''
export const stepSpan = ({ startTime, endTime }: RealTimeRecordStep) =>
  `${clock(startTime)}-${clock(endTime)}`
