/** Opens what a customer's reminder asks for, and tells the list it came from which row to renew on return. */
import type { CustomerRecord, CustomerTodo } from '@/api/customerApi'
import { isLunexEdition } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { logNote, reportError } from '@/platform/log'
import { pageUrl } from '@/platform/pages'
import { hasMenu } from '@/qv-base/utils/hlv'
import { redirectTab } from '@/qv-base/utils/tools'
import { openFromRow } from './customerRow'
import { clearTodoMarker, writeTodoMarker } from './todoRefreshMarkers'
import { todoLinkTable, type TodoLink } from './todoLinkTable'

export {
  shouldRemoveMissingCustomer,
  takeTodoRefreshMarker,
  type TodoRefreshMarker,
} from './todoRefreshMarkers'
export { todoLinkTable } from './todoLinkTable'

/**
 * What a list knows of the tapped reminder. Without `cardInfo` the customer is looked for in the
 * reminder's parameters.
 */
export interface TodoLinkCall {
  item: Partial<CustomerTodo>
  cardInfo?: Partial<CustomerRecord>
  /** The user has a managing role in the project. */
  manage?: boolean
  /** Route of the page that lists the reminder. */
  sourcePage?: string
}
interface Arguments extends TodoLinkCall {
  params: Record<string, any>
  todoConfig: Partial<TodoLink>
}
/**
 * A toast wins over an address and opens nothing; null means that the reminder leads nowhere.
 */
type Answer = { redirectUrl?: string; toast?: string } | null

/** Pages that the second edition opens instead. */
const lunexRoutes: Record<string, { path: string; query?(params: Record<string, any>): object }> = {}

/**
 * The path and the query are chosen separately, first from the second edition, then from
 * `override`, then from the table or the reminder. An override of only `params` thus keeps the
 * table's path. Without any path the result is null.
 */
function buildTodoRoute(
  { item, params, todoConfig }: Pick<Arguments, 'item' | 'params' | 'todoConfig'>,
  override: { path?: string; params?: object } = {},
): { redirectUrl: string } | null {
  const lunex = isLunexEdition() ? lunexRoutes[item.linkCode ?? ''] : undefined
  const path = lunex?.path ?? override.path ?? todoConfig.path
  const query = lunex?.query?.(params) ?? override.params ?? params
  return path ? { redirectUrl: pageUrl(path, { ...query }) } : null
}

const lacksParams = { toast: '缺少待办参数' }
/**
 * Empty ids are passed over too, so a card with `id: ''` falls back to its `vorId` and then to the
 * one in the parameters.
 */
const customerOf = ({ cardInfo, params }: Arguments) => cardInfo?.id || cardInfo?.vorId || params.vorId

/** The customer's own page knows how to handle the reminder. */
function toCustomer(call: Arguments): Answer {
  const { item, params } = call
  const query = { id: customerOf(call), todoLinkCode: item.linkCode, todoId: item.id, todoParams: params }
  return query.id ? buildTodoRoute(call, { path: todoLinkTable.memo_reminder.path, params: query }) : null
}

/**
 * Codes that need their own query or check. Any other code goes to `toCustomer`.
 */
const strategies: Record<string, (call: Arguments) => Answer> = {
  aivoice_visit_new: call =>
    call.params.customerId
      ? buildTodoRoute(call, { params: { cusId: call.params.customerId, type: 'bind' } })
      : lacksParams,
  customer_intent_pending_confirm: call => buildTodoRoute(call, { params: { id: customerOf(call) } }),
  departure_follow_content_new(call) {
    const contentId = call.params.id || call.params.contentId
    if (!contentId) return { toast: '暂无可发送内容' }
    const { id: todoId, status } = call.item
    // Undefined and not 0, so that an open reminder has no `isDone` in its address at all. A
    // status of `true` or 1 gives 1.
    const isDone = Number(status) > 0 ? 1 : undefined
    return buildTodoRoute(call, { params: { contentId, vorId: customerOf(call), todoId, isDone } })
  },
  panke_cus_event_new(call) {
    const { eventRecordId } = call.params
    if (!eventRecordId) return lacksParams
    return buildTodoRoute(call, { params: { eventRecordId, isMaster: call.manage ? 1 : 0 } })
  },
}

/**
 * Accepts an object or its JSON text and returns an object in each case: `'{"a":1}'` is parsed,
 * while `''`, `'5'` and `'null'` give `{}`. Broken JSON is reported and gives `{}` too, so the tap
 * still leads somewhere.
 */
export function todoParams({ params }: Partial<CustomerTodo>): Record<string, any> {
  try {
    const record = params && typeof params === 'string' ? JSON.parse(params) : params
    return typeof record === 'object' && record ? record : {}
  } catch (error) {
    reportError('parameters of the reminder', error)
    return {}
  }
}

/** Returns whether the reminder led anywhere, be it to a message. */
export async function openTodoLink(call: TodoLinkCall): Promise<boolean> {
  const { item, cardInfo, sourcePage } = call
  const linkCode = item.linkCode ?? ''
  const params = todoParams(item)
  const answer = (strategies[linkCode] ?? toCustomer)({
    ...call,
    params,
    todoConfig: todoLinkTable[linkCode] ?? {},
  })
  if (!answer) return false
  if (answer.toast) {
    showToast(answer.toast)
    return true
  }
  if (!answer.redirectUrl) {
    logNote('reminder without a page', linkCode)
    return false
  }
  // Written before the page opens, so that it is there whenever the user returns to the list.
  writeTodoMarker({
    sourcePage: sourcePage ?? '',
    linkCode,
    todoId: String(item.id ?? ''),
    id: String(cardInfo?.id || params.customerId || ''),
    visitId: String(params.visitId ?? ''),
  })
  // The menu is asked for the bare path, without the query. If a page opened from the row fails,
  // the mark is taken back, or the list would later renew a row for nothing.
  if (hasMenu(answer.redirectUrl.split('?')[0])) await redirectTab(answer.redirectUrl)
  else if (!(await openFromRow(answer.redirectUrl, cardInfo)).ok) clearTodoMarker(sourcePage)
  return true
}
