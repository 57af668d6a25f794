import { getTrackSopSummary } from '@/api/customerTrackApi'
import { pankeSopApi, type PankeSopSubmit } from '@/api/pankeApi'
import { isUnanswered } from '@/qv-base/http/failure'
import { sameId } from '@/utils/ids'
import { textOf, trimmedText } from '@/utils/looseFields'
import { isPassing, messageOf, uploadTake } from './takes/uploading'

const quiet = { isShowToast: 'none' } as const

/** In parts of 1 MiB that are sent once; a weak line gets a minute. */
export const upload = (filePath: string) =>
  uploadTake(filePath, { fileSize: 1024 * 1024, isPrivate: true, retry: 1, limit: 60_000 })

/** Seconds from which on a recording has ended at the time limit, give or take a moment. */
const nearLimit = 3590

/** The server's record of a review, if it has stored it as the customer's last one. */
async function findStored({ customerId, type, visitId, duration, ...sent }: PankeSopSubmit) {
  // Recordings that ended at the limit can't be told apart, and the one not sent would be lost.
  if (type === 3 && duration >= nearLimit) return {}
  const { error, data: last } = await pankeSopApi.lastPankeSop({ vorId: customerId }, quiet)
  const isLike = Number(last?.type) === type && (!visitId || sameId(last?.visitId, visitId))
  if (error || !last?.id || !isLike) return { error }
  const { error: failure, data: stored } = await getTrackSopSummary(last.id, quiet)
  // An earlier review may have lasted as long. Beside a recording the server writes its own texts.
  const hasTexts =
    type === 3 ||
    (['salesManagerIntentLevel', 'summary', 'followStrategy'] as const).every(
      name => !sent[name]?.trim() || trimmedText(stored?.[name]) === sent[name].trim(),
    )
  return {
    error: failure,
    sopId: hasTexts && Number(stored?.duration) === duration ? textOf(last.id) : '',
  }
}

/** The user has changed nothing since. Without texts the time is all there is to a review. */
const isSame = (before: PankeSopSubmit, now: PankeSopSubmit) =>
  JSON.stringify(now.type === 5 ? before : { ...before, duration: now.duration }) === JSON.stringify(now)

/** `before` was sent without an answer: the server may have it already. */
export async function submit(body: PankeSopSubmit, before?: PankeSopSubmit) {
  if (before && isSame(before, body)) {
    const { error, sopId } = await findStored(before)
    if (isUnanswered(error)) return { unanswered: before }
    if (sopId) return { sopId }
  }
  const { error, data } = await pankeSopApi.submitSopV3(body)
  const isRefused = Boolean(error) && !isPassing(error.code)
  if (error)
    return {
      msg: isRefused ? messageOf(error) : '',
      isRefused,
      unanswered: isUnanswered(error) ? body : undefined,
    }
  return { sopId: typeof data === 'string' || typeof data === 'number' ? String(data) : body.id }
}
