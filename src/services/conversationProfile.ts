import { isImSuccess, type ImConversation } from '@/qv-base/utils/imRecords'
import { C2C, GROUP } from '@/qv-base/utils/msg'
import { getPhoneCustomizedSync } from '@/qv-base/utils/store'
import { im } from '@/qv-base/utils/tim'

export interface DisplayedProfile {
  name?: string
  nick?: string
  userID?: string
  from?: string
}

/** The name that the user gave this person on the own phone, else the person's. */
export function imDisplayName({ name, nick, userID, from }: DisplayedProfile = {}): string {
  const id = userID || from
  const own = id && getPhoneCustomizedSync().phone?.im?.[id]?.name
  return (typeof own === 'string' && own.trim()) || name || nick || ''
}

/** The current name, picture and id of a conversation; what the lookup can't tell comes from the record. */
export async function conversationProfile({
  type,
  userProfile,
  groupProfile,
}: ImConversation): Promise<{ name?: string; avatar?: string; id?: string }> {
  if (type === C2C) {
    const id = userProfile?.userID ?? ''
    const answer = await im.getUserProfile({ userIDList: [id] })
    const fresh = isImSuccess(answer) ? answer.data?.[0] : undefined
    const avatar = fresh?.avatar || userProfile?.avatar || ''
    return { id, avatar, name: imDisplayName({ ...userProfile, ...fresh }) }
  }
  if (type !== GROUP) return {}
  const id = groupProfile?.groupID ?? ''
  const answer = await im.getGroupProfile({ groupID: id })
  const group = isImSuccess(answer) ? answer.data?.group : groupProfile
  return { id, name: group?.name ?? '', avatar: group?.avatar ?? '' }
}
