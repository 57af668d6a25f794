/** The app object: what runs at launch, at every show and hide, round every page move, and after an uncaught error. */
import { AppConfig } from '@/config/baseUrl'
import { analytics } from '@/platform/analytics'
import { onAppHide, onAppLaunch, onAppShow } from '@/platform/app'
import { events } from '@/platform/events'
import { reportError, silenceConsole } from '@/platform/log'
import {
  everyPage,
  guardMoves,
  onPageShow,
  pageStack,
  queryTexts,
  splitUrl,
  startPages,
  type Move,
} from '@/platform/pages'
import { replaceClearing, storage } from '@/platform/storage'
import { lockPortrait, onNetworkChange, systemInfo } from '@/platform/system'
import { leavesSession } from '@/utils/voiceSalesNavigation'
import { checkAppOnePage, isPageFor, refusesSessionRoute, topRoute } from './appOnePages'
import { getUserInfoMin } from './loginFlow'
import { feature } from './features'
import { getCustomerArguments, provideHotTest } from './launchArguments'
import { replayOfflinePush } from './navigationTarget'
import { isResuming, resumeMissedSession, resumeSession, storedFirstTab } from './resume'
import { countUnread } from './unread'
import {
  appGlobalData,
  getOffLinePushData,
  setActiveTabId,
  setLocationBackPage,
  setOffLinePushData,
  tabBarEvents,
} from './utils/globalData'
import { getTabMenus, setTabMenus, type MenuItem } from './utils/gutils'
import { tabbar } from './utils/hlv'
import './utils/industry'
import { permissionListener } from './utils/permissionListener'
import * as store from './utils/store'
import { imLogin, imPostLogin, setOfflinePushListener, totalUnreadCount } from './utils/tim'
import { sleep } from './utils/tools'
import { checkAppUpdate } from './utils/updateAppUtils'
import { watermark } from './utils/watermark'

export { appOnePages, checkAppOnePage } from './appOnePages'

declare module '@/platform/events' {
  interface Events {
    /** The phone may have a network again: what failed to load is loaded now. */
    networkBack: void
  }
}

let isHotRelaunch = false

/** One failing step must not keep the others from running. */
function step(name: string, work: () => unknown) {
  try {
    work()
  } catch (error) {
    reportError('launch step', error, name)
  }
}

function startAnalytics() {
  const { host, ios, android } = AppConfig.quickTracking
  const isIos = systemInfo().platform === 'ios'
  const settings = [isIos ? ios : android, 'default', 1, ''] as const
  analytics.setCustomDomain(host)
  if (!isIos) analytics.preInit(...settings)
  analytics.init(...settings)
  analytics.setLogEnabled(true)
}

/** A reload brings the pages back without the flow after a login, so what only that flow sets is restored here. */
function restoreSession() {
  if (!store.isUserLoginAndEstateReady()) return
  const tabIds = new Set([...store.getSelfMenuIds(), 'more'])
  setTabMenus(store.getAllMenu<MenuItem>().filter(({ id }) => tabIds.has(id)))
  watermark.refresh()
  signInToChat()
}

function signInToChat() {
  void imLogin()
    .then(imPostLogin)
    .catch(error => reportError('chat', error))
}

function listenForPushes() {
  setOfflinePushListener(push => {
    setOffLinePushData(push)
    void handlePendingOfflinePush()
  })
}

function appLaunch() {
  step('analytics', startAnalytics)
  step('storage', () => replaceClearing({ clear: store.clearStorage, clearAsync: store.clearStorageAsync }))
  step('console', () => AppConfig.env === 'prod' && silenceConsole())
  step('pages', watchPage)
  step('push', listenForPushes)
  step('unread messages', () => events.on('CONVERSATION_LIST_UPDATED', () => void countUnread()))
  step('screen', lockPortrait)
  step('session', restoreSession)
  step('badge sync', () => feature('recordingSync')?.initRecordingSyncCoordinator())
  step('network', () => {
    events.on('networkBack', () => void catchUp())
    onNetworkChange(({ connected }) => connected && events.emit('networkBack'))
  })
}

/** Makes up for what a start or a show without a network has missed. */
async function catchUp() {
  if (!store.isUserLoginAndEstateReady() || (await resumeMissedSession())) return
  signInToChat()
  if (isRefreshDue) await verifyAuth()
}

/** The last refresh got no answer. */
let isRefreshDue = false

/** Refreshes the session, unless somebody is just building one. */
export async function verifyAuth() {
  try {
    if (checkAppOnePage()) return
    await checkAppUpdate()
    if (isPageFor('isOnTheWay', topRoute()) || isResuming()) return
    if (!(await resumeMissedSession())) isRefreshDue = !(await getUserInfoMin())
  } catch (error) {
    reportError('refresh', error)
  }
}

/** Opens the pending push while the app is in front and ready. Without a session, the next login opens it. */
export async function handlePendingOfflinePush() {
  const mayOpen =
    isHotRelaunch && store.getToken() && !checkAppOnePage() && !isPageFor('isOnTheWay', topRoute())
  if (mayOpen && !isResuming() && appGlobalData.appShow) await replayOfflinePush()
}

/** On a slow network a tapped push and the badge wait no longer than this for the refresh. */
const refreshLimit = 3000

/** If the refresh ends the session, the push waits for the next login. */
async function refreshAndOpenPush() {
  await Promise.race([verifyAuth(), sleep(refreshLimit)])
  void handlePendingOfflinePush()
}

export async function appShow() {
  permissionListener.listenerFunc()
  appGlobalData.appShow = true
  await getCustomerArguments()
  await refreshAndOpenPush()
  // A sync may run for an hour: nothing waits for it.
  if (store.isUserLoginAndEstateReady()) void feature('recordingSync')?.requestRecordingSync('app-show')
  isHotRelaunch = true
}

export async function appHide() {
  const sync = feature('recordingSync')
  step('badge sync', () => sync?.markRecordingSyncHidden())
  step('badge tasks', () => sync?.persistTasks())
  permissionListener.stopFunc()
  appGlobalData.appShow = false
  if (!permissionListener.isPermissionFlowActive()) events.emit('QV_APP_CUSTOMER_PANKE_APP_HIDE')
  try {
    tabbar.setAppBadgeNumber(await totalUnreadCount())
  } catch (error) {
    reportError('unread count', error)
  }
}

/** False refuses the move; the session's own sheet says why. */
export function allowVoiceSalesNavigation({ name, url }: Move): boolean {
  const session = feature('voiceSales')
  if (!session?.isNavigationRestricted() || !leavesSession(topRoute(), name, url)) return true
  session.requestFinishConfirmation()
  return false
}

function rememberPage(url: string) {
  setLocationBackPage({
    path: url.split('?')[0],
    query: queryTexts(splitUrl(url).query),
    fullPath: url,
  })
}

/** Before a move: asks the guards and remembers the page that is being entered. */
export function watchInvoke(move: Move): boolean {
  if (!allowVoiceSalesNavigation(move)) return false
  if (move.url && !move.isLink && refusesSessionRoute(move.url)) return false
  if (move.url) rememberPage(move.url)
  return true
}

function markActiveTab() {
  const route = topRoute()
  if (!route) return
  storage.setSoon(store.storageKeys.curPage, () => route)
  const tab = getTabMenus().find(({ pagePath }) => pagePath === `/${route}`)
  if (!tab) return
  setActiveTabId(tab.id)
  events.emit(tabBarEvents.upTabBar, {})
}

export function watchPageSuccess(move?: Move) {
  // A back move doesn't name its page.
  if (move?.name === 'navigateBack') rememberPage(pageStack().at(-1)!.url)
  markActiveTab()
  if (checkAppOnePage()) return
  void checkAppUpdate()
  // The page of an update, which has just been left, may have held back the push that started the app.
  if (move?.name === 'navigateBack') void handlePendingOfflinePush()
  // A phone that never lost its connection reports no change when the internet is back behind it.
  void resumeMissedSession()
}

export function watchPage() {
  guardMoves('app', { before: watchInvoke, after: watchPageSuccess })
  // The first page comes without a move.
  let isFirst = true
  everyPage(() => {
    if (isFirst) onPageShow(markActiveTab)
    isFirst = false
  })
}

provideHotTest(() => isHotRelaunch)

/** A signed-in user has no use for the login form, except to add an account. */
function isNeedlessLogin(url: string) {
  const { route, query } = splitUrl(url)
  return /\/login\/(sms|acc)Login$/.test(route) && query.changeCount !== '1' && Boolean(store.getToken())
}

/** Opens the page of the address, else the stored first tab, else `fallback`. */
export async function openFirstPage(fallback: string) {
  const tab = await storedFirstTab()
  const opened = await startPages(tab ? [tab, fallback] : [fallback], isNeedlessLogin)
  if (!opened) {
    // The pages of the address are back, and no flow follows that would open a tapped push.
    isHotRelaunch = true
    if (getOffLinePushData().code) void refreshAndOpenPush()
  }
  if (!tab || opened !== tab) return
  // The tab came without a move, so the guard hasn't seen it.
  watchInvoke({ name: 'reLaunch', url: tab })
  watchPageSuccess()
  void resumeSession(tab)
}

/** Called once by main.ts, before the first page opens. */
export function installApp() {
  onAppLaunch(appLaunch)
  onAppShow(() => void appShow())
  onAppHide(() => void appHide())
}
