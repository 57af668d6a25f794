/** What the outside opened the app with: a badge's tag, a partner's link, a JSON text. */
import { BaseUrlOem } from '@/config/baseUrl'
import { clearLaunchText, isAppShown, launchText, onNewIntent } from '@/platform/app'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { logNote, reportError } from '@/platform/log'
import { buildQuery, parseQuery } from '@/utils/query'
import { relaunch } from '@/platform/pages'
import { isPageFor, topRoute } from './appOnePages'
import { getUserInfoMin } from './loginFlow'
import { openNavigationTarget, type NavigationTarget } from './navigationTarget'
import { isResuming } from './resume'
import { closingAll } from './session'
import { findThirdRecord, thirdLinkRoutes } from './thirdLinks'
import { setOffLinePushData } from './utils/globalData'
import { isSignedIn, setNfcFirstPage } from './utils/store'
import { sleep } from './utils/tools'

export { thirdLinkLookups, thirdLinkRoutes } from './thirdLinks'

declare module '@/platform/events' {
  interface Events {
    /** A link that belongs to the page on show. */
    universalLinkChanged: { data: { params: Record<string, string> }; timestamp: number }
  }
}

export const launcherShortcutArguments = [
  '{"startFromLauncher":"shortcut"}',
  '{ "is_fast_launch": "false", "startFromLauncher": "shortcut" },',
  '{"is_fast_launch":"true","startFromLauncher":"shortcut"}',
]

/** False during the first show after the launch; the launch module owns the answer. */
let isHot = () => false
export const provideHotTest = (test: () => boolean) => {
  isHot = test
}

const nfcPrefix = `${BaseUrlOem.sourcePlatform.toLowerCase()}://qv-base/pages/nfc`
const isNfcLink = (text: string) => text.includes(nfcPrefix)

/** A jump that the flow after the login opens. */
const keepForLater = (jump: NavigationTarget) =>
  setOffLinePushData({ code: '0', data: { notification: JSON.stringify(jump) }, isLink: true })

/** Opens the jump at once when the app was running and somebody is signed in, else keeps it. */
function openOrKeep({ path, ...jump }: NavigationTarget) {
  const mayOpen = isHot() && isSignedIn() && !isResuming() && !isPageFor('isOnTheWay', topRoute())
  if (!mayOpen) return keepForLater({ ...jump, path })
  void openNavigationTarget({ ...jump, url: path ?? '' }, false, { isLink: true })
  if (isPageFor('replacesSession', path ?? '')) return
  // If the session has run out in the meantime, the page gives way to the login.
  void getUserInfoMin().then(() => isSignedIn() || keepForLater({ ...jump, path }))
}

/** JSON arguments. Another app may open a page, but not make this one send requests. */
export function getLaunchOptions(text: string) {
  try {
    const jump: NavigationTarget = JSON.parse(text)
    if ((jump.action || 'open') !== 'open') return logNote('launch action refused', jump.action)
    // A running app without a user ignores the jump; only one that comes with the start waits for the login.
    if (!isHot() || isSignedIn()) openOrKeep(jump)
  } catch (error) {
    reportError('launch options', error)
  }
}

async function openCustomerLink(text: string) {
  const { estateId, tenantId, phone, type, oppId, isBack } = parseQuery(text)
  if (type !== 'cusDetail' || !estateId || !tenantId || !phone || !oppId) return
  const jump = await findThirdRecord<NavigationTarget>({
    estateId,
    tenantId,
    checkLocalPhone: phone,
    path: thirdLinkRoutes.hlvCustomerDetail,
    action: 'open',
    p: isBack ? {} : { type: 'third' },
    thirdRecord: { host: 'hlvCustomerDetail', oppId },
  })
  if (jump) openOrKeep(jump)
}

async function openThirdLink(text: string) {
  const host = /:\/\/([^?]*)/.exec(text)?.[1].replace(/\/$/, '') ?? ''
  if (!Object.hasOwn(thirdLinkRoutes, host)) return
  const { oppId } = parseQuery(text)
  const jump = await findThirdRecord<NavigationTarget>({
    path: thirdLinkRoutes[host],
    action: 'open',
    p: { id: '' },
    ...(oppId && { thirdRecord: { host, oppId } }),
  })
  if (jump) openOrKeep(jump)
}

/** The URL schemes of partner systems. */
export async function appSchema(text: string) {
  if (text.includes('cusDetail')) await openCustomerLink(text)
  else if (text.includes('third')) await openThirdLink(text)
}

/** Path and query of a link that holds the platform's tag. */
export function parseURL(text: string): { pathname: string; params: Record<string, string> } {
  let address = ''
  if (text.includes('://')) {
    const pieces = text.split('/')
    const tag = pieces.findIndex(piece => piece.includes(BaseUrlOem.sourcePlatform.toLowerCase()))
    address =
      tag < 0
        ? text
        : pieces
            .slice(tag + 1)
            .join('/')
            .replace(/^\/*/, '/')
  }
  if (!address) return { pathname: '/', params: {} }
  return { pathname: address.split('?')[0] || '/qv-base/pages/nfc/nfcTransfer', params: parseQuery(address) }
}

export async function navigateToTargetPage(pathname: string, params: Record<string, string>) {
  const route = topRoute()
  if (route && pathname.includes(route)) {
    events.emit('universalLinkChanged', { data: { params }, timestamp: Date.now() })
    return
  }
  const query = buildQuery(params)
  const url = pathname + (query && `?${query}`)
  if (isPageFor('holdsNfcJump', route)) return setNfcFirstPage({ url })
  await closingAll(
    async () => {
      setNfcFirstPage({ url })
      // The session may have ended while the user was asked.
      if (isPageFor('holdsNfcJump', topRoute())) return false
      const { ok } = await relaunch(url)
      showToast(
        ok
          ? { title: '页面跳转成功', icon: 'success', duration: 1500 }
          : { title: '跳转失败', icon: 'error' },
      )
      return ok
    },
    { savesGoOn: true },
  )
}

export function processPath(pathname: string, params: Record<string, string>) {
  if (!pathname || !params.sn) return
  setTimeout(() => void navigateToTargetPage(pathname, { ...params, source: 'nfc' }), 500)
}

export function parseUniversalLinkArgs(text: string) {
  try {
    const { pathname, params } = parseURL(text)
    processPath(pathname, params)
  } catch (error) {
    reportError('link parameters', error)
  }
}

let isListening = false

/** While the app is hidden, the next show opens what has come. */
function setupUniversalLinkListener() {
  if (isListening) return
  isListening = true
  onNewIntent(() => isAppShown() && void getCustomerArguments())
}

async function openText(text: string) {
  let jump: NavigationTarget | undefined
  try {
    jump = JSON.parse(text)
  } catch {
    logNote('launch text', text)
  }
  if (typeof jump === 'object' && jump) {
    const { sourceCustomerType, ...rest } = jump
    getLaunchOptions(JSON.stringify(rest))
    if (sourceCustomerType) return
  }
  await appSchema(text)
}

/** On every show: opens what the app was called with. */
export async function getCustomerArguments() {
  try {
    await sleep(0)
    const text = launchText()
    setupUniversalLinkListener()
    if (!text || launcherShortcutArguments.includes(text)) return
    clearLaunchText()
    if (isNfcLink(text)) parseUniversalLinkArgs(text)
    else await openText(text)
  } catch (error) {
    reportError('launch arguments', error)
  }
}
