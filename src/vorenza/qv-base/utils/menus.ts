/** Builds the tab bar from the session's menu. */
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { logNote, reportError } from '@/platform/log'
import { fetchPage, pageRoutes, relaunch } from '@/platform/pages'
import { abutmentApi } from '../api/account'
import { customTabbar } from './customTabbarManager'
import { getSessionUser, setExtConfig, switchByAppNameTag } from './gutils'
import { watchPushClick } from './pushJump'
import { subAppRoutes } from './routes'
import { getAuthConfig, type MenuEntry, subAppSlots } from './storage'
import { normaliseStatisticsPath } from './tabPaths'

declare module '@/platform/events' {
  interface Events {
    showCustomTabbar: { tabbarList: MenuEntry[]; skipHomeJump: boolean }
    setBarAfter: undefined
    /** A tab page of the module shows. */
    pageShow: undefined
  }
}

const normaliseMenuPaths = (menus: unknown): MenuEntry[] =>
  Array.isArray(menus)
    ? menus.map(menu => ({ ...menu, pagePath: normaliseStatisticsPath(menu?.pagePath) }))
    : []

const isMenuPageRegistered = ({ visible, pagePath }: MenuEntry) =>
  !!visible && pageRoutes().some(route => `/${route}` === pagePath.split('?')[0])

/** Downloads the last session's first tab, which a new session most likely opens too. */
export function fetchFirstTab(): void {
  const first = normaliseMenuPaths(getAuthConfig().menu).find(isMenuPageRegistered)
  if (first) fetchPage(first.pagePath)
}

/** Fills the bar and moves nothing. Returns the tabs; none when no entry has a page. */
export function fillTabbar(menus: unknown): MenuEntry[] {
  const all = normaliseMenuPaths(menus)
  const tabs = all.filter(isMenuPageRegistered)
  if (tabs.length < all.length)
    logNote(
      'menus without a tab',
      all.filter(menu => !tabs.includes(menu)),
    )
  if (!tabs.length) return tabs
  customTabbar.setTabbar(tabs)
  subAppSlots.tabbarReady = true
  return tabs
}

/** Sets the bar and, unless the current page must stay, opens the first tab. Resolves to whether it is set. */
async function setCustomTabbar(menus: unknown, skipHomeJump = false): Promise<boolean> {
  if (!Array.isArray(menus)) return false
  try {
    const tabbarList = fillTabbar(menus)
    if (!tabbarList.length) {
      await switchByAppNameTag(() => relaunch(subAppRoutes.login))
      return false
    }
    events.emit('showCustomTabbar', { tabbarList, skipHomeJump })
    if (!skipHomeJump) await customTabbar.switchTab(0, true).catch(error => reportError('first tab', error))
    setTimeout(() => events.emit('setBarAfter'), skipHomeJump ? 100 : 500)
    void watchPushClick()
    return true
  } catch (error) {
    reportError('tab bar', error)
    showToast('菜单设置失败')
    return false
  }
}

/** Keeps the app's ids of the current project for jumps out of the module. */
export async function fetchPankeConfig(): Promise<void> {
  const { tenantId, currentEstateId: estateId } = getSessionUser()
  if (!estateId) return
  try {
    const { data } = await abutmentApi.getPankeConfig({ tenantId, estateId })
    setExtConfig(data ?? {})
  } catch (error) {
    reportError('project configuration', error)
  }
}

export async function setSubAppMenus(menus: MenuEntry[] | undefined, skipHomeJump = false): Promise<boolean> {
  if (!menus?.length) {
    await relaunch(subAppRoutes.login)
    showToast('请检查tabbbar')
    return false
  }
  const isSet = setCustomTabbar(menus, skipHomeJump)
  void fetchPankeConfig()
  return isSet
}
