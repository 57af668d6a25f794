/*
 * Describes feedback entries with their answers, and turns the separate picture and video fields
 * of an answer into one media list. The entries of that list fit `thumbnailOf`, which builds a
 * preview address by `fileType`. The name of the saved event is also declared to the platform's
 * event types, with no payload.
 */
import { ossPicture } from '@/vorenza/qv-base/utils/ossPicture'
import type { Id } from '../../utils/storage'

/** `fileType`: 1 picture, 2 video. */
export interface FeedbackMedia {
  fileType: number
  fileUrl: string
}

/**
 * Any of the four picture fields may be missing. `answerMedias` drops the empty ones, so an answer
 * with pictures 1 and 3 and a video gives three entries.
 */
export interface FeedbackAnswer extends Partial<Record<`answerImgUrl${1 | 2 | 3 | 4}`, string>> {
  answerContent?: string
  answerTime?: string
  answerVideoUrl?: string
}

export interface FeedbackDetail {
  feedbackId: Id
  feedbackDescribe?: string
  createTime?: string
  /** The number of answers, in the list. */
  count?: number
  feedBackDetails?: FeedbackMedia[] | null
  feedBackAnswers?: FeedbackAnswer[] | null
}

export const feedbackSavedEvent = 'mineAddFeedbackRefreshHandle'

declare module '@/platform/events' {
  interface Events {
    [feedbackSavedEvent]: undefined
  }
}

/** An answer's pictures in their order, then its video. */
export const answerMedias = (answer: FeedbackAnswer): FeedbackMedia[] =>
  [
    ...([1, 2, 3, 4] as const).map(place => ({ fileType: 1, fileUrl: answer[`answerImgUrl${place}`] ?? '' })),
    { fileType: 2, fileUrl: answer.answerVideoUrl ?? '' },
  ].filter(({ fileUrl }) => fileUrl)

export const thumbnailOf = ({ fileType, fileUrl }: FeedbackMedia) =>
  fileType === 2
    ? `${fileUrl}?ci-process=snapshot&time=1&format=jpg`
    : ossPicture(fileUrl, 'image/resize,w_100')
