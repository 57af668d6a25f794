/** Rules of the user bar and of the follow-up and review panels. */
import type { CommunicationUser } from '@/api/communicationApi'
import type { FollowInfo, SopSummary } from '@/api/customerTrackApi'
import { formatCallDuration } from '@/utils/duration'
import { followMethods } from '@/utils/followMethods'
import { trimmedText } from '@/utils/looseFields'
import { pictureOf } from '@/utils/pictures'

/** The salesperson's fields are named differently from one kind of track to the next. */
export function normalizeTrackUser(answer: Record<string, any> | null | undefined): CommunicationUser {
  // A null answer becomes an object whose fields are undefined, so callers need no check of their
  // own. The fallbacks below also skip empty strings, not just missing fields.
  const user = answer ?? {}
  return {
    ...user,
    userId: user.userId || user.id,
    userName: user.userName || user.name,
    avatar: pictureOf(user.avatar) ? user.avatar : user.avatarUrl || user.headUrl || user.headImgUrl,
  }
}

/**
 * The comparison with false matters: a method missing from followMethods yields undefined and must
 * not pass for a chat.
 */
const isChatMethod = ({ method }: FollowInfo) => followMethods[Number(method)]?.isCall === false

export function communicateMeta(follow: FollowInfo) {
  const { method, callConnected, duration, count } = follow
  if (isChatMethod(follow))
    return Number(count) > 0
      ? { icon: 'i-hlv-comment', value: count, unit: '条', clickable: true }
      : { value: '无记录' }
  if (!followMethods[Number(method)]) return { value: '--' }
  // Number(null) is 0, so a null here also reads as not connected. An undefined value becomes NaN
  // and goes on to the duration check.
  if (Number(callConnected) === 0) return { value: '未接通' }
  if (Number(duration) > 0)
    return { icon: 'i-hlv-audio', value: formatCallDuration(duration), clickable: true }
  // Reached only without a positive duration, so a connected call at this point has no recording
  // time to show.
  return { value: Number(callConnected) === 1 ? '录音丢失' : '--' }
}

export const isShortFollow = (follow: FollowInfo) =>
  isChatMethod(follow) ? Number(follow.count) < 3 : Number(follow.duration) < 30_000

export function sopStatus(sop: SopSummary): number {
  // A null status converts to 0 and is taken as given, even with a duration of 5. Only an
  // undefined or non-numeric status is derived from the content below.
  if (Number.isFinite(Number(sop.status))) return Number(sop.status)
  const hasText = [sop.salesManagerIntentLevel, sop.summary, sop.followStrategy].some(text =>
    trimmedText(text),
  )
  return Number(sop.duration) > 0 || hasText ? 1 : 0
}
