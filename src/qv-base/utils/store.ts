/** The signed-in session on the phone. Everything here is read and written at once; clearing storage ends the session. */
import { promiseTimeout } from '@vueuse/core'
import { draftKeys, persistPrefix, unsentMemosKey } from '@/constants/storage'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { setCardPermission } from '@/utils/cardPermission'
import { beginSession, endSession, savesEnded } from '../sessionWork'
import { watermark } from './watermark'

declare module '@/platform/events' {
  interface Events {
    /** Clears drafts in memory, too. The payload tests whether a draft's key belongs to the user who signs out. */
    draftsCleared: (key: string) => boolean
  }
}

export interface UserRecord {
  id: string
  name: string
  userName?: string
  nickName?: string
  phone: string
  avatar?: string
  /** The server's time when the record was fetched. */
  serverTime?: string
  forceChangePwd?: boolean | number
  /** A text that the workbench shows once. */
  notice?: string
  enable?: number
  [field: string]: any
}

export interface TenantRecord {
  id: string
  name: string
  showName?: string
  industryIdentifier?: number
  enable?: number
  [field: string]: any
}

export interface EstateInfo {
  id: string
  name: string
  showName?: string
  tenantId: string
  [field: string]: any
}

export interface Role {
  roleCode: string
  roleName: string
  /** 1 = operator. */
  isOperator?: number
}

/** The roles in the current project; a part is absent when the user has no such role. */
export interface RoleInfo {
  tenantRole?: Role
  estateRole?: Role
}

/** The answer of the user-info request, kept as the session record. */
export interface LoginInfo {
  userinfo: UserRecord
  tenant: TenantRecord
  role?: Role
  currentEstateInfo?: Partial<EstateInfo>
  permissions?: string[]
  [field: string]: any
}

export interface RememberedAccount {
  token: string
  phone: string
  [field: string]: any
}

export interface EstateChange {
  previousEstateInfo: Partial<EstateInfo>
  currentEstateInfo: Partial<EstateInfo>
}

export const storageKeys = {
  token: '_HLV_TOKEN',
  loginInfo: '_HLV_LOGIN_INFO',
  estateInfo: '_HLV_ESTATE_INFO',
  roleInfo: '_HLV_ROLE_INFO',
  appList: '_HLV_APP_LIST',
  allMenu: '_HLV_ALL_MENU',
  menuIds: '_HLV_MENU_IDS',
  otherMenuIds: '_HLV_OTHER_MENU_IDS',
  accountInfo: '_HLV_ACCOUNT_INFO',
  imInfo: '_HLV_IM_INFO',
  imUserInfo: '_HLV_IM_USER_INFO',
  aiAgentStore: '_HLV_AI_AGENT_STORE',
  macId: '_HLV_MAC_ID',
  nfcFirstPage: '_HLV_NFC_FIRST_PAGE',
  thirdResoureTag: '_HLV_THIRD_RESOURE_TAG',
  thirdAuthProjectInfo: '_HLV_THIRD_AUTH_PROJECT_INFO',
  phoneCustomized: '_HLV_PHONE_CUSTOMIZED',
  moreCount: 'moreCount',
  curPage: 'curPage',
  wmUserInfo: 'wmUserInfo',
  statisticsCustomFields: 'statistics_custom_fields',
  updateVersion: `${persistPrefix}_HLV_UPLOAD_APP__LOCAL_VERSION`,
} as const

/** Spared by every clearing: remembered accounts, notices shown, drafts, and what still has to be sent. */
export const persistentStorageKeys: readonly string[] = [
  storageKeys.moreCount,
  'NOTICE_SHOWN',
  'QV_CUSTOMER_DETAIL_PANKE_SESSION',
  'voice-sales-session-v1',
  'voice-sales-own-sessions',
  'pendingRecordFile',
  'uploadedRecordFile',
  'recordInterrupted',
  'recordDuration',
  'srecordP',
  'sphoneRecordStartTime',
  unsentMemosKey,
  ...Object.values(draftKeys),
]

const isPersistentStorageKey = (key: string) => key.startsWith(persistPrefix)

/** Other people who share the phone keep their drafts. */
export function clearDrafts({ id, phone }: Partial<UserRecord> = getUserInfoSync()) {
  const isOwn = (key: string) => [id, phone].some(owner => key.startsWith(`${owner}_`))
  for (const name of Object.values(draftKeys)) {
    const others = Object.entries(storage.get<object>(name) ?? {}).filter(([key]) => !isOwn(key))
    storage.set(name, Object.fromEntries(others))
  }
  events.emit('draftsCleared', isOwn)
}

const isKept = (key: string) => persistentStorageKeys.includes(key) || key === storageKeys.accountInfo

function removeAllBut(isSpared: (key: string) => boolean) {
  try {
    for (const key of storage.keys()) if (!isSpared(key)) storage.remove(key)
  } catch (error) {
    reportError('clearing the storage', error)
  }
  endSession()
  void watermark.refresh()
}

/** The app's clearing operations: the synchronous one spares marked keys too. */
export const clearStorage = () => removeAllBut(key => isKept(key) || isPersistentStorageKey(key))
/** The sales module signs out with it. */
export async function clearStorageAsync() {
  clearDrafts()
  removeAllBut(isKept)
}

const read = <T>(key: string, otherwise: T): T => storage.get<T>(key) || otherwise

// Session and account

export const getToken = () => read(storageKeys.token, '')
export function setToken(token: string) {
  storage.set(storageKeys.token, token)
  if (token) beginSession()
}
/** Signs somebody in. What the session before has left under way ends first: its next request would go out in this one. */
export async function startSession(token: string) {
  if (getToken() !== token) {
    endSession()
    await Promise.race([savesEnded(), promiseTimeout(2000)])
  }
  setToken(token)
}

export const getLoginInfoSync = () => read(storageKeys.loginInfo, {}) as Partial<LoginInfo>
export const setLoginInfoSync = (info: Partial<LoginInfo>) => storage.set(storageKeys.loginInfo, info)

/** The signed-in user with the tenant; an empty record without a session. */
export function getUserInfoSync(): Partial<UserRecord> & { tenant?: TenantRecord } {
  const { userinfo, tenant } = getLoginInfoSync()
  return userinfo ? { ...userinfo, tenant } : {}
}

/** Lays changed fields over the user record, so that an edited name never loses the tenant. */
export function setUserInfoSync({
  tenant,
  ...changed
}: Partial<UserRecord> & { tenant?: Partial<TenantRecord> }) {
  const info = getLoginInfoSync()
  setLoginInfoSync({
    ...info,
    userinfo: { ...info.userinfo, ...changed } as UserRecord,
    tenant: { ...info.tenant, ...tenant } as TenantRecord,
  })
}

export const getAccountSync = () => read(storageKeys.accountInfo, '')
export const setAccountSync = (account: string) => storage.set(storageKeys.accountInfo, account)

export const isSignedIn = () => Boolean(getToken() && getLoginInfoSync().userinfo)

export const isUserLoginAndEstateReady = () =>
  Boolean(getToken() && getLoginInfoSync().userinfo?.id && getEstateInfoSync().id)

// Project and roles

const estateChangeListeners = new Set<(change: EstateChange) => void>()

/** Called when the user moves from one project to another, not for the first project after a login. */
export function addEstateChangeListener(listener: (change: EstateChange) => void) {
  if (typeof listener !== 'function') throw new TypeError('项目变化监听器必须是函数')
  estateChangeListeners.add(listener)
  return () => void estateChangeListeners.delete(listener)
}

export const getEstateInfoSync = () => read(storageKeys.estateInfo, {}) as Partial<EstateInfo>

export function setEstateInfoSync(currentEstateInfo: Partial<EstateInfo>) {
  const previousEstateInfo = getEstateInfoSync()
  storage.set(storageKeys.estateInfo, currentEstateInfo)
  if (getThirdResoureTag()) setThirdAuthProjectInfo(thirdProjectText(currentEstateInfo))
  const [before, now] = [previousEstateInfo.id, currentEstateInfo.id].map(id => String(id ?? ''))
  // The rights of the project that was left don't hold here.
  if (before !== now) setCardPermission([])
  if (before && now && before !== now) {
    for (const listener of estateChangeListeners) {
      try {
        listener({ previousEstateInfo, currentEstateInfo })
      } catch (error) {
        reportError('estate change listener', error)
      }
    }
  }
  setTimeout(() => watermark.refresh(), 100)
}

export const getRoleInfoSync = () => read(storageKeys.roleInfo, {}) as RoleInfo
export const setRoleInfoSync = (info: RoleInfo) => storage.set(storageKeys.roleInfo, info)

// Applications and menus

export const getAppList = <T = any>() => read<T[]>(storageKeys.appList, [])
export const setAppList = (list: unknown[]) => storage.set(storageKeys.appList, list)
export const clearAppList = () => storage.remove(storageKeys.appList)

export const getAllMenu = <T = any>() => read<T[]>(storageKeys.allMenu, [])
export const setAllMenu = (menus: unknown[]) => storage.set(storageKeys.allMenu, menus)
export const clearAllMenu = () => storage.remove(storageKeys.allMenu)

export const getSelfMenuIds = () => read<string[]>(storageKeys.menuIds, [])
export const setSelfMenuIds = (ids: string[]) => storage.set(storageKeys.menuIds, ids)
export const getOtherMenuIds = () => read<string[]>(storageKeys.otherMenuIds, [])
export const setOtherMenuIds = (ids: string[]) => storage.set(storageKeys.otherMenuIds, ids)

// Remembered accounts, the current one first

export const getMoreCountSync = () => read<RememberedAccount[]>(storageKeys.moreCount, [])
export const setMoreCountSync = (accounts: RememberedAccount[]) =>
  storage.set(storageKeys.moreCount, accounts)
export const setDelMoreCountSync = (index: number) =>
  setMoreCountSync(getMoreCountSync().filter((_, position) => position !== index))
export const clearOtherMoreCountSync = () => setMoreCountSync(getMoreCountSync().slice(0, 1))

// Device id

export const getMacId = () => read(storageKeys.macId, '')
export const setMacId = (id: string) => storage.set(storageKeys.macId, id)

export const createMacId = (prefix = '') => prefix + Math.random().toString(36).slice(2, 9)

export function compoundMacId() {
  const id = getMacId() || createMacId()
  setMacId(id)
  return id
}

// Entries from outside systems

export const getThirdResoureTag = () => read(storageKeys.thirdResoureTag, false)
export const setThirdResoureTag = (isOutside: boolean) => storage.set(storageKeys.thirdResoureTag, isOutside)
export const getThirdAuthProjectInfo = () => read(storageKeys.thirdAuthProjectInfo, '')
export const setThirdAuthProjectInfo = (text: string) => storage.set(storageKeys.thirdAuthProjectInfo, text)

/** The project as outside sessions name it to the server. */
export const thirdProjectText = ({ id = '', tenantId = '' }: { id?: string; tenantId?: string }) =>
  btoa(JSON.stringify({ id, name: '', tenant: { name: '', id: tenantId } }))

// First page after a login through a badge's tag

/** JSON text, "{}" when there is none. */
export const getNfcFirstPage = () => JSON.stringify(read(storageKeys.nfcFirstPage, {}))
export const setNfcFirstPage = (page: { url?: string }) => storage.set(storageKeys.nfcFirstPage, page)

// Customisation of one phone

export const getPhoneCustomizedSync = () => read<Record<string, any>>(storageKeys.phoneCustomized, {})
export const setPhoneCustomizedSync = (record: object) => storage.set(storageKeys.phoneCustomized, record)
export const clearPhoneCustomizedSync = () => storage.remove(storageKeys.phoneCustomized)
export const getPhoneCustomizedValueSync = <T = any>(path: string, otherwise?: T): T =>
  path.split('.').reduce<any>((value, key) => value?.[key], getPhoneCustomizedSync()) ?? otherwise

// Chat

export const getImInfo = () => read<{ accId?: string; [field: string]: any }>(storageKeys.imInfo, {})
export const setImInfo = (info: object) => storage.set(storageKeys.imInfo, info)

export type ChatProfile = { userID?: string; account?: string; [field: string]: any }

const getChatProfiles = () => read<Record<string, ChatProfile>>(storageKeys.imUserInfo, {})

export const setImUserInfo = (profiles: ChatProfile[]) =>
  storage.set(storageKeys.imUserInfo, Object.fromEntries(profiles.map(profile => [profile.userID, profile])))
/** Adds the name card of one user. */
export const keepImUserInfo = (card: ChatProfile) =>
  storage.set(storageKeys.imUserInfo, { ...getChatProfiles(), [String(card.account)]: card })
export const getImUserInfoSync = (chatId: string): ChatProfile => getChatProfiles()[chatId] ?? {}
