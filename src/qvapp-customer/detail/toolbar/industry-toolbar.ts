/** The toolbar as the server arranges it for a trade. */
import { hostPicture } from '@/utils/pictures'
import { limitVisible } from './DynamicMenuManager'
import type { ToolbarMenu } from './menus'

export interface ToolbarConfigItem {
  code: string
  name?: string
  title?: string
  icon?: string
  bg?: string
  color?: string
  /** true, "true", 1 and "1": shown. */
  isShow?: boolean | number | string
  /**
   * Missing or non-numeric values count as 0 and so come before positive ones.
   */
  sort?: number | string
}

/**
 * Partial, because a trade may have no table; lookups go through ?. and then yield undefined.
 */
type ByIndustry<T> = Partial<Record<number, Record<string, T>>>

const beauty = 4
const picture = (name: string) => hostPicture(`/vazaviv/vorane/customer-detail-icons/${name}.svg`)

/** From the server's code, without case and separators, to the menu's type. */
export const industryToolbarCodes: ByIndustry<string> = {
  [beauty]: {
    beautyplan: 'beauty-plan',
    bindrecording: 'bind',
    customersensitivepoint: 'customerPainPoint',
    viewrecording: 'check',
    dealanalysis: 'deal-analysis',
    specialvisit: 'visiting',
  },
}

const blue = { bg: '#F0F5FF', color: '#4A88FF' }
/**
 * The look of a menu that has to be made anew. The item's own icon and colours win over it, and a
 * type without an entry gets empty strings.
 */
export const industryToolbarStyles: ByIndustry<Pick<ToolbarMenu, 'icon' | 'bg' | 'color'>> = {
  [beauty]: {
    'beauty-plan': { icon: picture('beauty-plan'), ...blue },
    'deal-analysis': { icon: picture('deal-analysis'), ...blue },
    bind: { icon: 'i-hlv-bangdin', ...blue },
    check: { icon: 'i-hlv-chakan', bg: '#F9F2FF', color: '#A567F2' },
    customerPainPoint: { icon: 'i-hlv-user-tag-fill', bg: '#FFF8ED', color: '#FE9F0C' },
  },
}

/**
 * These win over both the server's name and the known menu's title. They are looked up by the
 * menu's final type, so they also apply to a menu that was found by its plain code or title.
 */
export const industryToolbarTitles: ByIndustry<string> = {
  [beauty]: {
    'beauty-plan': '变美计划',
    'deal-analysis': '成交分析',
    visitorOrder: '开始接待',
    'qv-cus-start-reception': '开始接待',
    customerPainPoint: '客户关注',
    portrait: '快捷汇报',
    chooseCollaborator: '邀请协作',
    remark: '备忘提醒',
    plate: '盘客记录',
    bind: '绑定录音',
    check: '查看录音',
    visiting: '特殊来访',
    'qv-cus-predict': '客户预测',
  },
}

/**
 * The braces stay in the address as they are; buildToolbarMenus marks such menus with
 * isToolbarRoute.
 */
const consultation = (page: string) =>
  `/qvapp-lunex-card/pages/consultation/${page}?customerId={cfg_customerId}&source=customer`
const visits = (type: string) => `/qvapp-aicard/customer-list/index?type=${type}&cusId={cfg_customerId}`
export const industryToolbarRoutes: ByIndustry<string> = {
  [beauty]: {
    'beauty-plan': consultation('plan/detail'),
    customerPainPoint: consultation('focus/index'),
    bind: visits('bind'),
    check: visits('check'),
    'deal-analysis': consultation('deal-analysis/index'),
  },
}

/**
 * viewRecording, view_recording and view-recording all become viewrecording, so the keys of
 * industryToolbarCodes must be lower case without separators.
 */
const normalized = (code: string) =>
  code
    .replace(/([a-z])([A-Z])/g, '$1-$2')
    .replace(/[_\s-]/g, '')
    .toLowerCase()
const withoutBlanks = (text = '') => text.replace(/\s/g, '')

/** The items that are shown, in their order. */
export const shownItems = (items: readonly ToolbarConfigItem[]) =>
  items
    .filter(({ code, isShow }) => code && [true, 'true', 1, '1'].includes(isShow as any))
    .sort((a, b) => (Number(a.sort) || 0) - (Number(b.sort) || 0))

/** The configured menus, made from the menus that the toolbar knows; what is unknown is left out. */
export function buildToolbarMenus(
  items: readonly ToolbarConfigItem[],
  source: readonly ToolbarMenu[],
  industry: number | string | undefined,
): ToolbarMenu[] {
  // The text '4' and the number 4 reach the same tables. A missing industry becomes NaN, which
  // finds none, so only the direct matches remain.
  const trade = Number(industry)
  // Where the source repeats a type or a title, the last menu wins.
  const byType = new Map(source.map(menu => [menu.type, menu]))
  const byTitle = new Map(source.map(menu => [withoutBlanks(menu.title), menu]))

  function menuOf(item: ToolbarConfigItem): ToolbarMenu | undefined {
    const name = item.name || item.title
    const type = industryToolbarCodes[trade]?.[normalized(item.code)]
    // Codes outside the trade's table must equal a type exactly; failing that, the name is
    // compared with the titles, blanks ignored on both sides.
    if (!type) return byType.get(item.code) ?? byTitle.get(withoutBlanks(name))
    const known = byType.get(type)
    // A known menu is used as it is. Without one, a name is required: beauty-plan without a name
    // yields nothing.
    if (known || !name) return known
    const style = industryToolbarStyles[trade]?.[type]
    return {
      title: name,
      type,
      icon: item.icon || style?.icon || '',
      bg: item.bg || style?.bg || '',
      color: item.color || style?.color || '',
    }
  }

  // The result follows the order of the items, and two items that lead to the same type both stay.
  return items.flatMap(item => {
    const menu = menuOf(item)
    if (!menu) return []
    const url = industryToolbarRoutes[trade]?.[menu.type]
    const title = industryToolbarTitles[trade]?.[menu.type] ?? (item.name || menu.title)
    // Resets hidden, so a flag from the source menu does not carry over. Without a route for the
    // trade, the menu keeps the url it had.
    return [{ ...menu, title, ...(url && { url, isToolbarRoute: true }), hidden: false }]
  })
}

/** What the user has arranged in a toolbar that the server configures. */
export type ToolbarArrangement = { type: string; hidden?: boolean }[]

/**
 * Menus that the user arranged come first, in that order. Menus they have not arranged, such as
 * newly configured ones, follow at the end.
 */
export function applyToolbarPreferences(
  menus: readonly ToolbarMenu[],
  arrangement: ToolbarArrangement | undefined,
): ToolbarMenu[] {
  // Without an arrangement the first five menus that are not hidden stay on the bar.
  if (!Array.isArray(arrangement)) return limitVisible(menus, 5)
  const left = new Map(menus.map(menu => [menu.type, menu]))
  const arranged = arrangement.flatMap(({ type, hidden }) => {
    const menu = left.get(type)
    // Deleting the type makes a second entry for it find nothing, and leaves in the map just the
    // menus that were not arranged.
    left.delete(type)
    return menu ? [{ ...menu, hidden: Boolean(hidden) }] : []
  })
  // No limit applies here: arranged menus show as the user set them, the others keep their own
  // flag.
  return [...arranged, ...left.values()]
}
