import { getPhoneCustomizedSync } from '@/qv-base/utils/store'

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
