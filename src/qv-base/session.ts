/** Builds the session after a login, keeps it fresh, and moves it to another tenant or project. */
import { whenQuiet } from '@/platform/app'
import { hideLoading, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { fetchPage, openPage, pageRoutes, pageUrl, relaunch, replacePage } from '@/platform/pages'
import { toTimestampMs } from '@/utils/date'
import { topRoute } from './appOnePages'
import { feature } from './features'
import { isOk, type HttpAnswer } from './http/http'
import { getCampaignDetail, isSplashSeen } from './http/interfaces/campaign'
import { switchTenant } from './http/interfaces/login'
import {
  getEstateAppList,
  getEstateRole,
  getTenantEstateList,
  switchProjectAndRole,
  type SwitchOptions,
  type TenantEstateGroup,
} from './http/interfaces/project'
import { userInfo, type UserInfo } from './http/interfaces/saas'
import { replayOfflinePush } from './navigationTarget'
import { takeTurn } from './turns'
import { getOffLinePushData, setActiveTabId, setMenu, tabBarEvents } from './utils/globalData'
import { buildTabMenus, loadUserNavConfig, setTabMenus, type MenuItem } from './utils/gutils'
import { tabbar } from './utils/hlv'
import * as store from './utils/store'
import { imLogin, imPostLogin } from './utils/tim'

export type { TenantEstateGroup } from './http/interfaces/project'
export { takeTurn } from './turns'

export const returnEnum = {
  /** The user-info request failed. */
  userFailed: 1,
  /** A password change, the forced-change page or the no-access page is in the way. */
  held: 2,
  noProject: -1,
  refreshed: 3,
  /** The first tab is being opened. */
  done: 999,
} as const

export interface SessionAnswer {
  code: number | string
  data?: UserInfo
  customData: { returnEnum: (typeof returnEnum)[keyof typeof returnEnum] }
}

const resetPage = 'qv-base/pages/login/forceResetPwd'
const fallbackPage = '/pages/workbench/index'

/** While somebody is still typing: most of what the first tab needs comes with any of the tabs. */
export const fetchFirstTab = () => whenQuiet().then(() => fetchPage(fallbackPage))

/** 0 access; 1 no tenant; 2 no role in it; 3 tenant or user disabled. */
export function noAccessType({ userinfo, tenant, role }: Partial<UserInfo>): 0 | 1 | 2 | 3 {
  if (!tenant?.id) return 1
  if (!role?.roleCode) return 2
  return [tenant, userinfo].some(part => String(part?.enable) === '0') ? 3 : 0
}

const isEnabled = ({ enable }: { enable: number | string }) => String(enable) === '1'
const failed = (): HttpAnswer => ({ code: '-1', data: undefined, msg: '' })

export interface SessionOptions {
  skipResetPageGuard?: boolean
  /** The stored project has just been opened and needs no choice. */
  isProjectOpen?: boolean
}

/** Full mode ends on the first tab; refresh mode renews the session and leaves the pages alone. Never rejects. */
export async function upUserInfo(
  isFull = true,
  options: SessionOptions = {},
): Promise<SessionAnswer | undefined> {
  try {
    return await (isFull ? takeTurn(() => buildSession(options)) : refreshSession())
  } catch (error) {
    console.error('session', error)
    return undefined
  } finally {
    if (isFull) hideLoading()
  }
}

const answer = (
  code: number | string,
  outcome: SessionAnswer['customData']['returnEnum'],
  data?: UserInfo,
): SessionAnswer => ({ code, data, customData: { returnEnum: outcome } })

/** Stores the user record; answers what keeps the user from working, if anything does. */
async function acceptUser(info: HttpAnswer<UserInfo>, skipResetPageGuard: boolean) {
  if (!isOk(info.code)) return answer(info.code, returnEnum.userFailed, info.data)
  store.setLoginInfoSync(info.data)
  const isOnResetPage = topRoute() === resetPage
  if (!isOnResetPage && info.data.userinfo?.forceChangePwd) {
    const { ok } = await replacePage(`/${resetPage}`)
    if (!ok) await relaunch(`/${resetPage}`)
    return answer(info.code, returnEnum.held, info.data)
  }
  if (isOnResetPage && !skipResetPageGuard) return answer(info.code, returnEnum.held, info.data)
  const type = noAccessType(info.data)
  if (!type) return undefined
  store.clearStorage()
  store.setDelMoreCountSync(0)
  await openPage(pageUrl('/qv-base/pages/noAuth/noAuth', { type }))
  return answer(info.code, returnEnum.held, info.data)
}

async function buildSession({ skipResetPageGuard = false, isProjectOpen }: SessionOptions) {
  const [info, tenants] = await Promise.all([userInfo(), getTenantEstateList()]).catch(() => [
    failed(),
    failed(),
  ])
  const held = await acceptUser(info, skipResetPageGuard)
  if (held) return held

  const hadProject = Boolean(store.getEstateInfoSync().id)
  const estateId = (isProjectOpen && store.getEstateInfoSync().id) || (await chooseProject(tenants))
  if (!estateId) {
    const groups: TenantEstateGroup[] = tenants.data ?? []
    if (isOk(tenants.code) && !groups.some(group => group.estateList?.some(isEnabled)))
      showToast({ title: '暂无可访问项目', icon: 'none' })
    return answer(4, returnEnum.noProject, info.data)
  }
  if (!hadProject && store.isUserLoginAndEstateReady())
    whenQuiet()
      .then(() => feature('recordingSync')?.requestRecordingSync('login-estate-ready'))
      .catch(error => console.warn('badge sync', error))

  const [applications, choice = []] = await loadMenus(estateId)
  store.setAppList(applications ?? [])
  const tabs = applications?.length || choice.length ? await buildTabMenus(applications, choice) : []
  setTabMenus(tabs)
  const pendingFields = Object.keys(getOffLinePushData()).length
  const first = firstTab(tabs)
  setActiveTabId(first?.id)
  events.emit(tabBarEvents.upTabBar, {})
  void whenQuiet().then(startChat)
  opening = openFirstTab(first?.pagePath ?? fallbackPage, pendingFields)
  return answer('0', returnEnum.done, info.data)
}

let opening: Promise<void> | undefined

/** Until then the page that asked for the session is still there and can be tapped. */
export const firstTabIsThere = () => opening

/** `undefined` for what could not be loaded. */
const loadMenus = (estateId: string, isShowToast?: SwitchOptions['isShowToast']) =>
  Promise.all([
    getEstateAppList({ estateId }, { isShowToast }).then(
      ({ data }) => data ?? [],
      () => undefined,
    ),
    loadUserNavConfig(isShowToast),
  ])

/** The first menu that is no second module and whose page exists. */
function firstTab(tabs: MenuItem[]): MenuItem | undefined {
  const pages = new Set(pageRoutes())
  return [...tabs, ...store.getAllMenu<MenuItem>()].find(
    ({ id, pagePath }) => id !== 'vrz' && pages.has(pagePath.slice(1)),
  )
}

/** Signs in beside the first tab: chat must not keep anybody from working. */
async function startChat() {
  for (const step of [imLogin, imPostLogin]) await step().catch(error => console.error('chat', error))
}

async function refreshSession() {
  const token = store.getToken()
  const info = await userInfo({ isShowToast: 'none' }).catch(failed)
  // The answer belongs to a session that has ended meanwhile.
  if (token !== store.getToken()) return answer('-1', returnEnum.userFailed)
  const held = await acceptUser(info, false)
  if (held) return held
  const estateId = store.getEstateInfoSync().id
  if (!estateId) return answer(4, returnEnum.noProject, info.data)
  // They did not come when the project was opened.
  if (!Object.keys(store.getRoleInfoSync()).length)
    await getEstateRole({ estateId }, { isShowToast: 'none' }).catch(error => console.error('role', error))
  const [applications, choice] = await loadMenus(estateId, 'none')
  const isCurrent = token === store.getToken() && estateId === store.getEstateInfoSync().id
  if (isCurrent && applications && choice) {
    store.setAppList(applications)
    const codes = new Set(applications.map(({ code }) => code))
    if (store.getAllMenu<MenuItem>().some(({ code }) => !codes.has(code))) {
      setTabMenus(applications.length > 0 ? await buildTabMenus(applications, choice) : [])
      events.emit(tabBarEvents.upTabBar, {})
    }
  }
  return answer('0', returnEnum.refreshed, info.data)
}

/** Switches to the stored project, else to the first enabled one, the current tenant's first. Answers its id or "". */
export async function chooseProject(given?: HttpAnswer<TenantEstateGroup[]>): Promise<string> {
  const tenants = given ?? (await getTenantEstateList().catch(failed))
  if (!isOk(tenants.code)) return ''
  const storedId = String(store.getEstateInfoSync().id ?? '')
  const currentTenant = String(store.getLoginInfoSync().tenant?.id ?? '')
  const isCurrent = (group: TenantEstateGroup) => String(group.tenantId) === currentTenant
  const groups = ((tenants.data ?? []) as TenantEstateGroup[])
    .map(group => ({ ...group, estateList: (group.estateList ?? []).filter(isEnabled) }))
    .filter(group => group.estateList.length > 0)

  const open = async (projectId: string) => isOk((await switchProjectAndRole({ projectId })).code)
  const stored = groups.find(isCurrent)?.estateList.find(({ estateId }) => String(estateId) === storedId)
  if (stored && (await open(stored.estateId))) return stored.estateId
  for (const group of [...groups.filter(isCurrent), ...groups.filter(group => !isCurrent(group))]) {
    if (!isCurrent(group) && !isOk((await switchTenantChecked(group.tenantId))?.code)) continue
    for (const { estateId } of group.estateList) if (await open(estateId)) return estateId
  }
  return ''
}

async function isCampaignRunning() {
  try {
    const { data } = await getCampaignDetail({ isShowToast: 'none', timeout: 3000 })
    const now = Date.now()
    return data?.status === 1 && toTimestampMs(data.startTime) < now && now < toTimestampMs(data.endTime)
  } catch {
    return false
  }
}

const splashPage = '/pages/activity/appIndex'

/** `pendingFields`, for the splash page: the number of fields of the pending push, 0 when none. */
export async function openFirstTab(pagePath: string, pendingFields: number | string) {
  try {
    const linked = JSON.parse(store.getNfcFirstPage()).url
    const mayShowSplash = !isSplashSeen() && pageRoutes().includes(splashPage.slice(1))
    if (mayShowSplash && (await isCampaignRunning())) {
      await relaunch(pageUrl(splashPage, { pagePath, hasOffPD: pendingFields }))
      return
    }
    let moved = await relaunch(linked || pagePath)
    if (!moved.ok && linked) {
      // A link to a page that does not exist must not stand in the way of every login.
      store.setNfcFirstPage({})
      moved = await relaunch(pagePath)
    }
    if (!moved.ok) return console.error('first tab', pagePath, moved.error)
    tabbar.hideTabBarAllRedDot()
    // A badge may have been touched, a push tapped, while the page was still loading.
    const touched = JSON.parse(store.getNfcFirstPage()).url
    if (touched && touched !== linked) await relaunch(touched)
    await replayOfflinePush()
  } catch (error) {
    console.error('first tab', error)
  }
}

const refusals = {
  1: '当前消息没有租户',
  2: '当前消息下租户没有角色',
  3: '当前消息下租户被禁用或者租户下用户被禁用',
}

/** Switches the tenant and tests that the user may work in it. Answers nothing when the server has not moved. */
export async function switchTenantChecked(
  tenantId: string,
  options: SwitchOptions = {},
): Promise<HttpAnswer | undefined> {
  let switched: HttpAnswer | undefined
  try {
    switched = await switchTenant({ tenantId }, options)
    if (!isOk(switched.code)) return switched
    const info = await userInfo()
    if (!isOk(info.code)) return info
    store.setLoginInfoSync(info.data)
    const type = noAccessType(info.data)
    if (!type) return switched
    showToast({ title: refusals[type], icon: 'none' })
    return { code: -1, data: {}, msg: refusals[type] }
  } catch (error) {
    console.error('tenant switch', error)
    return switched && { ...switched, code: '-1' }
  }
}

export interface SessionPlace {
  tenantId: string
  estateId: string
}

const isSame = (a: unknown, b: unknown) => String(a ?? '') === String(b ?? '')

const quiet = { isShowToast: 'none' } as const

/** Compared when the turn has come. A refusal leaves the session where it was. */
async function changePlace({ tenantId, estateId }: SessionPlace, options?: SwitchOptions) {
  const before = store.getEstateInfoSync()
  const isNewTenant = !isSame(tenantId, before.tenantId)
  if (!isNewTenant && isSame(estateId, before.id)) return 'same'
  const moved = isNewTenant ? await switchTenantChecked(tenantId, options) : undefined
  const isOpen =
    (!isNewTenant || isOk(moved?.code)) &&
    (!estateId || isOk((await switchProjectAndRole({ projectId: estateId }, options)).code))
  if (isOpen) return 'changed'
  const { tenantId: oldTenant, id: oldProject } = before
  if (oldTenant && moved) {
    // A change of tenant closes the project on the server.
    await switchTenantChecked(oldTenant, quiet)
    if (oldProject) await switchProjectAndRole({ projectId: oldProject }, quiet)
  }
  return 'refused'
}

/**
 * Moves the session to that tenant and project and leaves the pages alone. `onSwitched` runs within the turn, only
 * when something had to be switched.
 */
export function switchTenantAndProject(
  place: SessionPlace,
  options?: SwitchOptions,
  onSwitched?: () => void,
): Promise<boolean> {
  return takeTurn(async () => {
    const outcome = await changePlace(place, options)
    if (outcome === 'changed') {
      onSwitched?.()
      // The other project has menus of its own.
      void upUserInfo(false)
    }
    return outcome !== 'refused'
  }).catch(error => {
    console.error('project switch', error)
    return false
  })
}

/**
 * The user's own switch: goes on in the other project as after a login, with its menus, on its first tab. Without a
 * project the tenant's first one opens. Answers whether the user is there.
 */
export async function enterProject(place: SessionPlace): Promise<boolean> {
  const outcome = await takeTurn(() => changePlace(place)).catch(error => {
    console.error('project switch', error)
    return 'refused'
  })
  if (outcome !== 'changed') return outcome === 'same'
  // The old tenant's choice of tabs means nothing here.
  store.setSelfMenuIds([])
  store.setOtherMenuIds([])
  const session = await upUserInfo(true, { isProjectOpen: Boolean(place.estateId) })
  const end = session?.customData.returnEnum
  if (end === returnEnum.done || end === returnEnum.held) return true
  // The pages still show the project before; the first page offers to try again.
  await relaunch('/pages/index/index')
  return false
}

function guarded(work: () => void) {
  try {
    work()
  } catch (error) {
    console.error('menus', error)
  }
}

/** Empties every stored and in-memory menu list. */
export function clearMenus() {
  guarded(() => {
    store.clearAllMenu()
    store.clearAppList()
  })
  guarded(() => setMenu([]))
  guarded(() => {
    store.setAllMenu([])
    store.setAppList([])
    store.setSelfMenuIds([])
    store.setOtherMenuIds([])
  })
}
