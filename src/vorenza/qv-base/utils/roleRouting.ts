/** From a tenant to a session: picks role and project, or lets the user choose, and tells the server. */
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage, pageStack, pageUrl, relaunch, replacePage } from '@/platform/pages'
import { PhoneError } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { networkType } from '@/platform/system'
import { savesEnded } from '@/qv-base/sessionWork'
import { isModuleRoute } from '@/qv-base/utils/globalData'
import { appData } from '@/qv-base/utils/hlv'
import { getPageBaseParams } from '@/qv-base/utils/vrzEntry'
import { abutmentApi, type RoleEntry, subAppAccountApi, type TenantEntry } from '../api/account'
import { isClientFailure } from '../http/request'
import { getAliyunRegistrationId } from './aliyunPushModule'
import { getSessionUser, isHosted } from './gutils'
import { setSubAppMenus } from './menus'
import { isSignInRoute, subAppRoutes } from './routes'
import { type EstateEntry, saveAuthConfig, type SessionUser, subAppStorageKeys } from './storage'

export interface RoutingOptions {
  /** Choice pages replace the current page instead of opening above it. */
  replace?: boolean
  /** The current page stays instead of the first tab. */
  skipHomeJump?: boolean
  /** False once the caller has gone: a response that arrives then changes nothing. */
  isWanted?(): boolean
}

export const isSameId = (a: unknown, b: unknown) => a != null && String(a) === String(b)

export const estatesOf = (role: RoleEntry | undefined): EstateEntry[] =>
  Array.isArray(role?.estateList) ? role.estateList : []

export const findEstate = (estates: EstateEntry[], estateId: unknown) =>
  estates.find(estate => isSameId(estate.estateId, estateId))

/** For somebody who has asked for no project: the only one, else the one used last. */
export const usualEstate = (estates: EstateEntry[], lastId: unknown) =>
  estates.length === 1 ? estates[0] : findEstate(estates, lastId)

/** The module's roles by the role codes of the app and of messages. */
const moduleRoles = new Map(
  Object.entries({
    XSJL: ['XSJL', 'supperAdmin', 'salerAdmin'],
    ZYGW: ['ZYGW', 'consultant'],
    TDJL: ['TDJL'],
    ZKY: ['ZKY', 'counselor'],
    other: ['other'],
  }).flatMap(([code, names]) => names.map(name => [name, code] as const)),
)
export const isRoleCode = (code = '') => moduleRoles.has(code)

/** The role for a code of the app. Of several, the one that works in the project. */
export function findRole(roles: RoleEntry[], code = '', estateId?: unknown): RoleEntry | undefined {
  if (!isRoleCode(code)) return
  const named = roles.filter(role => (role.roleCode || role.roleType) === moduleRoles.get(code))
  return named.find(role => findEstate(estatesOf(role), estateId)) ?? named[0]
}

const openChoice = async (url: string, replace = false) => (await (replace ? replacePage : openPage)(url)).ok

export const openEstateChoose = (replace?: boolean) => openChoice(subAppRoutes.tenantChoice, replace)
export const openSwitchRole = (userId = '', replace?: boolean) =>
  openChoice(pageUrl(subAppRoutes.roleChoice, { userId }), replace)
export const openSwitchEstate = (userId = '', { rid, roleName }: RoleEntry, replace?: boolean) =>
  openChoice(pageUrl(subAppRoutes.estateChoice, { userId, rid, roleName }), replace)

export const reLoginSubApp = () => relaunch(isHosted() ? subAppRoutes.expired : subAppRoutes.login)

/** Resolves to the session record for this role and project, not yet stored. */
export async function requestSession(role: RoleEntry, estate?: EstateEntry) {
  await savesEnded()
  const { data } = await subAppAccountApi.apiSetRolAanProject({
    rid: role.rid,
    estateId: estate?.estateId ?? '',
    appVersion: appData().appVersion,
    registrationId: await getAliyunRegistrationId(),
  })
  return data
}

/** The user works in the module. A choice of role and project, if any is open, belongs to the page below it. */
function isAtWork() {
  const page = pageStack().findLast(({ route }) => !route.includes('/estateChoose/'))
  return !!page && isModuleRoute(page.route) && !isSignInRoute(page.route)
}

/**
 * Call after a switch whose response was lost or ignored. If it was carried out, the server would save into a project
 * that the pages don't show, so the user signs in anew.
 */
export async function leaveIfMoved(): Promise<void> {
  const before = getSessionUser()
  if (!before.currentRoleId || !isAtWork()) return
  const answer = await subAppAccountApi.apiCheckRole().catch(error => reportError('role check', error))
  const placeOf = (user?: Partial<SessionUser>) => [user?.currentRoleId, user?.currentEstateId].join()
  // The user may have left the module, or a push opened the entry page.
  if (!isAtWork() || placeOf(answer?.data?.user) === placeOf(before)) return
  await relaunch(isHosted() ? pageUrl(subAppRoutes.entry, getPageBaseParams()) : subAppRoutes.login)
}

/** Stores the new session and sets the tab bar. Resolves to whether the user is in. */
export async function setRoleAndProject(
  role: RoleEntry,
  estate?: EstateEntry,
  { skipHomeJump = false, isWanted = () => true }: RoutingOptions = {},
): Promise<boolean> {
  const config = await masked('加载中', async () => {
    const isOffline = (await networkType()) === 'none'
    return requestSession(role, estate).catch(async error => {
      reportError('role and project', error)
      if (isClientFailure(error) && !isOffline) await leaveIfMoved()
    })
  })
  if (!config || !isWanted()) return false
  if (role.roleType === 'other') {
    role.estateList = config.estateList ?? []
    if (!role.estateList.length) {
      showToast('该角色没有项目')
      return false
    }
  }
  saveAuthConfig(config)
  // The last drill-down names the project that was left.
  storage.remove(subAppStorageKeys.statisticalParams)
  if (isHosted()) void abutmentApi.ivoraneRoleSwitch().catch(error => reportError('role switch', error))
  return !!config.menu && setSubAppMenus(config.menu, skipHomeJump)
}

/** Takes the only or the last used role and project. Resolves to whether the user went on to another page. */
export async function chooseRoleAndEstate(
  roles: RoleEntry[],
  tenant: TenantEntry,
  options: RoutingOptions = {},
): Promise<boolean> {
  if (!roles.length) {
    showToast('当前租户没有角色')
    return false
  }
  const { currentRoleId, currentEstateId } = getSessionUser()
  const role = roles.length === 1 ? roles[0] : roles.find(({ rid }) => isSameId(rid, currentRoleId))
  if (!role) return openSwitchRole(tenant.userId, options.replace)
  const estates = estatesOf(role)
  const estate = usualEstate(estates, currentEstateId)
  if (estate || role.roleType === 'other') return setRoleAndProject(role, estate ?? estates[0], options)
  if (role.roleType !== 'project') return false
  return estates.length
    ? openSwitchEstate(tenant.userId, role, options.replace)
    : openSwitchRole(tenant.userId, options.replace)
}

/** Loads the tenant's roles and goes on with them. */
export async function enterTenant(
  tenant: TenantEntry | undefined,
  options: RoutingOptions = {},
): Promise<boolean> {
  try {
    if (!tenant) throw new PhoneError('notFound', 'The tenant is not among those of this account.')
    await savesEnded()
    const { data } = await subAppAccountApi.apiChangeTenant({ uid: tenant.userId })
    if (options.isWanted?.() === false) return false
    return await chooseRoleAndEstate(data?.roleList ?? [], tenant, options)
  } catch (error) {
    reportError('tenant', error)
    // The HTTP client has shown the message of a refusal.
    if (error instanceof Error) showToast('处理失败')
    return false
  }
}
