/** The module's tabs, and the moves between them. A switch never makes the page stack grow. */
import { reportError } from '@/platform/log'
import { goBack, type Moved, pageStack, relaunch, replacePage } from '@/platform/pages'
import type { MenuEntry } from './storage'
import {
  generateTabbarByRole,
  isSameTabPage,
  normaliseStatisticsPath,
  parseTabPath,
  tabRouteOf,
} from './tabPaths'

/**
 * A menu entry made ready for display. Open pages are compared with `cleanPath`, while
 * `defaultUrl` is what gets opened.
 */
export interface TabbarItem extends MenuEntry {
  cleanPath: string
  defaultUrl: string
  /** Its position among all tabs, hidden ones included. */
  index: number
  /** Empty, "dot", or a short text. */
  badge: string
  visible: boolean
  iconPath: string
  selectedIconPath: string
}

export interface TabbarState {
  tabbar: TabbarItem[]
  /** Positions count the visible tabs only. */
  currentIndex: number
  visibleTabs: TabbarItem[]
  isVisible: boolean
}

type Listener = (state: TabbarState) => void

const iconUrl = (name?: string) => (name ? `/static/vorenza/tabbar/${name}.png` : '')

/**
 * A tab is visible unless its entry says `visible: false`. Without a selected icon of its own, an
 * entry with the icon `home` gets `home_select.png`. Badges start empty, so setting the tabs anew
 * drops them.
 */
function toTabbarItem(entry: MenuEntry, index: number): TabbarItem {
  const pagePath = normaliseStatisticsPath(entry.pagePath)
  const { cleanPath, url } = parseTabPath(pagePath)
  return {
    ...entry,
    pagePath,
    cleanPath,
    defaultUrl: url,
    index,
    badge: '',
    visible: entry.visible !== false,
    iconPath: iconUrl(entry.iconPath),
    selectedIconPath: iconUrl(entry.selectedIconPath || (entry.iconPath && `${entry.iconPath}_select`)),
  }
}

/**
 * Holds the tabs, the current position and whether the bar is shown, and notifies its listeners
 * when one of them is set. Members written as arrow functions keep their `this` when passed on
 * alone, as `isTabPage` is in `resetUni`; the ordinary methods have to be called on the manager.
 */
export class CustomTabbarManager {
  private currentTabbar: TabbarItem[] = []
  private currentIndex = 0
  private isVisible = true
  private listeners = new Set<Listener>()

  /**
   * The tabs are the manager's own objects, not copies. `change` alters them in place, so
   * comparing them with those of an earlier state shows no difference.
   */
  getState = (): TabbarState => ({
    tabbar: this.currentTabbar,
    currentIndex: this.currentIndex,
    visibleTabs: this.getVisibleTabs(),
    isVisible: this.isVisible,
  })
  getVisibleTabs = () => this.currentTabbar.filter(tab => tab.visible)
  getIndexByPagePath = (path: string) =>
    this.getVisibleTabs().findIndex(tab => isSameTabPage(tab.cleanPath, path))
  /**
   * Hidden tabs count here, unlike in `getIndexByPagePath`. The first check keeps an entry without
   * a path from matching an empty route.
   */
  isTabPage = (path: string) =>
    this.currentTabbar.some(tab => tab.cleanPath && tab.cleanPath === tabRouteOf(path))

  addListener = (listener: Listener) => void this.listeners.add(listener)
  removeListener = (listener: Listener) => void this.listeners.delete(listener)

  private notifyChange() {
    for (const listener of this.listeners) {
      // A listener that throws is reported and does not keep the later ones from being told.
      try {
        listener(this.getState())
      } catch (error) {
        reportError('Tabbar listener', error)
      }
    }
  }

  /**
   * Also brings back a hidden bar. `currentIndex` is left alone until the next switch or sync.
   */
  setTabbar(menus: MenuEntry[] = []) {
    this.currentTabbar = menus.map(toTabbarItem)
    this.showTabbar()
  }

  setTabbarByRole(roleKey: string, menus: MenuEntry[] = []) {
    this.setTabbar(generateTabbarByRole(roleKey, menus))
  }

  setCurrentIndex(index: number) {
    this.currentIndex = index
    this.notifyChange()
  }

  /** Follows moves that did not go through the manager, such as the back button. */
  syncCurrentIndex() {
    const index = this.getIndexByPagePath(pageStack().at(-1)?.route ?? '')
    // A page that is no visible tab gives -1, and the last tab stays marked.
    if (index >= 0) this.setCurrentIndex(index)
  }

  private change(tab: TabbarItem | undefined, changes: Partial<TabbarItem>) {
    // A position without a tab changes nothing and notifies nobody.
    if (!tab) return
    Object.assign(tab, changes)
    this.notifyChange()
  }
  setBadge = (index: number, badge: string) => this.change(this.getVisibleTabs()[index], { badge })
  removeBadge = (index: number) => this.setBadge(index, '')
  /** Unlike the other positions, this one counts hidden tabs too. */
  setTabVisible = (index: number, visible: boolean) => this.change(this.currentTabbar[index], { visible })

  showTabbar() {
    this.isVisible = true
    this.notifyChange()
  }

  hideTabbar() {
    this.isVisible = false
    this.notifyChange()
  }

  /** `force` closes all pages, even when the tab is open already. Rejects when the move fails. */
  async switchTab(index: number, force = false): Promise<void> {
    const tab = this.getVisibleTabs()[index]
    if (!tab) throw new Error('Tab index out of range')
    if (!tab.cleanPath) throw new Error('Invalid page path')
    // `navigateToTab` returns undefined when the tab is already on top. Nothing moves then, but
    // the index is still set below.
    const moved = await (force ? relaunch(tab.defaultUrl) : this.navigateToTab(tab))
    // Thrown before the index is set, so a failed move leaves the old tab marked.
    if (moved && !moved.ok) throw moved.error
    this.setCurrentIndex(index)
  }

  async switchTabByPath(path: string): Promise<void> {
    const index = this.getIndexByPagePath(path)
    if (index < 0) throw new Error('Page not found in tabbar')
    await this.switchTab(index)
  }

  private navigateToTab({ cleanPath, defaultUrl }: TabbarItem): Promise<Moved> | undefined {
    const routes = pageStack().map(page => page.route)
    const top = routes.at(-1) ?? ''
    if (top === cleanPath) return undefined
    // Goes back to the tab page that is already open and closes those above it. For the stack `b x
    // x` that is 3 - 1 - 0 = 2 steps.
    if (routes.includes(cleanPath)) return goBack(routes.length - 1 - routes.indexOf(cleanPath))
    // Replacing exchanges only the top page, so it is kept for a top page that is itself a tab,
    // with at most five pages open. `x x x x a` is replaced; one more page, or a top page that is
    // no tab as in `a x`, leads to a relaunch.
    return routes.length <= 5 && this.isTabPage(top) ? replacePage(defaultUrl) : relaunch(defaultUrl)
  }

  /** Starts afresh on the first tab once more than eight pages are open. */
  async cleanPageStack(): Promise<void> {
    // Nine open pages trigger this, eight do not. Without a visible tab it does nothing, since
    // `switchTab` would reject.
    if (pageStack().length > 8 && this.getVisibleTabs().length) await this.switchTab(0, true)
  }
}

/**
 * The shared instance, which `resetUni` connects to the page host; tabs and listeners set on it
 * hold for all who import it.
 */
export const customTabbar = new CustomTabbarManager()
