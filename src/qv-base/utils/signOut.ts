/** Ends the session, whoever asks: the user, or a server that no longer knows the token. */
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { addressUrl, pageStack, relaunch, splitUrl } from '@/platform/pages'
import { isPageFor, topRoute } from '../appOnePages'
import { feature } from '../features'
import { logout } from '../http/interfaces/login'
import { setMenu } from './globalData'
import {
  clearDrafts,
  clearStorage,
  getMoreCountSync,
  getToken,
  getUserInfoSync,
  setMoreCountSync,
} from './store'
import { destroy } from './tim'
import { sleep } from './tools'

declare module '@/platform/events' {
  interface Events {
    /** A 401 on a page that goes on without a session. */
    sessionRefused: void
  }
}

let running: Promise<void> | undefined

async function attempt(name: string, step: () => unknown) {
  try {
    await step()
  } catch (error) {
    reportError('sign out', error, name)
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
}

const limit = 2000

/**
 * What does not answer in time is let go behind the login page. The badge keeps its recordings until the next sync, and
 * the next login ends the sales module's session.
 */
const release = () =>
  Promise.race([
    Promise.all([
      attempt('badge sync', () => feature('recordingSync')?.resetRecordingSyncForAccount()),
      attempt('sales module', () => feature('moduleSession')?.end()),
    ]),
    sleep(limit),
  ])

/** At the start a 401 can arrive before the page of the address has opened. */
const shownPage = () => pageStack().at(-1) ?? splitUrl(addressUrl())

/** A shared link shows its page without a session, so also with one that has expired. */
function isOutsideView() {
  const { query } = shownPage()
  return query.type === 'outside' || (!getToken() && Object.keys(query).some(key => /token$/i.test(key)))
}

const keepsPage = () => isPageFor('keepsAtSignOut', topRoute())

/** Returns false when the page on top stays. */
async function leave() {
  await release()
  await attempt('chat', destroy)
  if (keepsPage()) return false
  const { ok } = await relaunch('/qv-base/pages/login/smsLogin')
  if (!ok) reportError('sign out', new Error('the login page did not open'))
  return true
}

async function run(isExpired: boolean, reason?: string) {
  const token = getToken()
  const user = getUserInfoSync()
  if (isExpired) {
    if (isPageFor('worksWithoutSession', shownPage().route)) return events.emit('sessionRefused')
    if (isOutsideView()) return
  } else if (token) {
    const sending = feature('memos')?.sendUnsent()
    if (sending) await attempt('memos', () => masked('', () => Promise.race([sending, sleep(limit)])))
    // Sent with the token that the phone forgets next: the user is out, whether or not the server answers.
    void attempt('server', () => logout({ isShowToast: 'none', timeout: 5000, isReject: false }))
  }
  await attempt('storage', () => clearSession(token))
  if (!isExpired) await attempt('drafts', () => clearDrafts(user))
  // What people enter in a page that is about to close would be lost.
  if (!(await (keepsPage() ? leave() : masked('', leave, { everywhere: true })))) return
  // A page that has just closed may have kept its text again.
  if (!isExpired) await attempt('drafts', () => clearDrafts(user))
  if (token && reason) showToast(reason)
}

/** A call while one runs joins it. `reason`: the server's word on why the session has ended. */
export function signOut({
  expired = false,
  reason,
}: { expired?: boolean; reason?: string } = {}): Promise<void> {
  running ??= run(expired, reason).finally(() => {
    running = undefined
  })
  return running
}

/** For the button "退出登录". */
export async function askToSignOut(): Promise<void> {
  if (!(await ask({ title: '退出登录', content: '确定退出当前账号吗？' }))) return
  // Without a network, waiting for running saves would take minutes.
  const mayClose = await feature('forms')?.mayCloseAll({ savesGoOn: true, endsRecording: true })
  if (mayClose !== false) await signOut()
}
