/** Recordings of guided reviews that are not submitted yet. They outlive a reload and a sign-out. */
import { phoneFacts } from '@/platform/storage'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import type { PankeRecorder } from '@/services/pankeRecorder'

export interface RecordedReview {
  vorId: string
  visitId: string
  sopId: string
  /** Spent on the review before this recording. */
  earlierSeconds: number
}
export interface KeptRecording extends RecordedReview {
  userId: string
  /** '' while the recorder has the file. */
  path: string
  seconds: number
}

const key = 'reviewRecordings'
const stored = () => phoneFacts.get<KeptRecording[]>(key) ?? []
const isSame = (a: KeptRecording, b: KeptRecording) =>
  a.userId === b.userId && a.vorId === b.vorId && a.visitId === b.visitId

export const newRecording = (review: RecordedReview): KeptRecording => ({
  ...review,
  userId: getLoginInfoSync().userinfo?.id ?? '',
  path: '',
  seconds: 0,
})
export const dropRecording = (recording: KeptRecording) =>
  phoneFacts.set(
    key,
    stored().filter(one => !isSame(one, recording)),
  )
export function keepRecording(recording: KeptRecording) {
  dropRecording(recording)
  phoneFacts.set(key, [...stored(), recording])
}

export async function findRecording(review: RecordedReview, recorder: PankeRecorder) {
  const wanted = newRecording(review)
  // What the recorder still holds belongs to the review that recorded last.
  const last = stored().findLast(({ userId, path }) => userId === wanted.userId && !path)
  if (last && !recorder.isRecording()) {
    const { path, seconds } = recorder.hasTake() ? await recorder.collect() : { path: '', seconds: 0 }
    if (path) keepRecording({ ...last, path, seconds })
    else dropRecording(last)
  }
  return stored().find(one => one.path && isSame(one, wanted))
}
