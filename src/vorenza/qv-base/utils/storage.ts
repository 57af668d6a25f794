/** What the sales module keeps on the phone (session, account) and in memory (slots). */
import { shallowRef } from 'vue'
import { storage } from '@/platform/storage'

export type Id = string | number

export interface SessionUser {
  userId: string
  /** The same person as a consultant; read it through `getSaleUserId`. */
  saleUserId?: string
  userName: string
  phone: string
  avatar?: string | null
  tenantId: string
  tenantName: string
  currentEstateId: string
  currentEstateName: string
  currentOpId: string
  currentOpName: string
  currentRoleId: string
  /** ZYGW consultant, XSJL sales manager, TDJL team leader, ZKY desk, the four channel roles, or "other". */
  currentRoleCode: string
  currentRoleName: string
  currentRoleType: 'project' | 'other' | (string & {})
  /** Channel staff only. */
  channelId?: string
  imUserId?: string
  isShareH5?: boolean | number
}

export interface MenuEntry {
  pagePath: string
  visible?: boolean
  text?: string
  name?: string
  iconPath?: string
  selectedIconPath?: string
  isTabbar?: boolean
}

export interface EstateEntry {
  estateId: string
  estateName: string
}

export type RoleConf = Record<string, { img?: string; bigImg?: string; desc?: string } | undefined>

interface MessageTab {
  name: string
  /** A key of `msgPageType`. */
  value: string
}

/** A tool of the consultant's home page. It opens the page of its `pageEnum`, or else its `url`. */
export interface HomeTool {
  name?: string
  icon?: string
  pageEnum?: string
  url?: string
}

/** The session record. Every member may be missing or null. */
export interface AuthConfig {
  user?: SessionUser
  menu?: MenuEntry[]
  estateList?: EstateEntry[]
  roleConf?: RoleConf
  intentLevels?: { id?: Id; fieldKey: Id; fieldValue: string }[]
  bizConfig?: Record<string, any>
  manuallyFollow?: any[]
  func?: Record<string, boolean | number | undefined>
  voranePageControl?: number[]
  msgPageType?: Record<string, number[] | undefined>
  messageNoJump?: number[]
  msgTabs?: { system?: MessageTab[]; project?: MessageTab[] }
  serviceDomain?: string
  dayNewspaper?: boolean
  /** The names of the content types by code; `vr` is set where the sand table is on. */
  contentType?: Record<string, string | undefined> | null
  aiVoiceCard?: { sn?: string; permit?: boolean; powerUpRecord?: boolean }
  onlineSale?: { wxAppId?: string }
  /** The user's business card, for posters. */
  card?: { aiCardId?: Id; saleName?: string; post?: string; avatar?: string; imPath?: string } | null
  /** The mini program that shows shared content. */
  wxdMin?: { id?: string; appid?: string; contentPath?: string } | null
  homeToolList?: HomeTool[] | null
  /** The tabs of marketing content; `pid` is the content type. */
  myTabList?: { id?: Id; name: string; pid: Id }[] | null
}

export const subAppStorageKeys = {
  authConfig: '_VRZ_AUTH_CONFIG',
  account: '_VRZ_ACCOUNT',
  /** The app's account and project when a module page last opened. */
  hostPlace: '_VRZ_HOST_PLACE',
  cookies: 'cookies',
  extConfig: 'extConfig',
  statisticalParams: 'setstatisticalParams',
  userGuide: 'USER_GUIDE',
  siblingJump: 'ivoraneParams',
  tabParams: 'tabParams',
} as const

const sessionVersion = shallowRef(0)

/** Reads storage on every call; inside `computed` it follows a change of role or project. */
export function getAuthConfig(): AuthConfig {
  void sessionVersion.value
  return storage.get<AuthConfig>(subAppStorageKeys.authConfig) ?? {}
}

declare module '@/platform/events' {
  interface Events {
    /** What the user may do was read anew. */
    authConfigRefresh: AuthConfig
  }
}

export function saveAuthConfig(config: AuthConfig): void {
  storage.set(subAppStorageKeys.authConfig, config)
  sessionVersion.value++
}

export const getAccount = (): string => storage.get<string>(subAppStorageKeys.account) ?? ''
export const saveAccount = (account: string) => storage.set(subAppStorageKeys.account, account)

/** Reads a value that is stored as JSON text; an empty record when it is missing or broken. */
export function readStoredJson<T extends object>(key: string): Partial<T> {
  try {
    return JSON.parse(storage.get<string>(key) ?? '') ?? {}
  } catch {
    return {}
  }
}

export interface SubAppGlobalSlots {
  /** The page of a tapped push that waits for the tab bar. */
  pendingPushPath: string
  tabbarReady: boolean
  aliyunRegistration?: {
    isRegistered: true
    registerID: string
    deviceId: string
    service: 'aliyun'
    platform: 'ios' | 'android'
  }
  jpushRegistration?: { code: number; registerID: string }
  pendingUpdate?: import('@/platform/updates').UpdateInfo
}

export const subAppSlots: SubAppGlobalSlots = { pendingPushPath: '', tabbarReady: false }
