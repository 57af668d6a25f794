/** A quick menu of the customer's page. */
export interface DetailMenu {
  title: string
  type: string
  icon: string
  bg: string
  color: string
  hidden?: boolean
  [field: string]: any
}

/**
 * The order within a row is fixed by the destructuring in `defaultDetailMenus`, and the order of
 * the rows is the order of the default list.
 */
const rows: [title: string, type: string, icon: string, bg: string, color: string, hidden?: boolean][] = [
  ['客户敏感点', 'customerPainPoint', 'i-hlv-user-tag-fill', '#FFF8ED', '#FE9F0C'],
  ['快捷汇报', 'portrait', 'i-hlv-portrait', '#FFF8ED', '#FE9F0C'],
  ['邀请协作', 'chooseCollaborator', 'i-hlv-uni-usergroup-plus', '#FFF8ED', '#FE9F0C'],
  ['备忘提醒', 'remark', 'i-hlv-beiw', '#EAF8F6', '#10C6C2'],
  ['盘客记录', 'plate', 'i-hlv-panke', '#EAF8F6', '#10C6C2'],
  ['绑定录音', 'bind', 'i-hlv-bangdin', '#F0F5FF', '#4A88FF'],
  ['查看录音', 'check', 'i-hlv-chakan', '#F9F2FF', '#A567F2'],
  ['特殊来访', 'visiting', 'i-hlv-teshu', '#F0F5FF', '#4A88FF', true],
]

/**
 * Makes new objects on each call, so a caller may change its list without altering the table.
 * `hidden` is spread in only when true: 'visiting' gets `hidden: true`, the other rows get no such
 * key.
 */
export const defaultDetailMenus = (): DetailMenu[] =>
  rows.map(([title, type, icon, bg, color, hidden]) => ({
    title,
    type,
    icon,
    bg,
    color,
    ...(hidden && { hidden }),
  }))

const standing = ['customerPainPoint', 'chooseCollaborator']

/** A stored list in today's icon names, led by the menus that it may not lack. */
export function withStandingMenus(stored: DetailMenu[]): DetailMenu[] {
  // Works on copies. An absent icon becomes '', 'icon-share' becomes 'i-hlv-share', and a name
  // without the leading 'icon-' stays as it is.
  const menus = stored.map(menu => ({ ...menu, icon: String(menu.icon ?? '').replace(/^icon-/, 'i-hlv-') }))
  // Only the type is compared, so a stored entry keeps its own title and colours.
  const missing = defaultDetailMenus().filter(
    ({ type }) => standing.includes(type) && !menus.some(menu => menu.type === type),
  )
  return [...missing, ...menus]
}
