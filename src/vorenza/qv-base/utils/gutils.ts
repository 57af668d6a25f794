/** Accessors of the module's session. None caches, and none fails when nothing is stored. */
import { shallowRef } from 'vue'
import { storage } from '@/platform/storage'
import { appData } from '@/qv-base/utils/hlv'
import { getAccount, getAuthConfig, readStoredJson, type SessionUser, subAppStorageKeys } from './storage'

/** Runs the branch for the way the module runs: by itself ("vorane") or inside the app ("hlv"). */
export function switchByAppNameTag<T>(standalone?: () => T, hosted?: () => T): T | undefined {
  const tag = appData().appNameTag
  if (tag === 'hlv') return hosted?.()
  if (tag === 'vorane') return standalone?.()
}

export const isHosted = () => appData().appNameTag === 'hlv'

export const getSessionUser = (): Partial<SessionUser> => getAuthConfig().user ?? {}
export const getPowerInfo = () => getAuthConfig().func ?? {}
export const getIntentLevels = () => getAuthConfig().intentLevels ?? []
export const getBizConfig = () => getAuthConfig().bizConfig ?? {}
export const getManuallyFollow = () => getAuthConfig().manuallyFollow ?? []

export function getSaleUserId(): string {
  const { saleUserId, userId } = getSessionUser()
  return saleUserId || userId || ''
}

/** Channel staff: director, manager, commissioner and personnel. */
export const channelRoleCodes: readonly string[] = ['chief-inspector', 'manager', 'commissioner', 'personnel']

export function getCurrentIdsSync() {
  const user = getSessionUser()
  return {
    estateId: user.currentEstateId ?? '',
    opId: user.currentOpId ?? '',
    roleCode: user.currentRoleCode ?? '',
    roleId: user.currentRoleId ?? '',
    roleType: user.currentRoleType ?? '',
    userId: user.userId ?? '',
  }
}

export function getRoleEstateInfo() {
  const { roleConf, estateList } = getAuthConfig()
  const user = getSessionUser()
  const { estateId, opId, roleCode, roleId, roleType } = getCurrentIdsSync()
  const usesOther = !roleCode || ['chief-inspector', 'manager', 'commissioner'].includes(roleCode)
  const pictures = roleConf?.[usesOther ? 'OTHER' : roleCode.toUpperCase()] ?? roleConf?.OTHER
  return {
    tenant: user,
    role: {
      estateList: estateList ?? [],
      rid: roleId,
      roleCode,
      roleDefaultImg: pictures?.img ?? '',
      roleDefaultImgBig: pictures?.bigImg ?? '',
      roleName: user.currentRoleName ?? '',
      roleType,
    },
    estate: {
      estateId,
      estateName: user.currentEstateName ?? '',
      opId,
      opName: user.currentOpName ?? '',
      roleId,
    },
  }
}

/** The host's ids of the current project, for jumps back into the app and to the sibling app. */
export interface ExtConfig {
  hasConfig: boolean
  extTenantId: string
  extEstateId: string
}

/** Storage is not reactive: this makes computed values follow the ids, which may come after a page has opened. */
const changes = shallowRef(0)

export function setExtConfig(config: Partial<ExtConfig>) {
  storage.set(subAppStorageKeys.extConfig, JSON.stringify(config))
  changes.value++
}

export function getExtConfig() {
  void changes.value
  return readStoredJson<ExtConfig>(subAppStorageKeys.extConfig)
}

export const setStatisticalParams = (params: object) =>
  storage.set(subAppStorageKeys.statisticalParams, JSON.stringify(params))
export const getStatisticalParams = <T extends object = Record<string, any>>() =>
  readStoredJson<T>(subAppStorageKeys.statisticalParams)

/** True once that guide was closed. */
export type UserGuideState = Record<'homeZygw' | 'homeZky' | 'mine', boolean>

const versionsWithGuides = ['1.4.2', '1.4.3']
const storedGuides = () => storage.get<Record<string, UserGuideState>>(subAppStorageKeys.userGuide) ?? {}

export function getUserGuideState(): UserGuideState {
  const all = (closed: boolean) => ({ homeZygw: closed, homeZky: closed, mine: closed })
  if (!versionsWithGuides.includes(appData().appVersion)) return all(true)
  return storedGuides()[getAccount()] ?? all(false)
}

export function saveUserGuideState(changes: Partial<UserGuideState>): void {
  storage.set(subAppStorageKeys.userGuide, {
    ...storedGuides(),
    [getAccount()]: { ...getUserGuideState(), ...changes },
  })
}
