import type { FeedbackRecord } from '@/components/form/feedback/FeedbackForm.vue'
import { listOf } from '@/qv-base/http/dataOf'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { toTimestampMs } from '@/utils/date'
import { ossPicture } from '@/vorenza/qv-base/utils/ossPicture'
import { baseVisitApi } from '../../api/baseVisit'
import type { Id } from '../../utils/storage'

/** `fileType`: 1 picture, 2 video. */
export interface FeedbackMedia {
  fileType: number
  fileUrl: string
}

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

const filesOf = (medias?: FeedbackMedia[] | null) =>
  listOf(medias)
    .map(({ fileUrl }) => fileUrl)
    .sort()

/** The phone's clock may differ from the server's. */
const clockTolerance = 600_000

/** The same words may have been sent before, so the time and the files must match too. */
export const saveFeedback = sentOnce(
  (record: FeedbackRecord) => baseVisitApi.saveFeedback(record),
  async (sentAt, sent) => {
    const { data } = await baseVisitApi.getFeedback({ pageNo: 1, pageSize: 10 })
    const found = listOf<FeedbackDetail>(data?.data).find(
      ({ feedbackDescribe, createTime }) =>
        feedbackDescribe === sent.feedbackDescribe && toTimestampMs(createTime) > sentAt - clockTolerance,
    )
    if (!found) return false
    const detail = (await baseVisitApi.getFeedbackInfo({ feedbackId: found.feedbackId })).data
    return filesOf(detail?.feedBackDetails).join() === filesOf(sent.addFeedBackDetailReq).join()
  },
  () => Date.now(),
)
