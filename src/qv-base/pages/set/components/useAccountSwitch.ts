/** Moves to another remembered account, or to the login page for a new one. */
import { ref } from 'vue'
import { reportError } from '@/platform/log'
import { openPage, pageUrl } from '@/platform/pages'
import { loginNext } from '@/qv-base/loginFlow'
import { closingAll } from '@/qv-base/session'
import { feature } from '../../../features'
import { tokenValidate } from '../../../http/interfaces/login'
import { clearStorage, startSession, type RememberedAccount } from '../../../utils/store'

const resetBadgeSync = () => feature('recordingSync')?.resetRecordingSyncForAccount()

async function toLogin(phone?: string) {
  await resetBadgeSync()
  await openPage(pageUrl('/qv-base/pages/login/smsLogin', { changeCount: 1, phone }))
}

async function isValid(token: string) {
  if (!token) return false
  const answer = await tokenValidate({ token }, { isShowToast: 'none' }).catch(() => undefined)
  return answer?.code === '0' && answer.data?.validate === true
}

async function enter({ token, phone }: RememberedAccount) {
  await resetBadgeSync()
  clearStorage()
  await startSession(token)
  await loginNext(phone.replace(/\s/g, ''))
  return true
}

export function useAccountSwitch() {
  const isSwitching = ref(false)

  /** Without an account: adds one. An account without the flag is the current one. */
  async function changeCount(account?: RememberedAccount, isOther = false) {
    if (isSwitching.value || (account && !isOther)) return
    isSwitching.value = isOther
    try {
      // The pages that are still open belong to the account before.
      if (account && (await isValid(account.token)))
        await closingAll(() => enter(account), { endsRecording: true })
      else await toLogin(account?.phone)
    } catch (error) {
      reportError('account switch', error)
    } finally {
      isSwitching.value = false
    }
  }

  return { isSwitching, changeCount }
}
