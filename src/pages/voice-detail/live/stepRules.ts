/*
 * Prepares a recorded step for drawing: it adds whether the step is the current one, the verdict
 * to show and the text of its tags. The result is a new object, so the stored step stays as it
 * was.
 */
import type { RealTimeRecordStep } from '@/api/realTimeApi'
import { hasTag } from '@/composables/realTimeSteps'
import { sameId } from '@/utils/ids'

/** A step as it is drawn. */
export interface DrawnStep extends RealTimeRecordStep {
  /** It plays, or is about to. */
  check: boolean
  feedbackAccuracy: number | ''
  tagText: string
  tagTheme: 'danger' | ''
}

/**
 * A verdict may come as number or text: '0' becomes 0, while null and other values become '',
 * which means none.
 */
const feedbackValue = (value: unknown): number | '' =>
  value === 0 || value === 1 || value === '0' || value === '1' ? Number(value) : ''

const tagTextOf = (step: RealTimeRecordStep) =>
  [hasTag(step, 'missing') && '丢单', hasTag(step, 'forcing') && '逼单'].filter(Boolean).join('/')

/**
 * A choice made on the page hides the stored verdict even when it is 0 or '', because `??` falls
 * back only when the map has no entry. A step without a file id has no verdict.
 */
export function drawnStep(
  step: RealTimeRecordStep,
  currentFileId: string,
  chosen: ReadonlyMap<string, number | ''>,
): DrawnStep {
  const tagText = tagTextOf(step)
  return {
    ...step,
    check: sameId(step.fileId, currentFileId),
    feedbackAccuracy: step.fileId ? (chosen.get(step.fileId) ?? feedbackValue(step.feedbackAccuracy)) : '',
    tagText,
    tagTheme: tagText && 'danger',
  }
}

/**
 * Takes the time off the end of the text: "2026-03-01 10:00:00" gives "10:00:00", and a missing
 * time gives "".
 */
const clock = (time: string) => /\d{2}:\d{2}:\d{2}$/.exec(time ?? '')?.[0] ?? ''
export const stepSpan = ({ startTime, endTime }: RealTimeRecordStep) =>
  `${clock(startTime)}-${clock(endTime)}`
