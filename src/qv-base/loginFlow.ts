/** Continues a login to the first tab, and refreshes the signed-in user. */
import { holdQuiet } from '@/platform/app'
import { reportError } from '@/platform/log'
import { relaunch } from '@/platform/pages'
import { feature } from './features'
import { clearMenus, firstTabIsThere, returnEnum, upUserInfo } from './session'
import * as store from './utils/store'
import { destroy } from './utils/tim'

/** Clears the previous account's project, menus, chat and module session, so the new account doesn't inherit them. */
export async function forgetPreviousSession() {
  for (const result of await Promise.allSettled([destroy(), feature('moduleSession')?.end()]))
    if (result.status === 'rejected') reportError('previous session', result.reason)
  clearMenus()
  store.setEstateInfoSync({})
  store.setRoleInfoSync({})
  store.setImUserInfo([])
  store.setThirdResoureTag(false)
  store.setThirdAuthProjectInfo('')
}

/** The account becomes the one used last, and the first of the remembered ones. */
export function rememberAccount(phone: string) {
  store.setAccountSync(phone)
  const others = store.getMoreCountSync().filter(account => account.phone !== phone)
  store.setMoreCountSync([{ token: store.getToken(), phone }, ...others])
}

/** Once a session token is stored: remembers the account and goes on to the first tab. */
export function loginNext(phone: string, options: { skipResetPageGuard?: boolean } = {}) {
  const session = openSession(phone, options)
  holdQuiet(session)
  return session
}

async function openSession(phone: string, options: { skipResetPageGuard?: boolean }) {
  await forgetPreviousSession()
  rememberAccount(phone)
  const session = await upUserInfo(true, options)
  const outcome = session?.customData.returnEnum
  // The start page shows the problem and offers a retry.
  if (outcome !== returnEnum.done && outcome !== returnEnum.held) await relaunch('/pages/index/index')
  await firstTabIsThere()
  return session
}

/** Renews the user record, and the menus when stale, without leaving the page. Returns false when that failed. */
export async function getUserInfoMin(): Promise<boolean> {
  if (!store.getToken()) return true
  return (await upUserInfo(false))?.customData.returnEnum !== returnEnum.userFailed
}
