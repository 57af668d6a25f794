/** The module's service object, and its installation into the page host. */
import { events } from '@/platform/events'
import { useTabBar } from '@/platform/pages'
import { pxToRpx, rpxToPx } from '@/platform/screen'
import { appData } from '@/qv-base/utils/hlv'
import { getDataType } from '@/utils/dataType'
import { fromDate } from '@/utils/date'
import { subAppHttp } from './http'
import { customTabbar } from './utils/customTabbarManager'
import { getPowerInfo, getSessionUser } from './utils/gutils'
import { getAccount, getAuthConfig } from './utils/storage'
import * as uiHelper from './utils/uiHelper'

/**
 * The `store` entries are the reading functions themselves, so creating this object reads nothing
 * from the session.
 */
export const hlvQV = {
  // Being a getter, it asks `appData()` on each access and not when the module loads. Only these
  // three fields are passed on.
  get appData() {
    const { appConfig, appVersion, platform } = appData()
    return { appConfig, appVersion, platform }
  },
  store: {
    getAccountSync: getAccount,
    getAuthConfigSync: getAuthConfig,
    getUserInfoSync: getSessionUser,
    getPowerInfoSync: getPowerInfo,
  },
  http: subAppHttp,
  tools: { getDataType, pxToRpx, rpxToPx },
  date: { fromDate },
  uiHelper,
  customTabbar,
}

/** Routes the page host's tab switch, show and hide through the module's tab bar. */
export function resetUni(): void {
  // `has` answers for all tabs, hidden ones included, whereas `switchTo` searches the visible ones
  // and rejects when the path is not among them.
  useTabBar({
    has: customTabbar.isTabPage,
    switchTo: url => customTabbar.switchTabByPath(url),
    show: () => customTabbar.showTabbar(),
    hide: () => customTabbar.hideTabbar(),
  })
  events.on('pageShow', () => customTabbar.syncCurrentIndex())
}
