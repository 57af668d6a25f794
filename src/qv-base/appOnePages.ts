/** Pages that are opened without a session, or before one is complete, and what is held back on each. */
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { pageStack, splitUrl } from '@/platform/pages'
import { upgradeRoutes } from '@/platform/updates'

interface PageRule {
  route: string
  /** No refresh, update check or replay of a push while it is on top. */
  isQuiet?: boolean
  /** Stays where it is when the session ends. */
  keepsAtSignOut?: boolean
  /** A 401 neither clears the session nor leaves the page. */
  worksWithoutSession?: boolean
  /** Never remembered as the page to go back to. */
  isNoBackPage?: boolean
  /** A badge's link waits here until the session is there. */
  holdsNfcJump?: boolean
  /** On the way to the first tab, which closes all other pages: what the outside asks for opens after it. */
  isOnTheWay?: boolean
  /** Signs in with the token of its query, so only a link from outside the app opens it. */
  replacesSession?: boolean
}

export const appOnePages: readonly PageRule[] = [
  {
    route: 'qv-base/pages/login/smsLogin',
    isQuiet: true,
    keepsAtSignOut: true,
    isNoBackPage: true,
    holdsNfcJump: true,
  },
  {
    route: 'qv-base/pages/login/accLogin',
    isQuiet: true,
    keepsAtSignOut: true,
    isNoBackPage: true,
    holdsNfcJump: true,
  },
  { route: 'qv-base/pages/login/revampAcc', isQuiet: true },
  { route: 'qv-base/pages/login/forceResetPwd', isQuiet: true, keepsAtSignOut: true },
  { route: 'pages/wework-auth/index', isQuiet: true },
  { route: 'pages/third/index', keepsAtSignOut: true, replacesSession: true },
  { route: 'qvapp-customer/share-detail/index', worksWithoutSession: true },
  { route: 'qvapp-aicard/summary-share/index', worksWithoutSession: true },
  { route: 'pages/index/index', holdsNfcJump: true, isOnTheWay: true },
  { route: 'pages/activity/appIndex', holdsNfcJump: true, isOnTheWay: true },
]

export type PageUse = Exclude<keyof PageRule, 'route'>

export const isPageFor = (use: PageUse, route = '') =>
  appOnePages.some(page => page[use] && page.route === route.replace(/^\//, ''))

/** Whether a route named by a QR code, card, push, entrance or page query has to stay closed. The user is told so. */
export function refusesSessionRoute(url: string): boolean {
  if (!isPageFor('replacesSession', splitUrl(url).route)) return false
  showToast('请从原来的链接打开此页面')
  return true
}

export const topRoute = () => pageStack().at(-1)?.route ?? ''

/** True while no page is open, and on login and upgrade pages. */
export function checkAppOnePage(): boolean {
  try {
    const route = topRoute()
    return !route || isPageFor('isQuiet', route) || upgradeRoutes.includes(route)
  } catch (error) {
    reportError('page stack', error)
    return false
  }
}
