import { phoneFacts } from '@/platform/storage'
import { upload } from '@/services/pankeSending'
import { createTakeKeeper, type TakeKeeper } from '@/services/takes/takeKeeper'
import { createTakeRecorder } from '@/services/takes/takeRecorder'

export interface RecordedReview {
  vorId: string
  visitId: string
  sopId: string
  /** Spent on the review before this recording. */
  earlierSeconds: number
  /** The file with which the review was first ended. The answer to that may have been lost. */
  endedWith?: string
}
export const subjectOf = ({ vorId, visitId }: RecordedReview) => `${vorId}/${visitId}`

const oldKey = 'reviewRecordings'
let keeper: TakeKeeper<RecordedReview> | undefined

/** The recordings of guided reviews. */
export function reviewTakes() {
  if (keeper) return keeper
  keeper = createTakeKeeper<RecordedReview>('sop', createTakeRecorder('sop'), upload)
  type Old = RecordedReview & { userId: string; path: string; seconds: number }
  for (const { userId, path, seconds, ...review } of phoneFacts.get<Old[]>(oldKey) ?? [])
    keeper.adopt(userId, subjectOf(review), review, { path, seconds })
  phoneFacts.set(oldKey, undefined)
  return keeper
}
