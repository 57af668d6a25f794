/*
 * Turns answers and failures of the trigger service into new list and detail states, without
 * changing the state passed in. The page numbers its requests, and an answer whose number is not
 * the state's own gives back the same state. Answers go through the validators first; what these
 * throw becomes an error state with a readable message. A failed first page empties the list,
 * whereas a failed next page keeps the rows, unless permission was denied. The module also labels
 * achievement levels and builds the route to the records page.
 */
import { failureText } from '@/qv-base/http/failure'
import { normalizePositiveId } from '@/utils/ids'
import { isBlank } from '@/utils/looseFields'
import { buildQuery } from '@/utils/query'
import { check, isPermissionDenied, upper, textOrNull, numberOrNull } from './checks'
import type { LoadState, LoadStatus } from './loadState'
import {
  countNames,
  validateTriggerDetail,
  validateTriggerPage,
  type ExpectedPage,
  type TriggerCounts,
  type TriggerRecord,
  type TriggerWindow,
} from './triggerChecks'

/**
 * Serves as the blank state and as the base of each reset. The counts start at 0 so that the first
 * page can be added like any later one.
 */
export const initialTriggerList = (requestId = 0, status: LoadStatus = 'IDLE') => ({
  requestId,
  status,
  items: [] as TriggerRecord[],
  window: null as TriggerWindow | null,
  pageStatus: null as string | null,
  counts: Object.fromEntries(countNames.map(name => [name, 0])) as TriggerCounts,
  hasMore: false,
  nextCursor: null as string | null,
  loadingMore: false,
  error: '',
  loadMoreError: '',
})
export type TriggerListState = ReturnType<typeof initialTriggerList>
/**
 * The validator returns either the detail or a reason code as a string; only the detail may become
 * the data of the state.
 */
export type TriggerDetailState = LoadState<Exclude<ReturnType<typeof validateTriggerDetail>, string>>

/**
 * The order matters: a numeric score picks its label by position, from lowest to highest.
 */
const levels = new Map([
  ['not_achieved', '未达成'],
  ['initial', '初步达成'],
  ['basic', '基本达成'],
  ['good', '较好达成'],
  ['full', '充分达成'],
])

/**
 * A known code comes first, then a name that is not of the form '80分档', then a score taken from
 * the code or, if that is empty, from the name. For '' and '80分档' the score is 80, which is under
 * 100 and gives 较好达成.
 */
export function achievementLevelLabel(speechCode: unknown, speechName: unknown): string {
  const code = String(speechCode ?? '')
    .trim()
    .toLowerCase()
  const name = String(speechName ?? '').trim()
  const grade = /^(\d+)分档$/.exec(name)?.[1]
  if (levels.has(code)) return levels.get(code)!
  if (name && !grade) return name
  const score = numberOrNull(code || grade)
  if (score === null) return name || String(speechCode || '已达成')
  // The first true condition gives the index, and the closing true catches scores from 100 up. A
  // score of 31 yields false, false, true and so index 2, 基本达成.
  return [...levels.values()][[score <= 0, score <= 30, score <= 60, score < 100, true].indexOf(true)]
}

export function buildTriggerRecordsRoute(
  of: Partial<
    Record<'targetUserId' | 'period' | 'modelId' | 'dimensionId' | 'dimensionCode' | 'dimensionName', unknown>
  >,
) {
  const targetUserId = normalizePositiveId(of.targetUserId)
  check(targetUserId, '缺少员工信息')
  // The validator can hold the records to one dimension only if both the model and the dimension
  // code are known, so the route is not built without them.
  check(!isBlank(of.modelId) && !isBlank(of.dimensionCode), '单维度触发记录缺少模型 ID 或稳定维度编码')
  const query = {
    targetUserId,
    period: upper(of.period),
    modelId: of.modelId,
    dimensionId: textOrNull(of.dimensionId) ?? undefined,
    dimensionCode: of.dimensionCode,
    dimensionName: of.dimensionName ?? '',
  }
  return `/qvapp-sales-center/pages/staff/analysis-triggers/index?${buildQuery(query)}`
}

/**
 * A failed next page leaves rows, status and cursor as they were and fills only loadMoreError; a
 * failed first page starts from an empty list.
 */
const withError = (state: TriggerListState, message: string, append: boolean): TriggerListState =>
  append
    ? { ...state, loadingMore: false, loadMoreError: message }
    : { ...initialTriggerList(state.requestId, 'ERROR'), error: message }

const applyTriggerFormatFailure = (state: TriggerListState, failure: unknown, append = false) =>
  withError(state, failureText(failure, append ? '更多触发记录响应格式异常' : '触发记录响应格式异常'), append)

export function applyTriggerFailure(
  state: TriggerListState,
  requestId: number,
  failure: unknown,
  append = false,
) {
  if (requestId !== state.requestId) return state
  // Denied permission clears the rows even when only a next page was asked for, since the user may
  // no longer see them.
  if (isPermissionDenied(failure)) return initialTriggerList(requestId, 'UNAUTHORIZED')
  return withError(state, failureText(failure, append ? '更多触发记录加载失败' : '触发记录加载失败'), append)
}

export function applyTriggerPage(
  state: TriggerListState,
  requestId: number,
  answer: unknown,
  { append = false, ...expected }: ExpectedPage & { append?: boolean } = {},
): TriggerListState {
  if (requestId !== state.requestId) return state
  try {
    // A first page is merged into a blank list, so a reload replaces the old rows and has no
    // earlier window to agree with.
    const before = append ? state : initialTriggerList(requestId)
    // The period falls back to that of the loaded window, so a next page need not name it. Passing
    // the earlier window lets the validator refuse a page whose times have moved.
    const page = validateTriggerPage(answer, {
      ...expected,
      period: expected.period ?? state.window?.period,
      window: before.window,
    })
    const known = new Set(before.items.map(item => item.key))
    check(!page.items.some(item => known.has(item.key)), '员工触发记录续页包含重复引用')
    const items = [...before.items, ...page.items]
    const counts = Object.fromEntries(
      countNames.map(name => [name, before.counts[name] + page.counts[name]]),
    ) as TriggerCounts
    // PARTIAL sticks: once one page lacked data, complete later pages do not make the whole list
    // READY. It also takes precedence over EMPTY.
    const isPartial = page.pageStatus === 'PARTIAL' || before.status === 'PARTIAL'
    // The merged items and counts must follow the spread of the page, which would otherwise put
    // back its own rows and numbers.
    return {
      ...initialTriggerList(requestId, isPartial ? 'PARTIAL' : items.length ? 'READY' : 'EMPTY'),
      ...page,
      items,
      counts,
    }
  } catch (refusal) {
    return applyTriggerFormatFailure(state, refusal, append)
  }
}

/**
 * A reason code from the validator gives UNAVAILABLE, a refusal gives ERROR. Neither keeps an
 * earlier detail, because each result starts with empty data.
 */
export function applyTriggerDetail(
  state: TriggerDetailState,
  requestId: number,
  answer: unknown,
  reference: unknown,
): TriggerDetailState {
  if (requestId !== state.requestId) return state
  const empty = { requestId, data: null, error: '' }
  try {
    const result = validateTriggerDetail(answer, reference)
    return typeof result === 'string'
      ? { ...empty, status: 'UNAVAILABLE', reasonCode: result }
      : { ...empty, status: 'READY', data: result }
  } catch (refusal) {
    return { ...empty, status: 'ERROR', error: failureText(refusal, '触发详情响应格式异常') }
  }
}
