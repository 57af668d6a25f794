/** Ends the session, whoever asks: the user, or a server that no longer knows the token. */
import { pageStack, relaunch } from '@/platform/pages'
import { isPageFor, topRoute } from '../appOnePages'
import { feature } from '../features'
import { logout } from '../http/interfaces/login'
import { setMenu } from './globalData'
import { clearStorage, getMoreCountSync, getToken, setMoreCountSync } from './store'
import { destroy } from './tim'
import { watermark } from './watermark'

let running: Promise<void> | undefined

async function attempt(name: string, step: () => unknown) {
  try {
    await step()
  } catch (error) {
    console.error(`sign out: ${name}`, error)
  }
}

/** The account stays remembered, but has to sign in again. */
function forgetToken(token: string) {
  const accounts = getMoreCountSync()
  if (!token || !accounts.some(account => account.token === token)) return
  setMoreCountSync(accounts.map(account => (account.token === token ? { ...account, token: '' } : account)))
}

function clearSession(token: string) {
  forgetToken(token)
  clearStorage()
  setMenu([])
  watermark.refresh()
}

/** Somebody who follows a shared link has no session that could end. */
const isOutsideView = () =>
  !getToken() && Object.keys(pageStack().at(-1)?.query ?? {}).some(key => /token$/i.test(key))

async function run(isExpired: boolean) {
  const token = getToken()
  if (isExpired) {
    if (isOutsideView()) return
    await attempt('storage', () => clearSession(token))
  } else {
    if (token) await attempt('server', () => logout({ isShowToast: 'none', timeout: 5000 }))
  }
  await attempt('badge sync', () => feature('recordingSync')?.resetRecordingSyncForAccount())
  await attempt('chat', destroy)
  if (!isExpired) await attempt('storage', () => clearSession(token))
  if (isPageFor('keepsAtSignOut', topRoute())) return
  const { ok } = await relaunch('/qv-base/pages/login/smsLogin')
  if (!ok) console.error('sign out: the login page did not open')
}

/** A call while one runs joins it. */
export function signOut({ expired = false } = {}): Promise<void> {
  running ??= run(expired).finally(() => {
    running = undefined
  })
  return running
}
