/** What the app keeps in memory until its process ends, and the app-wide event names. */
import type { Player } from '@/platform/audio'
import { maskSecrets } from '@/platform/mask'
import { isPageFor } from '../appOnePages'
import type { MenuItem } from './gutils'
import { menuCatalogue } from './menuCatalogue'

export interface VisitedPage {
  path: string
  query: Record<string, string>
  fullPath: string
}

/** A jump that waits until the app can open it; the empty record means none. */
export interface OfflinePushData {
  code?: string
  data?: { notification?: string }
  /** Another app handed the jump over. */
  isLink?: boolean
}

export const appGlobalDataKeys = {
  locationBackPage: '_QV_APP_LOCATION_BACK_PAGE',
  hasLaunchSwitchEstate: '_QV_APP_HAS_LAUNCH_SWITCH_ESTATE',
  localAccount: '_QV_APP_LOCAL_ACCOUNT',
  activeTabId: '_QV_APP_ACTIVE_TAB_ID',
  imLoginedStatus: '_QV_APP_IMLOGINED_STATUS',
  imSyncDone: '_QV_APP_IMSYNCDONE',
  menus: '_QV_APP_MENUS',
  menuRedDot: '_QV_APP_MENU_REDDOT',
  imKicked: '_QV_APP_IM_KICKED',
  offlinePushData: '_QV_APP_OFFLINE_PUSH_DATA',
} as const

export const appEvents = {
  applicationSwitchEstate: 'appEvents.applicationSwitchEstate',
  quietSwitchEstate: 'appEvents.quietSwitchEstate',
  actionTabbarMore: 'appEvents.actionTabbarMore',
  goldenSourceSetSuccess: 'appEvents.goldenSourceSetSuccess',
  selectKnowledgeSelected: 'appEvents.selectKnowledgeSelected',
  selfCardSendAiConfigSaved: 'appEvents.selfCardSendAiConfigSaved',
} as const

export const tabBarEvents = {
  /** The active tab has changed. */
  upTabBar: 'tabBarEvents.upTabBar',
  /** The red dots of the menus have changed. */
  upTagDot: 'tabBarEvents.upTagDot',
} as const

declare module '@/platform/events' {
  interface Events {
    [appEvents.applicationSwitchEstate]: object
    [appEvents.quietSwitchEstate]: { type: 1 }
    /** The panel of the further tabs. */
    [appEvents.actionTabbarMore]: { action: 'open' | 'close' }
    [appEvents.goldenSourceSetSuccess]: object
    [tabBarEvents.upTabBar]: object
    [tabBarEvents.upTagDot]: undefined
  }
}

interface AppGlobalData {
  appShow: boolean
  backgroundAudioManager?: Player | any
  audioInfo: { id?: string; audioName?: string }
  startPlayDuration: number
  PlayDurationStatus: '' | '播放' | '暂停' | '结束' | '停止'
  /** Left by the bind page when it sends the user on to create a visitor order. */
  bindCallBack: { audioId?: string; rebind?: unknown }
  /** Asks the badge home to reload its list. */
  AV_AICARDLISTREFRESH?: boolean
  [key: `_QV_APP_${string}`]: any
}

export const appGlobalData: AppGlobalData = {
  appShow: true,
  audioInfo: {},
  startPlayDuration: 0,
  PlayDurationStatus: '',
  bindCallBack: {},
}

const keys = appGlobalDataKeys
const read = <T>(key: `_QV_APP_${string}`, otherwise: T): T => appGlobalData[key] ?? otherwise

type BackPages = { hlv?: VisitedPage; vrz?: VisitedPage }
const moduleFolders = ['qvapp-vrz', 'qvapp-marketing', 'qvapp-reception', 'vorenza']
/** Whether a route, with or without its leading slash, is a page of the sales module. */
export const isModuleRoute = (route: string) => moduleFolders.includes(route.replace(/^\//, '').split('/')[0])

export const getLocationBackPage = (): BackPages => structuredClone(read(keys.locationBackPage, {}))

/** Remembers the page being entered, one for the app and one for the second module; without a path it forgets both. */
export function setLocationBackPage(page: Partial<VisitedPage>) {
  if (!page.path) {
    appGlobalData[keys.locationBackPage] = { ...page }
    return
  }
  if (page.path === menuCatalogue.APP_VRZ.pagePath || isPageFor('isNoBackPage', page.path)) return
  const group = isModuleRoute(page.path) ? 'vrz' : 'hlv'
  appGlobalData[keys.locationBackPage] = { ...getLocationBackPage(), [group]: maskSecrets(page) }
}

export const getHasLaunchSwitchEstate = () => read(keys.hasLaunchSwitchEstate, false)
export const setHasLaunchSwitchEstate = (hasSwitched = true) => {
  appGlobalData[keys.hasLaunchSwitchEstate] = hasSwitched
}

export const getLoginedStatus = () => read(keys.imLoginedStatus, false)
export const setLoginedStatus = (isSignedIn = false) => {
  appGlobalData[keys.imLoginedStatus] = isSignedIn
}
export const getSyncDone = () => read(keys.imSyncDone, false)
export const setSyncDone = (isDone: boolean) => {
  appGlobalData[keys.imSyncDone] = isDone
}
export const getImKicked = () => read(keys.imKicked, false)
export const setImKicked = (isKicked: boolean) => {
  appGlobalData[keys.imKicked] = isKicked
}

export const getMenuDot = () => read<Record<string, boolean>>(keys.menuRedDot, {})
const setMenuDot = (id: string, isOn: boolean) => {
  appGlobalData[keys.menuRedDot] = { ...getMenuDot(), [id]: isOn }
}
export const showMenuDot = (id: string) => setMenuDot(id, true)
export const hideMenuDot = (id: string) => setMenuDot(id, false)
export const clearMenuDot = () => {
  appGlobalData[keys.menuRedDot] = {}
}

/** The tabs of the tab bar, "more" last. */
export const getMenu = () => read<MenuItem[]>(keys.menus, [])
export const setMenu = (menus: MenuItem[]) => {
  appGlobalData[keys.menus] = menus
}
export const getActiveTabId = () => read(keys.activeTabId, '')
export const setActiveTabId = (id = '') => {
  appGlobalData[keys.activeTabId] = id
}

export const getOffLinePushData = () => read<OfflinePushData>(keys.offlinePushData, {})
export const setOffLinePushData = (push: OfflinePushData) => {
  appGlobalData[keys.offlinePushData] = push
}

/** The account typed on a login page. */
export const getTypedAccount = () => read(keys.localAccount, '')
export const setLocalAccount = (account = '') => {
  appGlobalData[keys.localAccount] = account
}
export const clearLocalAccount = () => setLocalAccount()
