/** Pages that are opened without a session, or before one is complete, and what is held back on each. */
import { pageStack } from '@/platform/pages'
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
  { route: 'pages/third/index', keepsAtSignOut: true },
  { route: 'qvapp-customer/share-detail/index', worksWithoutSession: true },
  { route: 'pages/index/index', holdsNfcJump: true, isOnTheWay: true },
  { route: 'pages/activity/appIndex', holdsNfcJump: true, isOnTheWay: true },
]

export type PageUse = Exclude<keyof PageRule, 'route'>

export const isPageFor = (use: PageUse, route = '') =>
  appOnePages.some(page => page[use] && page.route === route.replace(/^\//, ''))

export const topRoute = () => pageStack().at(-1)?.route ?? ''

/** True while no page is open, and on login and upgrade pages. */
export function checkAppOnePage(): boolean {
  try {
    const route = topRoute()
    return !route || isPageFor('isQuiet', route) || upgradeRoutes.includes(route)
  } catch (error) {
    console.error('page stack', error)
    return false
  }
}
