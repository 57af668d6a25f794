/** The shortcut cells of the account panel: what each shows and where it leads. */
import { servicePages } from '@/config/baseUrl'
import { pageUrl } from '@/platform/pages'
import { webPageUrl } from '@/qv-base/webPages'
import type { AuthorizationSummary } from '@/services/portraitEntry'
import { mergeQuery } from '@/utils/query'

export interface ShortcutCell {
  id: number
  text: string
  /** A name of the icon table, or the address of a picture. */
  icon: string
  type?: string
  badgeText?: string
  path?: string
  /** A web address, opened where `path` is absent. */
  webview?: string
  /** In the web page whose back control leaves at once. */
  directBack?: boolean
}

/** Ids whose targets need something of the session. */
const templates = 6
const help = 7

const fixedCells: readonly ShortcutCell[] = [
  { id: 1, text: '我的名片', icon: 'id-badge', path: '/pages/selfCard/selfCard' },
  { id: templates, text: '模板中心', icon: 'template', path: '/pages/template/index' },
  { id: 2, text: '消息通知', icon: 'bell', path: '/qv-base/pages/actionNotice/index' },
  { id: 3, text: '意见反馈', icon: 'message', path: '/pages/feedback/add' },
  { id: 4, text: '租户信息', icon: 'building', path: '/qv-base/pages/tenantInfo/index' },
  { id: 5, text: '设置', icon: 'settings', path: '/qv-base/pages/set/set' },
]

/** An edition without an address has no help page. */
const webviewCells = (address = servicePages.help): ShortcutCell[] =>
  address ? [{ id: help, text: '帮助中心', icon: 'help', webview: address, directBack: true }] : []

const mingyuanPortraitCell = ({ authorizedCount }: AuthorizationSummary): ShortcutCell => ({
  id: 8,
  type: 'mingyuanPortrait',
  text: '账号授权',
  icon: '/static/qv-base/mingyuan-portrait/automation.svg',
  path: '/qv-base/pages/mingyuanPortrait/index',
  badgeText: authorizedCount > 0 ? String(authorizedCount) : '',
})

export interface CellContext {
  isConsultant: boolean
  summary?: AuthorizationSummary
}

/** Consultants have no templates to look after. */
export const buildCells = ({ isConsultant, summary }: CellContext): ShortcutCell[] => [
  ...fixedCells.filter(({ id }) => id !== templates || !isConsultant).slice(0, -1),
  ...(summary?.entryVisible ? [mingyuanPortraitCell(summary)] : []),
  ...webviewCells(),
  ...fixedCells.slice(-1),
]

/** The route that a tap opens. */
export function cellRoute(
  { id, text, path, webview, directBack }: ShortcutCell,
  { token, hasProject }: { token: string; hasProject: boolean },
): string {
  if (path) return id === templates && hasProject ? pageUrl(path, { isCenter: 1 }) : path
  if (!webview) return ''
  const url = id === help && token ? mergeQuery(webview, { token }) : webview
  return webPageUrl(url, directBack ? { view: 'direct-back', title: text } : {})
}
