import type { MenuItem } from '@/qv-base/utils/menuCatalogue'
import { deepClone } from '@/utils/deepClone'

/** A tab may stand for "back to the top" for a while. */
export type Tab = MenuItem & { toTop?: boolean }

const lower = (text: unknown) => String(text ?? '').toLowerCase()
const isAssistant = ({ id, code, pagePath, customerTag }: Tab) =>
  id === 'ai' ||
  pagePath?.includes('/qvapp-resources/ai/agent') ||
  ['APP_RESOURCES_AI', 'APP_AI', 'AI'].includes(code) ||
  lower(customerTag) === 'ai'
const isKnowledgeBase = ({ id, code, pagePath, customerTag }: Tab) =>
  id === 'resources' ||
  code === 'APP_RESOURCES' ||
  lower(customerTag) === 'resources' ||
  !!pagePath?.includes('/qvapp-resources/resources')

const knowledgeBase: Tab = {
  id: 'resources',
  code: 'APP_RESOURCES',
  pagePath: '/qvapp-resources/resources/index',
  visible: true,
  text: '知识库',
  contentType: 'page',
  pageType: 'application',
  iconPath: '/static/tabbar/nav-ziyuan_default@2x.png',
  selectedIconPath: '/static/tabbar/nav-ziyuan_select@2x.png',
}

/** What the bar draws: no assistant, and the knowledge base as the user's menus know it. */
export function drawnTabs(tabs: readonly Tab[], allMenus: readonly Tab[]): Tab[] {
  return tabs
    .filter(tab => !isAssistant(tab))
    .map(tab => {
      if (!isKnowledgeBase(tab)) return tab
      const source = deepClone(allMenus.find(isKnowledgeBase) ?? knowledgeBase)
      const first = (key: 'pagePath' | 'iconPath' | 'selectedIconPath') =>
        source[key] || tab[key] || knowledgeBase[key]
      return {
        ...tab,
        ...source,
        pagePath: first('pagePath'),
        iconPath: first('iconPath'),
        selectedIconPath: first('selectedIconPath'),
      }
    })
}

/** The menus of the "more" panel, in the stored order; without one, all that are no tabs. */
export function otherMenus(all: readonly Tab[], tabs: readonly Tab[], storedIds: readonly string[]): Tab[] {
  if (storedIds.length) return storedIds.flatMap(id => all.filter(menu => menu.id === id))
  return all.filter(menu => !tabs.some(tab => tab.id === menu.id))
}

const tabLimit = 4
type TabListKey = 'editTabbar' | 'editOtherTabs'
export type TabLists = Record<TabListKey, Tab[]>
export interface TabMove {
  oldKey?: string
  newKey?: string
  action: 'sort' | 'remove'
  oldIndex: number
  newIndex: number
}

/** The two lists after a drag; a fifth tab pushes the last one back to the panel. */
export function listsAfterMove(
  lists: TabLists,
  { oldKey, newKey, action, oldIndex, newIndex }: TabMove,
): TabLists {
  if (!oldKey || !newKey || !(oldKey in lists) || !(newKey in lists)) return lists
  const next: TabLists = { editTabbar: [...lists.editTabbar], editOtherTabs: [...lists.editOtherTabs] }
  const [source, target] = [next[oldKey as TabListKey], next[newKey as TabListKey]]
  const [item] = source.splice(oldIndex, 1)
  if (!item) return lists
  if (action === 'remove' && newKey === 'editTabbar' && target.length >= tabLimit)
    source.unshift(target.pop()!)
  target.splice(newIndex, 0, item)
  return next
}
