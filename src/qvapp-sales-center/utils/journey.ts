/*
 * Prepares customer journey data: default filters, option lists, event and customer labels, and
 * the check of each result page. Labels depend on whether an event is medical, decided by a
 * caller's flag or the event's communication type. validateJourneyPage returns the cursor that is
 * passed back in as previous for the next page, which ties all pages to one snapshot.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { normalizeSceneKey, workSceneLabel } from '@/utils/businessScene'
import { isBlank } from '@/utils/looseFields'
import { intentLevelLabels, resolveVisitStatus } from '@/utils/visitLabels'
import { check, upper, type Raw } from './checks'
import { defaultPeriod } from './display'

export interface JourneyEvent {
  eventTime?: string
  eventType?: string
  eventTitle?: string
  /**
   * One code, a separated string or an array are all possible; entries reduces them to a list.
   */
  eventSubTypeCode?: string | string[]
  eventSubTypeName?: string | string[]
  communicationType?: string
  customerId?: string
  customerName?: string
  customerAvatar?: string
  customerPhone?: string
  intentLevel?: string
  guestType?: string
  visitStageName?: string
  visitStageId?: string | number
  visitCount?: number
  customerPortrait?: string
}
export interface JourneyOption {
  code: string
  name: string
  status?: number
}
export interface JourneyOptions {
  industry?: number
  eventTypes: JourneyOption[]
  intentLevels: JourneyOption[]
  visitStages: JourneyOption[]
}
export interface JourneyCursor {
  cursorTime: string
  cursorEventUid: string
  snapshotCutoffTime: string
}

/**
 * A function and not a constant, so each caller gets fresh arrays and cannot change another's
 * filters.
 */
export const initialJourneyFilters = () => ({
  period: defaultPeriod,
  startDate: '',
  endDate: '',
  eventTypes: [] as string[],
  customerKeyword: '',
  intentLevels: [] as string[],
  visitStageIds: [] as string[],
})
export type JourneyFilters = ReturnType<typeof initialJourneyFilters>

export const isMedicalIndustry = (industry: unknown) => [1, 4].includes(Number(industry))
const isMedicalEvent = (event: JourneyEvent, flag = false) =>
  flag || normalizeSceneKey(event.communicationType) === 'medical_beauty'
/** Clinics call a reception a consultation. */
const sceneWording = (label: string, isMedical: boolean) =>
  isMedical ? label.replace(/接待|面谈/, '接诊') : label

/**
 * Options may be identified by code or id, with code first; those with neither are dropped. The
 * name falls back to the same identifier.
 */
export const normalizeOptions = (options: Raw, isMedical = false): JourneyOption[] =>
  listOf(options)
    .filter(option => !isBlank(option?.code ?? option?.id))
    .map(option => ({
      code: String(option.code ?? option.id),
      name: sceneWording(String(option.name ?? option.code ?? option.id), isMedical),
      status: option.status,
    }))

/**
 * Keeps items whose status is the number 1. Values are uppercased before the Set, so 'a' and 'A '
 * give one entry, in order of first appearance; unknown codes become the code plus 级.
 */
export const intentLevelOptions = (items: Raw): JourneyOption[] =>
  [
    ...new Set(
      listOf(items)
        .filter(item => item?.status === 1)
        .map(item => upper(item.value)),
    ),
  ]
    .filter(Boolean)
    .map(code => ({ code, name: intentLevelLabels[code] ?? `${code}级` }))

/**
 * Outside medical events the stage name wins, then the stage id, then the visit count. Medical
 * events use the guest type alone.
 */
export function customerTypeLabel(event: JourneyEvent, medicalBeauty = false): string {
  if (!isMedicalEvent(event, medicalBeauty))
    return (
      event.visitStageName?.trim() ||
      resolveVisitStatus(event.visitStageId) ||
      resolveVisitStatus(event.visitCount)
    )
  const type = event.guestType?.trim() ?? ''
  // First and repeat consultations both count as 新客 here. A type in neither list gives an empty
  // label, not a guess from the visit count.
  if (['新客', '新客人', '初诊', '复诊'].includes(type)) return '新客'
  return ['老客', '老客人', '老客户'].includes(type) ? '老客' : ''
}

/**
 * String() joins an array with commas, so ['a', 'b'] and 'a,b' both split into the same two
 * entries. Null gives an empty list.
 */
const entries = (value: unknown) =>
  String(value ?? '')
    .split(/[,，/、]/)
    .map(entry => entry.trim())
    .filter(Boolean)

export function journeyEventText(
  event: JourneyEvent,
  labels: Map<string, string>,
  eventTypeLabel = '',
  medicalBeauty = false,
) {
  const [codes, names] = [event.eventSubTypeCode, event.eventSubTypeName].map(entries)
  // Codes lead and names stand in when there are none. Names are matched to codes by position, so
  // both lists must be in the same order. The labels map needs lowercase keys, as codes are
  // lowercased for the lookup.
  const texts = (codes.length ? codes : names).map((entry, index) =>
    workSceneLabel(labels.get(entry.toLowerCase()) || names[index] || entry),
  )
  // Different codes can resolve to one text, so duplicates are removed after translation. The
  // event type label or title is used when no subtype remains.
  return (
    [...new Set(texts)].join('/') ||
    sceneWording(eventTypeLabel || event.eventTitle || '-', isMedicalEvent(event, medicalBeauty))
  )
}

/**
 * Pass the previous cursor for follow-up pages and leave it out for the first one, where there is
 * no snapshot to compare.
 */
export function validateJourneyPage(page: Raw, previous?: JourneyCursor) {
  check(Array.isArray(page?.items), '旅程列表数据格式异常')
  const { nextCursorTime, nextCursorEventUid, snapshotCutoffTime } = page
  const hasMore = page.hasMore === true
  // A page that promises more needs both cursor parts, since the next request could not continue
  // without them.
  check(!hasMore || (nextCursorTime && nextCursorEventUid), '旅程分页游标数据异常')
  check(typeof snapshotCutoffTime === 'string' && snapshotCutoffTime.trim(), '旅程分页结果缺少快照截止时间')
  // Pages from different snapshots could repeat or skip events, so a changed cutoff is refused.
  check(!previous || previous.snapshotCutoffTime === snapshotCutoffTime, '旅程续页快照截止时间与首屏不一致')
  // On the last page the time and event id may be undefined despite the declared type; use the
  // cursor to continue only when hasMore is true.
  const cursor: JourneyCursor = {
    cursorTime: nextCursorTime,
    cursorEventUid: nextCursorEventUid,
    snapshotCutoffTime,
  }
  return { content: page.items as JourneyEvent[], hasMore, cursor, dataReady: page.dataReady === true }
}
