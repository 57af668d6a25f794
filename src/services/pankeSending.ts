import { getTrackSopSummary } from '@/api/customerTrackApi'
import { pankeSopApi, type PankeSopSubmit } from '@/api/pankeApi'
import type { VorId } from '@/api/customerApi'
import { isUnanswered } from '@/qv-base/http/failure'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { textOf, trimmedText } from '@/utils/looseFields'
import { isPassing, messageOf, uploadTake } from './takes/uploading'

/** The user waits meanwhile. */
const quiet = { isShowToast: 'none', timeout: 10_000 } as const

/** In parts of 1 MiB that are sent once; a weak line gets a minute. */
export const upload = (filePath: string) =>
  uploadTake(filePath, { fileSize: 1024 * 1024, isPrivate: true, retry: 1, limit: 60_000 })

/** The customer's last review. */
export async function findLast(vorId: VorId) {
  const { error, data } = await pankeSopApi.lastPankeSop({ vorId }, quiet)
  return error ? undefined : { ...data, id: textOf(data?.id) }
}

/** The id of a review that was sent, if it is now the customer's last one and was not before. */
async function findStored(
  { customerId, type, visitId, duration, ...sent }: PankeSopSubmit,
  earlierId: string,
) {
  const last = await findLast(customerId)
  const isLike = Number(last?.type) === type && (!visitId || sameId(last?.visitId, visitId))
  if (!last?.id || last.id === earlierId || !isLike) return undefined
  const { data: stored } = await getTrackSopSummary(last.id, quiet)
  // Beside a recording the server writes its own texts.
  const texts = type === 3 ? [] : (['salesManagerIntentLevel', 'summary', 'followStrategy'] as const)
  const isOwn =
    Number(stored?.duration) === duration &&
    textOf(stored?.creatorName) === textOf(getLoginInfoSync().userinfo?.name) &&
    texts.every(name => !sent[name]?.trim() || trimmedText(stored?.[name]) === sent[name].trim())
  return isOwn ? last.id : undefined
}

/** The user has changed nothing since. Without texts the time is all there is to a review. */
const isSame = (before: PankeSopSubmit, now: PankeSopSubmit) =>
  JSON.stringify(now.type === 5 ? before : { ...before, duration: now.duration }) === JSON.stringify(now)

/** `before` was sent without an answer: the server may have it already. */
export async function submit(body: PankeSopSubmit, before?: PankeSopSubmit, earlierId?: string) {
  if (before && earlierId !== undefined && isSame(before, body)) {
    const sopId = await findStored(before, earlierId)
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
  return { sopId: (['string', 'number'].includes(typeof data) && String(data)) || body.id }
}
