/*
 * Validates trigger record pages and the detail of one selected record before their data is used.
 * Trigger id and visit id together identify a record, and that pair is compared wherever two parts
 * of an answer must speak of the same one. A page is checked from the outside in: window, paging,
 * counts, then its items. The results are rebuilt from named fields, so other fields in the answer
 * do not get through.
 */
import { normalizePositiveId } from '@/utils/ids'
import { isBlank, isRecord } from '@/utils/looseFields'
import { check, optionalCount, pick, requiredCount, upper, type Raw, textOrNull } from './checks'

export interface TriggerReference {
  triggerId: string
  visitId: string
}
export type TriggerWindow = Record<'period' | 'startTime' | 'endTime' | 'cutoffTime', string>
/**
 * Serves both as the source of the TriggerCounts type and as the list of counts read from a page,
 * so a new name extends both.
 */
export const countNames = [
  'candidateCount',
  'returnedCount',
  'accessDeniedCount',
  'sourceUnavailableCount',
  'fieldUnavailableCount',
] as const
export type TriggerCounts = Record<(typeof countNames)[number], number>
export type TriggerRecord = ReturnType<typeof validateTriggerItem>
/**
 * Fields left out are not checked. The model and the dimension are compared only when both are
 * given.
 */
export interface ExpectedPage {
  period?: string
  window?: TriggerWindow | null
  modelId?: string
  dimensionCode?: string
}

/**
 * Returns null if the trigger id is empty or contains whitespace, or if the visit id is not valid.
 */
export function referenceOf(source: Raw): TriggerReference | null {
  const triggerId = String(source?.triggerId ?? '').trim()
  const visitId = normalizePositiveId(source?.visitId)
  return /^\S+$/.test(triggerId) && visitId ? { triggerId, visitId } : null
}

function requireReference(source: Raw) {
  const reference = referenceOf(source)
  check(reference, '触发记录引用无效')
  return reference
}

const keyOf = ({ triggerId, visitId }: TriggerReference) => `${triggerId}:${visitId}`
/**
 * Each of these fields comes with a status field of its own that must agree with its value.
 */
const withheldFields = [
  'customerName',
  'customerPhone',
  'modelVersion',
  'configVersion',
  'reason',
  'visitTime',
  'durationMs',
] as const

function validateTriggerItem(item: Raw) {
  check(isRecord(item), '员工触发记录 item 为空')
  check(item.authorizationStatus === 'AUTHORIZED', '员工触发记录包含非授权 item')
  // The evidence carries its own copy of both ids, which has to name the same record as the item.
  const [reference, evidence] = [item, item.evidenceRef].map(requireReference)
  check(
    item.evidenceRef.kind === 'AI_VOICE_TRIGGER' && keyOf(reference) === keyOf(evidence),
    '员工触发记录 evidenceRef 与 item 不一致',
  )
  for (const field of withheldFields) {
    // The status name is the field name plus Status, except that durationMs drops its Ms and uses
    // durationStatus.
    const status = upper(item[`${field.replace(/Ms$/, '')}Status`])
    // A blank field must not be AVAILABLE and a filled one must not be UNAVAILABLE. Other statuses
    // pass either way.
    check(
      status !== (isBlank(item[field]) ? 'AVAILABLE' : 'UNAVAILABLE'),
      `员工触发记录 ${field} 与状态不一致`,
    )
  }
  const hitCount = requiredCount(item.hitCount, '员工触发记录 hitCount ')
  const visitCount = optionalCount(item.visitCount, '员工触发记录 visitCount ')
  // The visit count may be left out, but one that is given must not be 0.
  check(visitCount !== 0, '员工触发记录 visitCount 不是正整数')
  return {
    ...pick(
      item,
      ...withheldFields,
      'triggerTime',
      'modelCategory',
      'modelVersionStatus',
      'dimensionId',
      'dimensionName',
      'speechCode',
      'speechName',
      'judgementDescription',
      'configVersionStatus',
      'reasonStatus',
      'customerNameStatus',
      'customerPhoneStatus',
      'visitDate',
      'visitTimeStatus',
      'durationStatus',
    ),
    key: keyOf(reference),
    reference,
    modelId: textOrNull(item.modelId),
    dimensionCode: textOrNull(item.dimensionCode),
    customerAvatar: isRecord(item.customerAvatar) ? item.customerAvatar : null,
    hitCount,
    visitCount,
  }
}

/**
 * Pass the window of the first page as expected.window when loading further pages, so that all of
 * them cover the same period and cutoff.
 */
export function validateTriggerPage(answer: Raw, expected: ExpectedPage = {}) {
  check(isRecord(answer) && Array.isArray(answer.items), '员工触发记录分页响应格式异常')
  const window: TriggerWindow = {
    period: upper(answer.period),
    ...pick(answer, 'startTime', 'endTime', 'cutoffTime'),
  }
  check(!expected.period || window.period === upper(expected.period), '员工触发记录响应周期与请求不一致')
  for (const field of ['startTime', 'endTime', 'cutoffTime'] as const)
    check(!isBlank(window[field]), `员工触发记录缺少 ${field}`)
  // Compared strictly, so the expected period must be in upper case, as this function returns it.
  check(
    Object.entries(expected.window ?? {}).every(
      ([field, value]) => window[field as keyof TriggerWindow] === value,
    ),
    '员工触发记录续页窗口发生漂移',
  )
  const pageStatus = upper(answer.pageStatus)
  const { hasMore, nextCursor } = answer
  check(['READY', 'PARTIAL', 'EMPTY'].includes(pageStatus), '员工触发记录 pageStatus 无效')
  check(typeof hasMore === 'boolean', '员工触发记录 hasMore 无效')
  check(!hasMore || (typeof nextCursor === 'string' && nextCursor.trim()), '员工触发记录缺少续页 cursor')
  // The last page may send null or no cursor at all; even an empty string is rejected.
  check(hasMore || nextCursor == null, '员工触发记录末页仍返回 cursor')
  const counts = Object.fromEntries(
    countNames.map(name => [name, requiredCount(answer[name], `员工触发记录 ${name} `)]),
  ) as TriggerCounts
  // Candidates are either returned or withheld: 7 returned, 2 denied and 1 with its source
  // unavailable must add up to 10. The count of unavailable fields stays outside this sum.
  const withheld = counts.accessDeniedCount + counts.sourceUnavailableCount
  check(
    counts.returnedCount === answer.items.length && counts.returnedCount + withheld === counts.candidateCount,
    '员工触发记录分页计数与 items 不一致',
  )
  // EMPTY requires all five counts to be 0.
  check(pageStatus !== 'EMPTY' || !Object.values(counts).some(Boolean), '员工触发记录 EMPTY 与计数不一致')
  // READY means that nothing was withheld and no field was unavailable.
  check(
    pageStatus !== 'READY' || !(withheld + counts.fieldUnavailableCount),
    '员工触发记录 READY 与计数不一致',
  )
  // PARTIAL needs at least one candidate, though it may return no items.
  check(pageStatus !== 'PARTIAL' || counts.candidateCount, '员工触发记录 PARTIAL 与计数不一致')
  const items = (answer.items as Raw[]).map(validateTriggerItem)
  check(
    !(expected.modelId && expected.dimensionCode) ||
      items.every(item => item.modelId === expected.modelId && item.dimensionCode === expected.dimensionCode),
    '员工触发记录返回了所选沟通维度之外的数据',
  )
  // Only duplicates within this page are found; the caller has to compare keys across pages.
  check(new Set(items.map(item => item.key)).size === items.length, '员工触发记录单页包含重复引用')
  return { window, pageStatus, items, hasMore, nextCursor: hasMore ? (nextCursor as string) : null, counts }
}

/** Returns the evidence, or the reason code when the server has none. */
export function validateTriggerDetail(answer: Raw, selected: unknown) {
  check(isRecord(answer), '触发详情响应为空')
  // The selected record is checked as well, even if the answer then turns out to be UNAVAILABLE.
  const reference = requireReference(selected)
  if (answer.status === 'UNAVAILABLE') {
    // An unavailable answer must give a reason and no detail. The caller tells the two results
    // apart by type, a string or an object.
    check(!answer.detail && !isBlank(answer.reasonCode), '触发详情不可用状态无效')
    return String(answer.reasonCode)
  }
  check(answer.status === 'RESOLVED' && isBlank(answer.reasonCode), '触发详情解析状态无效')
  const { trigger, segments } = answer.detail ?? {}
  check(trigger && Array.isArray(segments), '触发详情缺少命中片段')
  const own = referenceOf(trigger)
  // Keeps a detail that belongs to another record from being shown for the selected one.
  check(own && keyOf(own) === keyOf(reference), '触发详情与所选授权记录不一致')
  // Accepts numbers and strings of digits alike, so 3 and "3" pass, while -1, 1.5 and null do not.
  const isCount = (value: unknown) => /^\d+$/.test(String(value))
  check(isCount(trigger.hitCount) && Number(trigger.hitCount) === segments.length, '触发详情片段数量无效')
  return {
    trigger: pick(
      trigger,
      'audioId',
      'modelId',
      'modelCategory',
      'modelVersion',
      'dimensionId',
      'dimensionCode',
      'dimensionName',
      'speechId',
      'speechCode',
      'speechName',
      'judgementDescription',
    ),
    segments: segments.map((segment: Raw, index) => {
      check(isRecord(segment), '触发详情片段为空')
      // Segments must arrive already ordered and numbered from 1 without gaps; they are not sorted
      // here.
      check(Number(segment.sequence) === index + 1, '触发详情片段序号不连续')
      const { startOffset, endOffset, text } = segment
      // Equal offsets are allowed, so a segment may have no length, but it must not end before it
      // starts.
      check(
        isCount(startOffset) &&
          isCount(endOffset) &&
          Number(endOffset) >= Number(startOffset) &&
          typeof text === 'string',
        '触发详情片段区间或文本无效',
      )
      return pick(segment, 'sequence', 'audioId', 'role', 'startOffset', 'endOffset', 'text', 'checkStatus')
    }),
    playbackStatus: 'UNAVAILABLE',
  }
}
