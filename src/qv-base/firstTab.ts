/** The tab on which every login ends. */
import { whenQuiet } from '@/platform/app'
import { reportError } from '@/platform/log'
import { fetchPage, pageRoutes, pageUrl, relaunch } from '@/platform/pages'
import { toTimestampMs } from '@/utils/date'
import { getCampaignDetail, isSplashSeen } from './http/interfaces/campaign'
import { replayOfflinePush } from './navigationTarget'
import { countUnread } from './unread'
import { menuCatalogue, type MenuItem } from './utils/menuCatalogue'
import { tabbar } from './utils/hlv'
import * as store from './utils/store'

export const fallbackPage = '/pages/workbench/index'

/** While somebody is still typing: most of what the first tab needs comes with any of the tabs. */
export const fetchFirstTab = () => whenQuiet().then(() => fetchPage(fallbackPage))

/** The first menu that opens a page of this app, else the workbench. */
export function firstTab(tabs: MenuItem[]): MenuItem | undefined {
  const pages = new Set(pageRoutes())
  return [...tabs, ...store.getAllMenu<MenuItem>(), menuCatalogue.workbench].find(
    ({ id, pagePath }) => id !== 'vrz' && id !== 'more' && pages.has(pagePath.slice(1)),
  )
}

async function isCampaignRunning() {
  try {
    const { data } = await getCampaignDetail()
    const now = Date.now()
    return data?.status === 1 && toTimestampMs(data.startTime) < now && now < toTimestampMs(data.endTime)
  } catch {
    return false
  }
}

const splashPage = '/pages/activity/appIndex'
export const isSplashDue = async () => !isSplashSeen() && (await isCampaignRunning())

interface Opening {
  /** Asked last, since all pages close. */
  mayClose?(): Promise<boolean>
  /** What `isSplashDue` says, if it was asked ahead. */
  splash?: Promise<boolean>
}

/** Opens the campaign's splash if it is due, and returns whether it was. */
export async function showSplash(
  pagePath: string,
  pendingFields: number | string,
  { mayClose = async () => true, splash = isSplashDue() }: Opening = {},
): Promise<boolean> {
  const isShown = (await splash) && (await mayClose())
  if (isShown) await relaunch(pageUrl(splashPage, { pagePath, hasOffPD: pendingFields }))
  return isShown
}

/** `pendingFields`, for the splash page: the number of fields of the pending push, 0 when none. */
export async function openFirstTab(pagePath: string, pendingFields: number | string, how: Opening = {}) {
  try {
    const linked = JSON.parse(store.getNfcFirstPage()).url
    if (await showSplash(pagePath, pendingFields, how)) return
    if (how.mayClose && !(await how.mayClose())) return
    let moved = await relaunch(linked || pagePath)
    if (!moved.ok && linked) {
      // A link to a page that does not exist must not stand in the way of every login.
      store.setNfcFirstPage({})
      moved = await relaunch(pagePath)
    }
    if (!moved.ok) return reportError('first tab', moved.error, pagePath)
    tabbar.hideTabBarAllRedDot()
    void countUnread()
    // A badge may have been touched, a push tapped, while the page was still loading.
    const touched = JSON.parse(store.getNfcFirstPage()).url
    if (touched && touched !== linked) await relaunch(touched)
    // Its requests may take long, and the tab can be used meanwhile.
    void replayOfflinePush()
  } catch (error) {
    reportError('first tab', error)
  }
}
