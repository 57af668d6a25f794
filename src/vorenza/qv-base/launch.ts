/** The module's launch, show and hide hooks. Inside the app only `init` and the hide hook run. */
import { AppConfig } from '@/config/baseUrl'
import { onAppHide, onAppLaunch, onAppShow, whenQuiet } from '@/platform/app'
import { events } from '@/platform/events'
import { reportError, silenceConsole } from '@/platform/log'
import { guardMoves, loadRoutes } from '@/platform/pages'
import { replaceClearing, storage } from '@/platform/storage'
import { onNetworkChange, setBadgeNumber } from '@/platform/system'
import { topRoute } from '@/qv-base/appOnePages'
import { endSession } from '@/qv-base/sessionWork'
import { permissionListener } from '@/qv-base/utils/permissionListener'
import { checkAppUpdate } from '@/qv-base/utils/updateAppUtils'
import { subAppAccountApi } from './api/account'
import { subAppMessageApi } from './api/message'
import { resetUni } from './resetUni'
import { setAliyunBadge, startAliyunPushService } from './utils/aliyunPushModule'
import { appJump } from './utils/appJump'
import { openPendingUpdate } from './utils/appUpdate'
import { getSessionUser, isHosted } from './utils/gutils'
import { fillTabbar, setSubAppMenus } from './utils/menus'
import { reLoginSubApp } from './utils/roleRouting'
import { isSignInRoute, subAppRoutes } from './utils/routes'
import { getAuthConfig, saveAuthConfig, subAppSlots, subAppStorageKeys } from './utils/storage'

let isInstalled = false

function clearAllButAccount() {
  try {
    for (const key of storage.keys()) if (key !== subAppStorageKeys.account) storage.remove(key)
  } catch (error) {
    reportError('clearing the storage', error)
  }
  endSession()
}

/** Installs the module, once per process. */
export function init(): void {
  if (isInstalled) return
  isInstalled = true
  resetUni()
  guardMoves('sales module', { after: openPendingUpdate })
  if (isHosted()) return
  if (AppConfig.env === 'prod') silenceConsole()
  replaceClearing({ clear: clearAllButAccount, clearAsync: async () => clearAllButAccount() })
  void startAliyunPushService()
}

function needsLogin() {
  const { currentRoleType: type, currentEstateId, currentRoleId } = getSessionUser()
  return !type || (type === 'project' && !currentEstateId) || (type === 'other' && !currentRoleId)
}

let isCheckingRole = false

/** Refreshes the session from the server, and rebuilds the tab bar in place when the menu has changed. */
async function checkRoleInfo(): Promise<void> {
  // Somebody who has left to fetch an SMS code must find the form as it was.
  if (isCheckingRole || isSignInRoute(topRoute())) return
  isCheckingRole = true
  try {
    if (needsLogin()) {
      storage.clear()
      return void (await reLoginSubApp())
    }
    const before = JSON.stringify(getAuthConfig().menu ?? [])
    const user = JSON.stringify(getSessionUser())
    const answer = await subAppAccountApi.apiCheckRole().catch(error => reportError('role check', error))
    // The user has chosen another role or project, or signed out, meanwhile.
    if (JSON.stringify(getSessionUser()) !== user) return
    if (answer?.data) {
      saveAuthConfig(answer.data)
      events.emit('authConfigRefresh', answer.data)
    }
    const { menu } = getAuthConfig()
    if (!menu?.length) await reLoginSubApp()
    else if (!subAppSlots.tabbarReady) await setSubAppMenus(menu)
    else if (JSON.stringify(menu) !== before) await setSubAppMenus(menu, true)
  } finally {
    isCheckingRole = false
  }
}

async function subAppShow() {
  permissionListener.listenerFunc()
  await whenQuiet()
  await checkRoleInfo()
  setTimeout(() => void appJump(), 1000)
  setTimeout(() => void checkAppUpdate(), 5000)
}

/** Puts the number of unread messages on the app's icon. */
export async function subAppHide(): Promise<void> {
  if (!getAuthConfig().user) return void setAliyunBadge(0)
  try {
    const count = Number((await subAppMessageApi.getNoMesCount()).data) || 0
    setAliyunBadge(count)
    setBadgeNumber(count)
  } catch (error) {
    reportError('unread count', error)
  }
}

/** Makes the module the whole app. Resolves to the first page: the stored session's first tab, or the login. */
export async function installStandalone(): Promise<string> {
  await loadRoutes()
  onAppLaunch(init)
  onAppShow(() => void subAppShow())
  onAppHide(() => void subAppHide())
  onNetworkChange(({ connected }) => connected && events.emit('networkBack'))
  const tabs = needsLogin() ? [] : fillTabbar(getAuthConfig().menu)
  return tabs[0]?.pagePath ?? subAppRoutes.login
}
