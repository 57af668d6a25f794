/** Paths of the tab pages, and the tabs that each kind of role has by default. */
import type { MenuEntry } from './storage'

const vrz = 'qvapp-vrz/qvappPage'
const statisticsPage = `${vrz}/managerpages/newStatistical/index`
const olderStatisticsPages = [
  `${vrz}/managerpages/statistical/index`,
  `${vrz}/adminPages/dataExhibition/index`,
]

/**
 * Turns a missing or non-string path into an empty string, so the exported helpers accept
 * `unknown` without throwing.
 */
const asText = (path: unknown) => (typeof path === 'string' ? path : '')
const stripLeadingSlash = (path: unknown) => asText(path).replace(/^\//, '')

/**
 * Takes a path with or without its leading slash: '/a/b?x=1' gives cleanPath 'a/b', query 'x=1'
 * and url '/a/b?x=1'. An empty path gives an empty url, not '/'. Text after a second '?' is
 * dropped.
 */
export function parseTabPath(path: unknown) {
  const [before, after = ''] = asText(path).split('?')
  const cleanPath = stripLeadingSlash(before)
  const query = after.trim()
  return { cleanPath, query, url: cleanPath && `/${cleanPath}${query && `?${query}`}` }
}

/** The two older statistics pages are always replaced by the new one. */
export function normaliseStatisticsPath(path: unknown): string {
  const { cleanPath } = parseTabPath(path)
  // The comparison ignores slash and query, but the replacement works on the original text, so
  // both survive the change of page.
  return olderStatisticsPages.includes(cleanPath)
    ? asText(path).replace(cleanPath, statisticsPage)
    : asText(path)
}

export const tabRouteOf = (path: unknown) => parseTabPath(normaliseStatisticsPath(path)).cleanPath
/**
 * Ignores the query and treats old and new statistics pages as one. Two missing paths count as the
 * same page, since both become empty strings.
 */
export const isSameTabPage = (a: unknown, b: unknown) => tabRouteOf(a) === tabRouteOf(b)

type Tab = [pagePath: string, text: string, iconPath: string]
const mine: Tab = ['vorenza/qv-base/pages/mine/index', '我的', 'mine']
const marketing = 'qvapp-marketing/marketingPages'
const desk = 'qvapp-reception/receptionPages'

const roleTabs: Record<string, Tab[]> = {
  consultant: [
    [`${vrz}/pages/home/index`, '首页', 'home'],
    [`${vrz}/pages/clues/index`, '线索', 'clues'],
    [`${vrz}/pages/customer/index`, '客户', 'customer'],
    [`${vrz}/pages/dataBoard/dataBoard`, '数据', 'data'],
    mine,
  ],
  manager: [
    [`${vrz}/managerpages/home/index`, '首页', 'home'],
    [`${vrz}/managerpages/customer/index`, '客户', 'customer'],
    [statisticsPage, '统计', 'stats'],
    [`${vrz}/managerpages/managerList/index`, '团队', 'team'],
    mine,
  ],
  marketing: [
    [`${marketing}/customer/index`, '客户', 'customer'],
    [`${marketing}/customerRecommend/index`, '推荐', 'recommend'],
    [`${marketing}/myTeam/index`, '团队', 'team'],
    [`${marketing}/statistics/index`, '统计', 'stats'],
    mine,
  ],
  reception: [
    [`${desk}/visitorRegister/index`, '来访登记', 'register'],
    [`${desk}/visitorOrder/reception`, '接访单', 'order'],
    [`${desk}/codeToCheckIn/checkInList`, '签到表', 'checkin'],
    mine,
  ],
}

/** The role's tabs; a menu keeps only those it shows and appends its own further tab pages. */
export function generateTabbarByRole(roleKey: string, menus: MenuEntry[] = []): MenuEntry[] {
  // An unknown role gets an empty list. The objects are built anew for each call, so a caller that
  // changes them leaves `roleTabs` as it was.
  const table = (roleTabs[roleKey] ?? []).map(([pagePath, text, iconPath]) => ({ pagePath, text, iconPath }))
  // Without menus the role's defaults stand; with menus that are all hidden the result is empty.
  if (!menus.length) return table
  const shown = menus.filter(menu => menu.visible)
  const tabs: MenuEntry[] = table.filter(tab =>
    shown.some(menu => isSameTabPage(menu.pagePath, tab.pagePath)),
  )
  // Compares with `tabs` while it grows, so a page that the menu lists twice is added once.
  for (const { pagePath, isTabbar, text, name, iconPath } of shown)
    if (isTabbar && !tabs.some(tab => isSameTabPage(tab.pagePath, pagePath)))
      tabs.push({
        pagePath: stripLeadingSlash(normaliseStatisticsPath(pagePath)),
        text: text || name,
        iconPath: iconPath || 'default',
      })
  return tabs
}
