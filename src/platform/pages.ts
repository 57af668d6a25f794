/** The page host: pages as a stack in a phone-wide column, moves between them, and the hooks of a page's life. */
import { stack, type PageEntry } from './pages/stack'

export type { Channel } from './pages/channel'
export {
  everyPage,
  onPageHide,
  onPageLoad,
  onPageReady,
  onPageScroll,
  onPageShow,
  onPageUnload,
  onPullDownRefresh,
  onReachBottom,
  onSystemBack,
  usePage,
  type ThisPage,
} from './pages/hooks'
export { preparePages, type OpenOptions } from './pages/changes'
export { guardMoves, type Move } from './pages/guards'
export {
  goBack,
  hideTabBar,
  historyFollows,
  openPage,
  relaunch,
  replacePage,
  showTabBar,
  switchTab,
  useTabBar,
  type Moved,
} from './pages/moves'
export { startWithLaunchText } from './pages/address'
export { addressUrl } from './pages/history'
export { PageHost } from './pages/PageHost'
export { pageUrl, queryJson, queryText, queryTexts, splitUrl, type Query } from './pages/query'
export { addPages, fetchPage, loadRoutes, pageRoutes } from './pages/routes'
export { pageTitle, setPageTitle, type PageEntry } from './pages/stack'
export { fetchFirstPage, startPages } from './pages/start'

/** Bottom to top; may be empty. */
export const pageStack = (): readonly PageEntry[] => stack.map(page => page.entry)
