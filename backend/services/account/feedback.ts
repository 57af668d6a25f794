/*
 * Keeps each user's feedback in memory and answers the routes to add, list and open it. All three
 * go through `of`, which fills a user's list with samples at first use and then returns that same
 * array. The newest entry stands first.
 */
import { keep } from '#backend/server/kept'
import { defineService, refuse } from '#backend/server/service'
import { minutesAgo, stamp } from '#backend/world/time'

interface Answer {
  answerContent: string
  answerTime: string
  answerImgUrl1?: string
  answerVideoUrl?: string
}
/**
 * Answers are stored whole with the entry; the list route sends just their number, the single one
 * sends them all.
 */
interface Feedback {
  feedbackId: string
  userId: string
  feedbackDescribe: string
  createTime: string
  feedBackDetails: { fileUrl: string; fileType: 1 | 2 }[]
  feedBackAnswers: Answer[]
}

/** Everybody has reported something before; the oldest was answered. */
const samples = (userId: string): Feedback[] =>
  [
    ['客户列表筛选后点返回，筛选条件没有保留', 90, []],
    [
      '工牌录音同步到 80% 停住，重新打开应用后才继续',
      2900,
      [
        {
          answerContent: '您好，问题已在新版本修复，请更新后再试。',
          answerTime: minutesAgo(1200),
          answerImgUrl1: '/oss/feedback/answer.png',
        },
      ],
    ],
  ].map(([feedbackDescribe, minutes, feedBackAnswers], index) => ({
    feedbackId: `${userId}-${index}`,
    userId,
    feedbackDescribe: feedbackDescribe as string,
    createTime: minutesAgo(minutes as number),
    feedBackDetails: [{ fileUrl: '/oss/feedback/screen.png', fileType: 1 }],
    feedBackAnswers: feedBackAnswers as Answer[],
  }))

const feedback = keep('feedback', () => new Map<string, Feedback[]>())
/**
 * The samples' times count back from the user's first request. Callers get the stored array, so an
 * unshift on it lasts.
 */
const of = (userId: string) => {
  if (!feedback.has(userId)) feedback.set(userId, samples(userId))
  return feedback.get(userId)!
}

export default defineService({
  'POST /vazaviv-feedback/feedback/v1/add-feedback': ({ body, user }) => {
    const { feedbackDescribe = '', addFeedBackDetailReq = [] } = body
    if (!feedbackDescribe.trim()) refuse('400', '请输入描述')
    // Put at the front to keep the newest first. The id ends in the current milliseconds, while
    // the samples end in 0 and 1.
    of(user.id).unshift({
      feedbackId: `${user.id}-${Date.now()}`,
      userId: user.id,
      feedbackDescribe,
      createTime: stamp(),
      feedBackDetails: addFeedBackDetailReq,
      feedBackAnswers: [],
    })
    return {}
  },
  'GET /vazaviv-feedback/feedback/v1/feedback-infos': ({ query, user }) => {
    // A missing or zero size becomes 10, which also keeps the division for totalPages sound. Page
    // 2 of size 10 starts at index 10.
    const size = Number(query.pageSize) || 10
    const start = (Number(query.pageNo || 1) - 1) * size
    const own = of(user.id)
    return {
      totalPages: Math.ceil(own.length / size),
      data: own
        .slice(start, start + size)
        .map(({ feedBackAnswers, ...one }) => ({ ...one, count: feedBackAnswers.length })),
    }
  },
  'GET /vazaviv-feedback/feedback/v1/feedback-of-id': ({ query, user }) =>
    of(user.id).find(({ feedbackId }) => feedbackId === query.feedbackId) ?? refuse('400', '反馈不存在'),
})
