/** The global service object. Its members are read when they are used, as the modules behind it need one another. */
import { AppConfig, appNameTag } from '@/config/baseUrl'
import { createPlayer, type Player } from '@/platform/audio'
import { showToast as toast, type Toast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { setBadgeNumber, systemInfo } from '@/platform/system'
import * as http from '../http/http'
import { actionToPage, backLocationPage } from '../navigationTarget'
import * as date from './date'
import * as globalData from './globalData'
import { checkLocalApplicationPermissionByCode, getTabMenus, menuCatalogue, type MenuItem } from './gutils'
import * as store from './store'
import * as sysAbility from './sysAbility'
import { getImUserInfo, im } from './tim'
import * as tools from './tools'
import * as updateAppUtils from './updateAppUtils'

export { tabBarEvents } from './globalData'

/** Runs what must not fail a page: a failure is logged and the neutral value answered. */
function guarded<T>(work: () => T, otherwise: T): T {
  // Only what is thrown during the call is caught; a promise that work returns can still reject
  // later.
  try {
    return work()
  } catch (error) {
    reportError('service object', error)
    return otherwise
  }
}

/**
 * Version, platform and status bar height are read once here and stay as they were, while the
 * player waits for its first use.
 */
function makeAppData() {
  let player: Player | undefined
  return {
    appConfig: { ...AppConfig },
    appVersion: systemInfo().appVersion,
    /** The second module tells by it that it runs inside this app. */
    appNameTag,
    get qvAudioCtx() {
      // A created player is kept for all later reads. After a failure the variable is still
      // undefined, so the next read tries again.
      return (player ??= guarded<Player | undefined>(createPlayer, undefined))
    },
    platform: tools.getCurrentPlatform(),
    /** In rpx. */
    statusH: tools.getStatusH(),
  }
}

/**
 * Filled by the first call of appData, not at load, so importing this module doesn't yet query the
 * system.
 */
let facts: ReturnType<typeof makeAppData> | undefined
export const appData = () => (facts ??= makeAppData())

/** Mainland mobile numbers. */
export const verifyPhone = (phone: string | number) => /^1[3-9]\d{9}$/.test(String(phone))

/** A code with "*" passes when its beginning stands anywhere in the list. */
export const verifyQvStaticAuth = (code: string) =>
  guarded(() => {
    // A session without permissions counts as an empty list.
    const permissions = store.getLoginInfoSync().permissions ?? []
    // The search runs over the joined text, so "visit*" passes with "app:visit:create". Only what
    // precedes the first "*" counts, and for a bare "*" that is the empty text, which passes with
    // any list.
    if (code.includes('*')) return permissions.join(',').includes(code.split('*')[0])
    // Without a "*" the code must equal an entry, unless the list itself holds "*".
    return permissions.includes('*') || permissions.includes(code)
  }, false)

export const verify = { verifyPhone, verifyQvStaticAuth }

const isText = (value: unknown): value is string | number => ['string', 'number'].includes(typeof value)

export const uiHelper = {
  // A plain value becomes the title. In an object the caller's fields come last, so its own icon
  // wins over 'none'.
  showToast: (value: string | number | Toast) =>
    toast(isText(value) ? { title: String(value), icon: 'none' } : { icon: 'none', ...value }),
}

/**
 * Passes hasMenu although it has no entry in the menu catalogue.
 */
const agentPage = '/qvapp-resources/ai/agent'

/**
 * Looks through all stored menus, those behind "more" included, and compares whole paths: a query
 * or a missing leading slash finds nothing.
 */
export const hasMenu = (pagePath: string): boolean =>
  guarded(
    () =>
      Boolean(pagePath) &&
      (pagePath === agentPage || store.getAllMenu<MenuItem>().some(menu => menu.pagePath === pagePath)),
    false,
  )

/**
 * The change must come before the event, which carries no data: a listener has to read the dots
 * itself and would otherwise find the old ones. If the change throws, no event goes out.
 */
const changeDots = (change: () => void) =>
  guarded(() => {
    change()
    events.emit(globalData.tabBarEvents.upTagDot)
  }, undefined)

/**
 * Returns a function, so the menus are read at each check and a project switch is noticed.
 */
const hasApplication = (code: string) => () => checkLocalApplicationPermissionByCode(code)

export const tabbar = {
  hasMenu,
  getVRZTab: () => menuCatalogue.APP_VRZ,
  // An unknown page gives undefined, a failed read an empty object.
  getMenuByPagepath: (pagePath: string) =>
    guarded<Partial<MenuItem> | undefined>(
      () => store.getAllMenu<MenuItem>().find(menu => menu.pagePath === pagePath),
      {},
    ),
  // Counts among the current tabs only, not all menus. A page that is no tab gives -1, while a
  // failure gives 0, the index of the first tab.
  getMenuIndexByPagepath: (pagePath: string) =>
    guarded(() => getTabMenus().findIndex(menu => menu.pagePath === pagePath), 0),
  showTabBarRedDot: (menuId: string) => changeDots(() => globalData.showMenuDot(menuId)),
  hideTabBarRedDot: (menuId: string) => changeDots(() => globalData.hideMenuDot(menuId)),
  hideTabBarAllRedDot: () => changeDots(globalData.clearMenuDot),
  setAppBadgeNumber: (count: number) => guarded(() => setBadgeNumber(count), undefined),
  checkLocalApplicationPermissionByCode: (code: string) => checkLocalApplicationPermissionByCode(code),
  checkCustomerLocalApplicationPermission: hasApplication('APP_CUSTOMER'),
  checkDataLocalApplicationPermission: hasApplication('APP_DATA'),
  checkGPLocalApplicationPermission: hasApplication('APP_GP'),
  checkVPKLocalApplicationPermission: hasApplication('APP_VPK'),
  checkResourcesLocalApplicationPermission: hasApplication('APP_RESOURCES'),
  checkLearningLocalApplicationPermission: hasApplication('APP_LEARNING'),
  checkVZHLocalApplicationPermission: hasApplication('APP_VZH'),
}

/** Is the user an operator in the tenant, in the project, or in either? */
export const checkIsOperator = (scope?: 'tenant' | 'estate' | (string & {})) =>
  guarded(() => {
    const { tenantRole, estateRole } = store.getRoleInfoSync()
    // Any scope other than the two names is treated like none, and both roles are asked.
    const roles =
      scope === 'tenant' ? [tenantRole] : scope === 'estate' ? [estateRole] : [tenantRole, estateRole]
    // Only the number 1 counts, and a missing role is no operator.
    return roles.some(role => role?.isOperator === 1)
  }, false)

export const hlv = {
  get appData() {
    return appData()
  },
  // Each read makes a new object, so assigning a member to it does not alter the store module.
  get store() {
    return { ...store, getImUserInfo }
  },
  get http() {
    return http
  },
  get tools() {
    return tools
  },
  get date() {
    return date
  },
  get verify() {
    return verify
  },
  get uiHelper() {
    return uiHelper
  },
  get im() {
    return im
  },
  get globalData() {
    return globalData
  },
  get sysAbility() {
    return sysAbility
  },
  get tabbar() {
    return tabbar
  },
  get action() {
    // Built on reading, when the navigation module has finished loading even if the two import
    // each other.
    return { backLocationPage, actionToPage }
  },
  get updateAppUtils() {
    return updateAppUtils
  },
}
