import { hasLastAnswer, orLastAnswer, quickAnswer } from '@/services/lastAnswer'
import { checkCardPermission } from '@/utils/cardPermission'
import { fetchPhoneAudioSupportApi } from './api/badgeHome'

const name = 'phoneAudio'

/** May the user record with the phone? Without a network the last response holds. */
export async function supportsPhoneAudio(): Promise<boolean> {
  if (!checkCardPermission('app:av:record')) return false
  const support = await quickAnswer(name, fetchPhoneAudioSupportApi)
  return support?.supportPhoneAudio === true
}

export async function ensurePhoneAudio(): Promise<void> {
  if (!hasLastAnswer(name)) await orLastAnswer(name, () => fetchPhoneAudioSupportApi({ isShowToast: 'none' }))
}
