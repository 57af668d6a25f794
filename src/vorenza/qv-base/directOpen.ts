/** A link or a reload opens a module page without the entry page, so what that page would set up is done here. */
import { whenQuiet } from '@/platform/app'
import { reportError } from '@/platform/log'
import { loadRoutes, pageStack, replacePage, splitUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { getAppRole, getPageBaseParams, pageInModule } from '@/qv-base/utils/vrzEntry'
import { abutmentApi, type RoleEntry, subAppAccountApi } from './api/account'
import { authApi } from './api/auth'
import { subAppSession } from './http/session'
import { init } from './launch'
import { getExtConfig, getSessionUser, isHosted, setExtConfig } from './utils/gutils'
import { fetchPankeConfig, fillTabbar } from './utils/menus'
import { estatesOf, findEstate, findRole, isSameId, requestSession } from './utils/roleRouting'
import { isSignInRoute } from './utils/routes'
import { getAuthConfig, saveAccount, saveAuthConfig, subAppSlots, subAppStorageKeys } from './utils/storage'

/** Signs the app's user in to the app's current project, in the same role if possible. Returns whether that worked. */
async function signInQuietly({
  phone,
  tenantId,
  estateId,
}: ReturnType<typeof getPageBaseParams>): Promise<boolean> {
  // If this fails, the page must not go on with the session of the account before.
  saveAuthConfig({})
  setExtConfig({})
  storage.remove(subAppStorageKeys.cookies)
  storage.remove(subAppStorageKeys.statisticalParams)
  const [{ data: place }, { data: tenants }] = await Promise.all([
    abutmentApi.queryAbumentEstateDetail({ extTenantId: tenantId, extEstateId: estateId }),
    authApi.thirdLogin({ phone }),
  ])
  const tenant = tenants?.find(one => isSameId(one.tenantId, place?.tenantId))
  if (!tenant) return false
  saveAccount(phone)
  const roles = (await subAppAccountApi.apiChangeTenant({ uid: tenant.userId })).data?.roleList ?? []
  const estateOf = (one: RoleEntry) => findEstate(estatesOf(one), place?.estateId)
  const fitting = roles.filter(estateOf)
  // An administrator's projects come with the session.
  const role =
    findRole(fitting, getAppRole()) ?? fitting[0] ?? roles.find(({ roleType }) => roleType === 'other')
  if (!role) return false
  const config = await requestSession(role, estateOf(role))
  if (!config) return false
  saveAuthConfig(config)
  void fetchPankeConfig()
  return true
}

/** Without a session the page would look empty. The entry page says what is wrong, offers a retry, and opens the page. */
async function enterInstead(url: string) {
  await whenQuiet()
  if (pageStack().at(-1)?.url === url) await replacePage(pageInModule(url))
}

/** The login that the last module page used. */
let usedLogin = subAppSession.generation()

/** The app has moved to another account or project since a module page last opened, and nobody has signed in anew. */
function isLeftBehind({ phone, estateId }: ReturnType<typeof getPageBaseParams>) {
  const last = storage.get<{ phone: string; estateId: string }>(subAppStorageKeys.hostPlace)
  if (!last?.phone || usedLogin !== subAppSession.generation()) return false
  if (last.phone !== phone) return true
  return last.estateId !== estateId && !isSameId(getExtConfig()?.extEstateId, estateId)
}

/** Runs before every page of the module. */
export async function prepareModulePage(url: string): Promise<void> {
  init()
  const { route } = splitUrl(url)
  const isSignedIn = subAppSession.isOpen()
  // The choice pages stand between the login and the session: the login is all they need.
  if (isSignInRoute(route) && (isSignedIn || !route.includes('/estateChoose/'))) return
  const { phone } = getSessionUser()
  const host = getPageBaseParams()
  const isStale = isHosted() && !!host.phone && isLeftBehind(host)
  const isReady = subAppSlots.tabbarReady && isSignedIn && !!phone && !isStale
  if (!isReady && isHosted() && host.phone && (!isSignedIn || phone !== host.phone || isStale)) {
    const isIn = await signInQuietly(host).catch(error => reportError('module sign-in', error))
    if (!isIn) void enterInstead(url)
  }
  storage.set(subAppStorageKeys.hostPlace, { phone: host.phone, estateId: host.estateId })
  usedLogin = subAppSession.generation()
  if (isReady) return
  await loadRoutes()
  fillTabbar(getAuthConfig().menu)
}
