/*
 * Finds out the name of the other side of a chat, from the group profile for a group and from the
 * user profile otherwise. An unsuccessful answer is thrown as `failureOf` shapes it: a plain 404
 * object for a group that is gone, an Error that carries the answer as its cause for the rest.
 */
import type { Receiver } from '@/platform/chat'
import { noSuchGroup } from '@/platform/chat/records'
import { isImSuccess, staffUserIdOf, type ImAnswer } from '@/qv-base/utils/imRecords'
import { GROUP } from '@/qv-base/utils/msg'
import { im } from '@/qv-base/utils/tim'
import { imDisplayName } from '@/services/conversationProfile'
import { countGroupMembers } from '@/services/groupMembers'

export interface CubeInfo {
  nick: string
  /** Groups only. */
  memberCount: number
  /** One-to-one chats only. */
  staffUserId: string
}

/**
 * A missing answer gives NaN here, which equals nothing, so it ends as the Error.
 */
const failureOf = (answer?: ImAnswer) =>
  Number(answer?.code) === noSuchGroup
    ? { code: 404, msg: '会话不存在' }
    : new Error('会话加载失败', { cause: answer })

/** Who a chat is with. Throws when the chat service doesn't say. */
export async function getCubeInfo({ conversationType, to }: Receiver): Promise<CubeInfo> {
  if (conversationType === GROUP) {
    const answer = await im.getGroupProfile({ groupID: to })
    if (!isImSuccess(answer)) throw failureOf(answer)
    const group = answer.data?.group
    return {
      nick: group?.name ?? '',
      memberCount: group?.memberCount ?? (await countGroupMembers(to)),
      staffUserId: '',
    }
  }
  const answer = await im.getUserProfile({ userIDList: [to] })
  if (!isImSuccess(answer)) throw failureOf(answer)
  const profile = answer.data?.[0] ?? undefined
  // With `||`, a display name of blanks falls through to the nick, which `??` would not allow.
  const nick = imDisplayName(profile).trim() || profile?.nick || ''
  return { nick, memberCount: 0, staffUserId: staffUserIdOf(profile) }
}
