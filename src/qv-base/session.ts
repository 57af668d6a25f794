/** Builds the session after a login, keeps it fresh, and moves it to another tenant or project. */
import { whenQuiet } from '@/platform/app'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { loadRoutes, openPage, pageUrl, relaunch, replacePage } from '@/platform/pages'
import { topRoute } from './appOnePages'
import { feature, type ClosingOptions } from './features'
import { firstTab, isSplashDue, openFirstTab, showSplash } from './firstTab'
import { isOk, type HttpAnswer } from './http/http'
import {
  getEstateAppList,
  getEstateRole,
  getTenantEstateList,
  type SwitchOptions,
  type TenantEstateGroup,
} from './http/interfaces/project'
import { userInfo, type UserInfo } from './http/interfaces/saas'
import {
  changePlace,
  chooseProject,
  failed,
  isEnabled,
  isHere,
  noAccessType,
  type SessionPlace,
} from './places'
import { takeTurn, turnsEnded } from './turns'
import { getOffLinePushData, setActiveTabId, setMenu, tabBarEvents } from './utils/globalData'
import { buildTabMenus, loadUserNavConfig, menuCatalogue, setTabMenus } from './utils/gutils'
import * as store from './utils/store'
import { imLogin, imPostLogin } from './utils/tim'
import { watermark } from './utils/watermark'

export type { TenantEstateGroup } from './http/interfaces/project'
export { fetchFirstTab, openFirstTab } from './firstTab'
export { chooseProject, noAccessType, switchTenantChecked, type SessionPlace } from './places'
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

/** Where a new password is demanded. */
export const resetPage = 'qv-base/pages/login/forceResetPwd'

export interface SessionOptions {
  skipResetPageGuard?: boolean
  /** The stored project has just been opened and needs no choice. */
  isProjectOpen?: boolean
  /** The stored first tab is on show already: the pages stay unless the flow ends somewhere else. */
  shownTab?: string
  /** Another page opens above the first tab, so the campaign waits for the next start. */
  skipsSplash?: boolean
  /** Nobody waits for this attempt: it shows no toast when the server doesn't answer. */
  isQuiet?: boolean
}

/** Full mode ends on the first tab; refresh mode renews the session and leaves the pages alone. Never rejects. */
export async function upUserInfo(
  isFull = true,
  options: SessionOptions = {},
): Promise<SessionAnswer | undefined> {
  try {
    return await (isFull ? takeTurn(() => buildSession(options)) : refreshSession())
  } catch (error) {
    reportError('session', error)
    return undefined
  }
}

const answer = (
  code: number | string,
  outcome: SessionAnswer['customData']['returnEnum'],
  data?: UserInfo,
): SessionAnswer => ({ code, data, customData: { returnEnum: outcome } })

/** Stores the user record; answers what keeps the user from working, if anything does. */
async function acceptUser(
  info: HttpAnswer<UserInfo>,
  { skipResetPageGuard, shownTab, isBackground = false }: SessionOptions & { isBackground?: boolean } = {},
) {
  // The user is at work and expects nothing of the kind.
  const leave = (move: () => Promise<{ ok: boolean }>) =>
    isBackground ? closingAll(async () => (await move()).ok) : move()
  if (!isOk(info.code)) return answer(info.code, returnEnum.userFailed, info.data)
  store.setLoginInfoSync(info.data)
  // It names the day, by the server's clock.
  void watermark.refresh()
  const isOnResetPage = topRoute() === resetPage
  if (!isOnResetPage && info.data.userinfo?.forceChangePwd) {
    const url = `/${resetPage}`
    await leave(async () => {
      const moved = shownTab ? undefined : await replacePage(url)
      return moved?.ok ? moved : relaunch(url)
    })
    return answer(info.code, returnEnum.held, info.data)
  }
  if (isOnResetPage && !skipResetPageGuard) return answer(info.code, returnEnum.held, info.data)
  const type = noAccessType(info.data)
  if (!type) return undefined
  await leave(() => {
    store.clearStorage()
    store.setDelMoreCountSync(0)
    return (shownTab ? relaunch : openPage)(pageUrl('/qv-base/pages/noAuth/noAuth', { type }))
  })
  return answer(info.code, returnEnum.held, info.data)
}

async function buildSession(options: SessionOptions) {
  const { isProjectOpen, shownTab, skipsSplash } = options
  const toasts = { isShowToast: options.isQuiet ? 'none' : 'error' } as const
  const [info, tenants] = await Promise.all([userInfo(toasts), getTenantEstateList({}, toasts)]).catch(() => [
    failed(),
    failed(),
  ])
  const held = await acceptUser(info, { ...options, isBackground: Boolean(shownTab) })
  if (held) return held

  const storedProject = store.getEstateInfoSync().id
  // The menus needn't wait for the user's role in the project, nor the first tab for the campaign.
  let menus: ReturnType<typeof loadMenus> | undefined
  let splash = skipsSplash ? Promise.resolve(false) : undefined
  const begin = (projectId: string) => {
    menus = loadMenus(projectId)
    splash ??= isSplashDue()
  }
  let keepsPages = false
  /** What was entered belongs to the project that no longer opens. */
  const mayChange = async () => !shownTab || !(keepsPages = (await feature('forms')?.mayCloseAll()) === false)
  const estateId =
    (isProjectOpen && store.getEstateInfoSync().id) || (await chooseProject(tenants, begin, mayChange))
  if (keepsPages) return answer('0', returnEnum.refreshed, info.data)
  if (!estateId) {
    const groups: TenantEstateGroup[] = tenants.data ?? []
    if (isOk(tenants.code) && !groups.some(group => group.estateList?.some(isEnabled)))
      showToast({ title: '暂无可访问项目', icon: 'none' })
    return answer(4, returnEnum.noProject, info.data)
  }
  if (!storedProject && store.isUserLoginAndEstateReady())
    whenQuiet()
      .then(() => feature('recordingSync')?.requestRecordingSync('login-estate-ready'))
      .catch(error => reportError('badge sync', error))

  const isSameProject = String(storedProject) === String(estateId)
  const [[applications, chosen]] = await Promise.all([menus ?? loadMenus(estateId), loadRoutes()])
  // The tabs on show stay when the new ones did not come.
  if (shownTab && isSameProject && !(applications && chosen))
    return answer('0', returnEnum.refreshed, info.data)
  const choice = chosen ?? []
  store.setAppList(applications ?? [])
  const tabs = applications?.length || choice.length ? await buildTabMenus(applications, choice) : []
  setTabMenus(tabs)
  const pendingFields = Object.keys(getOffLinePushData()).length
  const { id, pagePath } = firstTab(tabs) ?? menuCatalogue.workbench
  // Somebody who has opened a page or entered something meanwhile sees the new tab, or the campaign, at the next start.
  const isIdle = async () => !(await feature('forms')?.hasInput()) && `/${topRoute()}` === shownTab
  const mayClose = shownTab && isSameProject ? isIdle : undefined
  const stays = mayClose && (shownTab === pagePath || !(await mayClose()))
  if (!stays) setActiveTabId(id)
  events.emit(tabBarEvents.upTabBar, {})
  void whenQuiet().then(startChat)
  // The user would have no tabs until the next login.
  if (!applications) void whenQuiet().then(() => upUserInfo(false))
  opening = (stays ? showSplash : openFirstTab)(pagePath, pendingFields, { mayClose, splash })
  return answer('0', returnEnum.done, info.data)
}

let opening: Promise<unknown> | undefined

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

/** Signs in beside the first tab: chat must not keep anybody from working. */
async function startChat() {
  for (const step of [imLogin, imPostLogin]) await step().catch(error => reportError('chat', error))
}

/** Changes when somebody else signs in, and with the tenant and the project. */
const sessionKey = () =>
  [store.getToken(), store.getLoginInfoSync().tenant?.id, store.getEstateInfoSync().id].join()

async function refreshSession() {
  const keyBefore = sessionKey()
  const info = await userInfo({ isShowToast: 'none' }).catch(failed)
  // The session has ended or moved on meanwhile.
  if (keyBefore !== sessionKey()) return answer('-1', returnEnum.userFailed)
  const held = await acceptUser(info, { isBackground: true })
  if (held) return held
  const estateId = store.getEstateInfoSync().id
  if (!estateId) return answer(4, returnEnum.noProject, info.data)
  const key = sessionKey()
  const [[applications, choice]] = await Promise.all([
    loadMenus(estateId, 'none'),
    getEstateRole({ estateId }, { isShowToast: 'none' }).catch(error => reportError('role', error)),
  ])
  if (key === sessionKey() && applications && choice) {
    store.setAppList(applications)
    setTabMenus(applications.length > 0 ? await buildTabMenus(applications, choice) : [])
    events.emit(tabBarEvents.upTabBar, {})
  }
  return answer('0', returnEnum.refreshed, info.data)
}

/**
 * For work that closes all pages. Resolves to false when the user keeps what was entered. From that question on nothing
 * more can be entered. Running saves end first, unless they may go on because project and account stay.
 */
export const closingAll = (work: () => Promise<boolean>, options?: ClosingOptions): Promise<boolean> =>
  masked('', async () => (await feature('forms')?.mayCloseAll(options)) !== false && work(), {
    everywhere: true,
  })

interface EnterOptions extends SwitchOptions {
  /** The caller opens a page there. */
  opensPage?: boolean
  /** Asked right before the switch: false when the user has chosen something else meanwhile. */
  isWanted?(): boolean
}

/**
 * The user's own switch: goes on in the other project as after a login, with its menus, on its first tab. Without a
 * project the tenant's first one opens. Returns whether the user is there.
 */
export async function enterProject(place: SessionPlace, options?: EnterOptions): Promise<boolean> {
  await turnsEnded()
  if (isHere(place)) return true
  // The pages that close belong to the project before: their saves and their input must not end up in the new one.
  return closingAll(async () => (await feature('reviews')?.sendRunning()) !== false && moveTo(place, options))
}

async function moveTo(
  place: SessionPlace,
  { opensPage, isWanted = () => true, ...options }: EnterOptions = {},
): Promise<boolean> {
  const change = async () => (isWanted() ? changePlace(place, options) : 'refused')
  const outcome = await takeTurn(change).catch(error => {
    reportError('project switch', error)
    return 'refused'
  })
  if (outcome === 'same' || outcome === 'refused') return outcome === 'same'
  if (outcome === 'changed') {
    // The old tenant's choice of tabs means nothing here.
    store.setSelfMenuIds([])
    store.setOtherMenuIds([])
    const session = await upUserInfo(true, {
      isProjectOpen: Boolean(place.estateId),
      skipsSplash: opensPage,
    })
    const end = session?.customData.returnEnum
    if (end === returnEnum.done) await firstTabIsThere()
    // The page that denies access has ended the session.
    if (end === returnEnum.done || end === returnEnum.held) return Boolean(store.getToken())
  }
  // The pages may belong to another project than the session; the first page builds it again.
  await relaunch('/pages/index/index')
  return false
}

function guarded(work: () => void) {
  try {
    work()
  } catch (error) {
    reportError('menus', error)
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
