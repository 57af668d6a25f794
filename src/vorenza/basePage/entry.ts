/** The way from the app into the module: sign in, settle tenant, role and project, open the page asked for. */
import { ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { openPage, type Query, queryText, queryTexts, switchTab } from '@/platform/pages'
import { hideKeyboard } from '@/platform/screen'
import { storage } from '@/platform/storage'
import { abutmentApi, type RoleEntry, subAppAccountApi, type TenantEntry } from '../qv-base/api/account'
import { authApi } from '../qv-base/api/auth'
import { subAppMessageApi } from '../qv-base/api/message'
import { isClientFailure } from '../qv-base/http/request'
import { subAppSession } from '../qv-base/http/session'
import { getExtConfig, getSessionUser } from '../qv-base/utils/gutils'
import { setSubAppMenus } from '../qv-base/utils/menus'
import { findPermittedRoute, type PageEnumRoute } from '../qv-base/utils/pageEnumRoutes'
import * as routing from '../qv-base/utils/roleRouting'
import { subAppRoutes } from '../qv-base/utils/routes'
import { type EstateEntry, getAuthConfig, saveAccount, subAppStorageKeys } from '../qv-base/utils/storage'

export type EntryQuery = Partial<
  Record<
    'sourceType' | 'redirect' | 'tenantId' | 'estateId' | 'role' | 'phone' | 'sendId' | 'pageEnum',
    string
  >
>

/** A push brings `redirect` encoded, and a page's query encodes it once more. */
export function readEntryQuery(query: Query): EntryQuery {
  const texts: EntryQuery = queryTexts(query)
  const { redirect = '' } = texts
  return /^%2f/i.test(redirect) ? { ...texts, redirect: queryText({ redirect }, 'redirect') } : texts
}

/**
 * signingIn → opening (the bar is being set; the target follows) → handedOver (another page has taken over).
 * denied: the account may not enter. failed: a request failed, and a retry may help.
 */
export type EntryState = 'idle' | 'signingIn' | 'opening' | 'handedOver' | 'denied' | 'failed'

const cancelled = Symbol('cancelled')

export function createEntry(query: EntryQuery) {
  const state = ref<EntryState>('idle')
  let isCancelled = false
  let target: Pick<PageEnumRoute, 'url'> & Partial<PageEnumRoute> = { url: '' }
  const isWanted = () => !isCancelled

  /** Every response passes here, so that none acts after the page has gone. */
  async function step<T>(request: Promise<{ data: T }>): Promise<T> {
    const { data } = await request
    if (isCancelled) throw cancelled
    return data
  }
  /** For the requests whose refusal means "no access". A lost network says nothing about the account. */
  const orNothing = <T>(request: Promise<{ data: T }>) =>
    step(
      request.catch(thrown => {
        if (isClientFailure(thrown)) throw thrown
        return { data: undefined }
      }),
    )

  const handOver = async (moved: Promise<boolean>): Promise<EntryState> =>
    (await moved) ? 'handedOver' : 'failed'
  function deny(toast: string): EntryState {
    showToast(toast)
    return 'denied'
  }

  async function enterAs(tenant: TenantEntry, role: RoleEntry, estate?: EstateEntry): Promise<EntryState> {
    if (!estate && role.roleType !== 'other') return handOver(routing.openSwitchEstate(tenant.userId, role))
    target = { url: query.redirect ?? '' }
    if (query.pageEnum) {
      const { roleCode = '' } = role
      const ids = { tenantId: tenant.tenantId, estateId: estate?.estateId, roleCode }
      const permit = await orNothing(abutmentApi.getOpenApiClientBtnPermit(ids))
      const route = permit !== undefined && findPermittedRoute(query.pageEnum, roleCode, permit)
      if (!route) return 'denied'
      target = route
    }
    const isIn = await routing.setRoleAndProject(role, estate, { skipHomeJump: !!target.url, isWanted })
    return !isIn ? 'failed' : target.url ? 'opening' : 'handedOver'
  }

  async function enterKnownTenant(tenant: TenantEntry, estateId?: string): Promise<EntryState> {
    const isRoleNamed = routing.isRoleCode(query.role)
    if (!isRoleNamed && !estateId) return handOver(routing.enterTenant(tenant, { replace: true, isWanted }))
    const answer = await orNothing(subAppAccountApi.apiChangeTenant({ uid: tenant.userId }))
    if (!answer) return 'denied'
    const roles = answer.roleList ?? []
    if (!roles.length) return deny('当前租户没有角色')
    const { user } = getAuthConfig()

    const estateOf = (role: RoleEntry) =>
      estateId
        ? routing.findEstate(routing.estatesOf(role), estateId)
        : routing.usualEstate(routing.estatesOf(role), user?.currentEstateId)

    // A message is for one role. The app names the user's role there, which need not fit here.
    const isRequired = isRoleNamed && query.sourceType === 'message'
    const named = routing.findRole(roles, query.role, estateId || user?.currentEstateId)
    if (named && (isRequired || estateOf(named) || named.roleType === 'other'))
      return enterAs(tenant, named, estateOf(named))
    if (isRequired) {
      showToast('当前角色不存在')
      return handOver(routing.openSwitchRole(tenant.userId))
    }

    if (roles.length > 1 && !routing.isSameId(estateId, user?.currentEstateId))
      return handOver(routing.openSwitchRole(tenant.userId))
    const role = roles.find(({ rid }) => routing.isSameId(rid, user?.currentRoleId)) ?? roles[0]
    return routing.estatesOf(role).length ? enterAs(tenant, role, estateOf(role)) : deny('当前角色没有项目')
  }

  function enterOtherTenant(tenants: TenantEntry[]): Promise<EntryState> {
    const { user } = getAuthConfig()
    if (!user) hideKeyboard()
    if (!user && tenants.length > 1) return handOver(routing.openEstateChoose())
    const tenant = user ? tenants.find(one => routing.isSameId(one.tenantId, user.tenantId)) : tenants[0]
    return handOver(routing.enterTenant(tenant, { replace: true, isWanted }))
  }

  /** The stored session is that of the same user in the same project. */
  const isLastSession = () =>
    !query.pageEnum &&
    subAppSession.isOpen() &&
    getSessionUser().phone === query.phone &&
    routing.isSameId(getExtConfig()?.extEstateId, query.estateId)

  async function openLastSession(): Promise<EntryState> {
    target = { url: query.redirect ?? '' }
    if (!(await setSubAppMenus(getAuthConfig().menu, !!target.url))) return 'failed'
    return target.url ? 'opening' : 'handedOver'
  }

  async function signIn(): Promise<EntryState> {
    const { sourceType, tenantId = '', estateId = '', phone = '', sendId } = query
    let place: { tenantId: string; estateId: string } | null = { tenantId, estateId }
    // A message names the module's own ids; the other entries name the app's.
    if (sourceType !== 'message')
      try {
        place = await step(
          abutmentApi.queryAbumentEstateDetail({ extTenantId: tenantId, extEstateId: estateId }),
        )
      } catch (thrown: any) {
        // Nothing has reached the server yet, so its session is still the stored one.
        if (isClientFailure(thrown) && isLastSession()) return openLastSession()
        throw thrown
      }
    const tenants = await orNothing(authApi.thirdLogin({ phone }))
    if (tenants === undefined) return 'denied'
    saveAccount(phone)
    const tenant = tenants?.find(one => routing.isSameId(one.tenantId, place?.tenantId))
    try {
      if (!tenants?.length) return 'denied'
      return await (tenant ? enterKnownTenant(tenant, place?.estateId) : enterOtherTenant(tenants))
    } finally {
      if (sendId) subAppMessageApi.msgAppReadV2({ sendId }).catch(error => reportError('read mark', error))
    }
  }

  const login = subAppSession.generation()
  let ended: Promise<void> | undefined

  async function run(): Promise<void> {
    if (isCancelled) return
    state.value = 'signingIn'
    state.value = await signIn().catch((error): EntryState => {
      if (error !== cancelled) reportError('module entry', error)
      return 'failed'
    })
  }

  const start = () => (ended = run())

  /** Call when the page has closed. If the sign-in has moved the server, the module pages below must not go on. */
  async function cancel(): Promise<void> {
    isCancelled = true
    await ended
    if (state.value !== 'handedOver' && login !== subAppSession.generation()) await routing.leaveIfMoved()
  }

  /** Call when the tab bar is set. */
  async function openTarget(): Promise<void> {
    if (state.value !== 'opening' || isCancelled) return
    state.value = 'handedOver'
    const { url, pageType, params } = target
    const isTab = pageType === 'tabbar' || url === subAppRoutes.consultantCustomers
    if (isTab && params) storage.set(subAppStorageKeys.tabParams, params)
    const moved = await (isTab ? switchTab(url) : openPage(url))
    if (!moved.ok) state.value = 'failed'
  }

  return { state, start, openTarget, cancel }
}
