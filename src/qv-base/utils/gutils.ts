/** Builds the user's tabs from the project's applications, the user's own choice and the menu catalogue. */
import { BaseUrlOem } from '@/config/baseUrl'
import { reportError } from '@/platform/log'
import { GET, isOk, type HttpRequestOptions } from '../http/http'
import { servicePrefixes } from '../http/servicePrefixes'
import { getMenu, setMenu } from './globalData'
import { menuCatalogue, type MenuCode, type MenuItem } from './menuCatalogue'
import { getAllMenu, setAllMenu, setOtherMenuIds, setSelfMenuIds } from './store'

export { menuCatalogue, type MenuCode, type MenuItem } from './menuCatalogue'

/** Tabs, recent projects and workbench pins live under this service. */
export const appConfigPrefix = servicePrefixes.SAAS

export interface AppListEntry {
  code: string
  name?: string
  /** `type` 1 is the normal icon, 2 the selected one. */
  appIcons?: { type: number; url: string }[]
}

export interface AppSortCfg {
  code: string
  sort: number
}

const tabLimit = 4

/** The user's choice of tabs; `undefined` when it could not be loaded, so that a refresh can keep what there is. */
export async function loadUserNavConfig(
  isShowToast?: HttpRequestOptions['isShowToast'],
): Promise<AppSortCfg[] | undefined> {
  try {
    const { code, data } = await GET<{ appSortCfgs?: AppSortCfg[] }>({
      url: `${appConfigPrefix}/app-user-nav-cfg`,
      isShowToast,
    })
    return isOk(code) ? (data?.appSortCfgs ?? []) : undefined
  } catch (error) {
    reportError('tab configuration', error)
    return undefined
  }
}

export const getUserNavConfig = async () => (await loadUserNavConfig()) ?? []

export function mergeMenuIcons(entry: AppListEntry, menu: MenuItem) {
  const icons = Array.isArray(entry.appIcons) ? entry.appIcons : []
  const urlOf = (type: number) => icons.find(icon => icon.type === type)?.url
  return {
    fallbackIconPath: menu.iconPath,
    fallbackSelectedIconPath: menu.selectedIconPath,
    iconPath: urlOf(1) || menu.iconPath,
    selectedIconPath: urlOf(2) || menu.selectedIconPath,
  }
}

const isKnown = (code: string): code is MenuCode => Object.hasOwn(menuCatalogue, code)

/** The codes of the tabs: the user's own choice as far as the project offers it, else the first four applications. */
function tabCodes(list: AppListEntry[], config: AppSortCfg[]): MenuCode[] {
  const offered = new Set(list.map(entry => entry.code))
  const pick = (codes: string[]) => [...new Set(codes)].filter(isKnown)
  const chosen = pick(config.map(({ code }) => code).filter(code => offered.has(code)))
  return chosen.length > 0 ? chosen : pick([...offered]).slice(0, tabLimit)
}

/** Returns the tabs ("more" last) and stores all menus with the ids of tabs and "more" menus. Never rejects. */
export async function buildTabMenus(
  appList: AppListEntry[] = [],
  sortCfgs: AppSortCfg[] = [],
): Promise<MenuItem[]> {
  const tabs: MenuItem[] = []
  try {
    const list = Array.isArray(appList) ? appList : []
    const tabIds = tabCodes(list, Array.isArray(sortCfgs) ? sortCfgs : []).map(code => menuCatalogue[code].id)
    const isPrimary = BaseUrlOem.sourcePlatform === BaseUrlOem.primaryAppId
    const all: MenuItem[] = []
    const otherIds: string[] = []
    for (const entry of list) {
      if (!isKnown(entry.code)) continue
      const known = menuCatalogue[entry.code]
      const menu = { ...known, ...mergeMenuIcons(entry, known) }
      if (isPrimary) menu.text = entry.name ?? ''
      all.push(menu)
      if (tabIds.includes(menu.id)) tabs.push(menu)
      else otherIds.push(menu.id)
    }
    all.push(menuCatalogue.more)
    tabs.push(menuCatalogue.more)
    setOtherMenuIds(otherIds)
    setSelfMenuIds(tabIds)
    setAllMenu(all)
  } catch (error) {
    reportError('tab menus', error)
  }
  return tabs
}

export const setTabMenus = (menus: MenuItem[] = []) => setMenu(menus)
export const getTabMenus = (): MenuItem[] => getMenu()

export function getAllMenus(): MenuItem[] {
  try {
    return getAllMenu<MenuItem>()
  } catch (error) {
    reportError('menus', error)
    return []
  }
}

export const checkLocalApplicationPermissionByCode = (code: string) =>
  getAllMenus().some(menu => menu.code === code)
