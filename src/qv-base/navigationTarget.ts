/** Opens the jumps that arrive from pushes, chat cards, QR codes, links and the second module. */
import { BaseUrlOem, isOwnAddress } from '@/config/baseUrl'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { send } from '@/platform/http'
import { logNote, reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage, pageStack, pageUrl, relaunch, replacePage } from '@/platform/pages'
import { askPermissions } from '@/platform/permissions'
import { scanCode } from '@/platform/scan'
import { storage } from '@/platform/storage'
import { refusesSessionRoute } from './appOnePages'
import { feature } from './features'
import { failureText } from './http/failure'
import { POST } from './http/http'
import { topRoute } from './appOnePages'
import { isHere } from './places'
import { closingAll, enterProject, resetPage } from './session'
import { findThirdRecord, type ThirdRecord } from './thirdLinks'
import {
  appEvents,
  getHasLaunchSwitchEstate,
  getLocationBackPage,
  getMenu,
  getOffLinePushData,
  setActiveTabId,
  setLocationBackPage,
  setOffLinePushData,
  tabBarEvents,
  type VisitedPage,
} from './utils/globalData'
import { menuCatalogue, type MenuItem } from './utils/menuCatalogue'
import { hasMenu } from './utils/hlv'
import { getAccountSync, getAllMenu, getToken } from './utils/store'
import { getCurrentPlatform, homeTab, openTab, sleep } from './utils/tools'
import { openWebPage } from './webPages'

export type { OfflinePushData } from './utils/globalData'

export interface NavigationTarget {
  /** "open" when absent. */
  action?: 'open' | 'request' | (string & {}) | null
  tenantId?: string
  estateId?: string
  /** The page to open, or the path to POST to; a stored jump names it `path`. */
  url?: string
  path?: string
  /** The page's query, or the request's body. */
  p?: Record<string, any> | null
  /** The jump opens only for this login account. */
  checkLocalPhone?: string
  /** A partner's record whose own id still has to be looked up. */
  thirdRecord?: ThirdRecord
  [field: string]: any
}

/** The JSON text of a jump's QR code. */
export interface QrJumpPayload {
  url?: string
  estateId?: string
  tenantId?: string
  params?: Record<string, any>
  skillType?: string
  callbackUrl?: string
  sessionId?: string
}

const maxHops = 5
const modulePage = menuCatalogue.APP_VRZ.pagePath

let opening: Promise<unknown> = Promise.resolve()
/** Resolves when the last "open" jump has its page, or has failed. */
export const jumpIsOpen = () => opening

/** The opening of an "open" jump is started, not awaited. `isLink`: another app handed it over. */
export async function openNavigationTarget(
  target: NavigationTarget,
  hasImChat = true,
  { hop = 0, isLink = false } = {},
): Promise<void> {
  try {
    logNote('navigation target', target)
    if ((target.action || 'open') === 'open') opening = openTarget(target, hasImChat, isLink)
    else if (target.action === 'request') await requestTarget(target, hasImChat, hop)
  } catch (error) {
    reportError('navigation target', error)
  }
}

let jumps = 0
const doubleTap = 2000
let lastOpened = { address: '', at: 0 }

/**
 * What an "open" jump does, for those who wait for it. Returns whether the page is there. Of two that come quickly, the
 * last one wins.
 */
export async function openTarget(
  { tenantId, estateId, checkLocalPhone, url, p }: NavigationTarget,
  hasImChat: boolean,
  isLink = false,
): Promise<boolean> {
  try {
    if (url && !isLink && refusesSessionRoute(url)) return false
    // Somebody else's jump must not move this user to another project.
    if (checkLocalPhone && String(checkLocalPhone) !== String(getAccountSync())) return false
    const jump = ++jumps
    const isWanted = () => jump === jumps
    if (tenantId && estateId) {
      const options = {
        opensPage: Boolean(url),
        isWanted,
        ...(p?.appSourceType === 'vrz' && ({ isShowToast: 'none' } as const)),
      }
      const wasHere = isHere({ tenantId, estateId })
      // A new password may be demanded first.
      if (!(await enterProject({ tenantId, estateId }, options)) || topRoute() === resetPage) return false
      if (!isWanted()) return false
      if (!wasHere) events.emit(appEvents.quietSwitchEstate, { type: 1 })
    }
    if (!url) return false
    // A tab closes all pages above it.
    if (hasMenu(url) && url !== modulePage)
      return await closingAll(() => openTab(url).then(() => true), { savesGoOn: true })
    const query = {
      ...(tenantId && { tenantId }),
      ...(estateId && { estateId }),
      ...p,
    }
    const address = pageUrl(url, query)
    const shown = pageStack().at(-1)?.url ?? ''
    const isShown = shown.replace(/[?&]hasImChat=im$/, '') === address
    const now = Date.now()
    const isDoubleTap = address === lastOpened.address && now - lastOpened.at < doubleTap
    // An open chat receives its messages by itself.
    if (isShown && (isDoubleTap || topRoute() === 'pages/messageChat/index')) return true
    lastOpened = { address, at: now }
    const page = hasImChat ? pageUrl(address, { hasImChat: 'im' }) : address
    // A later notice has news for the page that is open already.
    const isRenewal = isShown && !(await feature('forms')?.hasInput())
    const moved = await (isRenewal ? replacePage : openPage)(page, { isLink })
    if (!moved.ok) reportError('message target', moved.error)
    return moved.ok
  } catch (error) {
    reportError('message target', error)
    return false
  }
}

/** An answer may name the next target; a chain of them has an end. */
async function requestTarget(target: NavigationTarget, hasImChat: boolean, hop: number) {
  if (hop >= maxHops || !target.url?.startsWith('/')) return logNote('request refused', target.url)
  // With this mark the HTTP layer would take the answer for a new session.
  const { _LOGIN_TAG, ...params } = target.p ?? {}
  const { code, data, msg } = await POST({ url: target.url, params, redirect: 'error' })
  if (String(code) === '0' && msg) showToast({ title: msg, icon: 'none' })
  if (code === '0' && data?.target)
    await openNavigationTarget({ ...target, ...data.target, action: data.action || 'open' }, hasImChat, {
      hop: hop + 1,
    })
}

/** Takes the pending jump and opens it. `isWaiting`: a project's own tab opens it after the first project switch. */
export async function replayOfflinePush(isWaiting = false): Promise<false | void> {
  try {
    const push = getOffLinePushData()
    setOffLinePushData({})
    if (push.code !== '0') return false
    const jump = await findThirdRecord<NavigationTarget>(JSON.parse(push.data?.notification || '{}'))
    if (!jump) return false
    if (jump.thirdRecord) {
      setOffLinePushData(push)
      return false
    }
    const { estateId, tenantId, p, path, action, checkLocalPhone } = jump
    if (!path) return false
    const target = { estateId, tenantId, p, url: path, action, checkLocalPhone }
    const firstTab = getMenu()[0]
    if (isWaiting && firstTab?.pagePath && firstTab.pageType === 'application') {
      const open = () => void openNavigationTarget(target, true, { isLink: push.isLink })
      if (getHasLaunchSwitchEstate()) open()
      else events.once(appEvents.applicationSwitchEstate, open)
      return false
    }
    await openNavigationTarget(target, true, { isLink: push.isLink })
  } catch (error) {
    reportError('pending jump', error)
  }
}

/** For the second module: opens a tab page directly, anything else above the message tab, or else the first one. */
export async function actionToPage(target: NavigationTarget): Promise<false | void> {
  try {
    const path = typeof target.url === 'string' ? target.url.split('?')[0] : ''
    const home = homeTab()
    if (hasMenu(path) || path === home?.pagePath) {
      await openTab(path === modulePage ? (home?.pagePath ?? '') : path)
      return false
    }
    // Never the module's own tab: its entry page would replace the target.
    const menu = getAllMenu<MenuItem>().find(({ id }) => id === 'message') ?? home
    if (!menu) return
    setActiveTabId(menu.id)
    events.emit(tabBarEvents.upTabBar, {})
    const notification = JSON.stringify({ ...target, path: target.url })
    setOffLinePushData({ code: '0', data: { notification } })
    const moved = await relaunch(menu.pagePath)
    if (!moved.ok) return reportError('message tab', moved.error)
    await replayOfflinePush()
  } catch (error) {
    reportError('jump of the second module', error)
  }
}

/** Relaunches at the page last entered in the app ("hlv") or in the second module ("vrz"). */
export async function backLocationPage(
  group: 'hlv' | 'vrz',
  build: (page: Partial<VisitedPage>) => string | undefined,
): Promise<false | void> {
  if (!group || typeof build !== 'function') {
    showToast({ title: '参数错误', icon: 'none' })
    return false
  }
  const remembered = getLocationBackPage()[group] ?? {}
  setLocationBackPage({})
  const route = build(remembered)
  if (!route) return false
  const moved = await relaunch(route)
  if (!moved.ok) showToast({ title: failureText(moved.error, '页面跳转失败'), icon: 'none' })
}

const skillDomains = String(import.meta.env.VITE_SKILL_DOMAINS ?? '')
  .split(',')
  .map(domain => domain.trim().toLowerCase())
  .filter(Boolean)

/** May the session token go there? Only by https, to a host of the configured domains. */
export function isSafeCallbackUrl(address: unknown, domains = skillDomains): boolean {
  if (typeof address !== 'string' || !/^https:\/\//i.test(address) || address.includes('\\')) return false
  try {
    const { hostname, username, password } = new URL(address)
    return (
      !username && !password && domains.some(domain => hostname === domain || hostname.endsWith(`.${domain}`))
    )
  } catch {
    return false
  }
}

async function authoriseSkill({ callbackUrl = '', sessionId }: QrJumpPayload) {
  if (!isSafeCallbackUrl(callbackUrl)) {
    logNote('callback refused', callbackUrl)
    return showToast({ title: '授权地址不安全', icon: 'none' })
  }
  const token = getToken()
  if (!token) return showToast({ title: '未登录，无法授权', icon: 'none' })
  // Anybody can print such a code, for an assistant of their own.
  const question = {
    title: '授权AI助手？',
    content: `${new URL(callbackUrl).host} 的助手将能以您的身份操作。请只扫描您自己打开的授权码。`,
    confirmText: '授权',
  }
  if (!(await ask(question))) return
  const isAuthorised = await masked('授权中...', () =>
    send({
      url: callbackUrl,
      method: 'POST',
      header: { 'Content-Type': 'application/json' },
      data: { token, session: sessionId },
      timeout: 15_000,
      redirect: 'error',
    }).then(
      ({ status }) => status === 200,
      () => false,
    ),
  )
  if (!isAuthorised) logNote('skill not authorised')
  showToast({ title: isAuthorised ? '授权成功' : '授权失败，请重试', icon: 'none' })
}

const storageFlag = 'WriteExternalStorage'

async function askStorageOnce() {
  if (getCurrentPlatform() !== 'android' || storage.get(storageFlag)) return
  const answer = await askPermissions(['android.permission.WRITE_EXTERNAL_STORAGE']).catch(error => error)
  logNote('storage permission', answer)
  storage.set(storageFlag, true)
  await sleep(2000)
}

/** A code that is no jump: own addresses open, everything else is none of ours. */
async function openPlainText(text: string) {
  if (!isOwnAddress(text)) return showToast({ title: '无法识别的二维码', icon: 'none' })
  const isPage = BaseUrlOem.share && text.startsWith(BaseUrlOem.share)
  await (isPage ? openPage(`/${text.slice(BaseUrlOem.share.length)}`) : openWebPage(text))
}

function parseJump(text: string): QrJumpPayload | undefined {
  try {
    const jump = JSON.parse(text)
    return typeof jump === 'object' && jump ? jump : undefined
  } catch {
    return undefined
  }
}

/** Scans a QR code and opens its jump, or answers the authorisation request of the assistant skill. */
export async function scanAndOpen(): Promise<false | void> {
  await askStorageOnce()
  const text = await scanCode().catch(() => undefined)
  if (text === undefined) return
  if (!text) {
    showToast({ title: '二维码没有数据', icon: 'none' })
    return false
  }
  const jump = parseJump(text)
  if (!jump) {
    await openPlainText(text)
    return false
  }
  if (jump.skillType === 'vorane-assistant' && jump.callbackUrl && jump.sessionId) return authoriseSkill(jump)
  const { estateId = '', tenantId = '', url, params } = jump
  await openNavigationTarget({ estateId, tenantId, url, action: 'open', p: { _qrcode: 1, ...params } }, false)
}
