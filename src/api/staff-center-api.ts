/** Requests of the staff centre. Responses typed `unknown` are validated by their callers. */
import { GET, POST } from '@/qv-base/http/http'
import { staffComparePath, staffDetailPath } from './staff-voice-session-api'

/**
 * Comes in three forms, so a reader has to tell a bare string from a record, and a record can hold
 * its address under `url`, `fullUrl` or `path`. Null and a record with none of them both mean that
 * there is no picture to show.
 */
export type StaffAvatar = string | { url?: string; fullUrl?: string; path?: string } | null

export interface StaffDetailInfo {
  name?: string
  teamName?: string
  avatar?: StaffAvatar
  canViewRecords?: boolean
  canStartVoiceSession?: boolean
  canViewHistoryAndRecords?: boolean
  customerCount?: number
  recordingDurationHours?: number
  viewCount?: number
  commentCount?: number
}
/**
 * The next page is addressed by a time and an id together, so keep both from the same answer.
 * `items` can be null or absent even when the request succeeds.
 */
export interface CursorPage<T> {
  items?: T[] | null
  hasMore?: boolean
  nextCursorTime?: string | null
  nextCursorId?: string | null
}
export interface StaffViewRecord {
  viewerUserId?: string
  viewerName?: string
  viewerAvatar?: StaffAvatar
  viewCount?: number
}
/**
 * A `value` of 0 is a result, while null or absent means there is none, so test for null and not
 * for falsiness.
 */
export interface StaffMetric {
  code: string
  label?: string
  unit?: string
  value?: number | null
  teamAverage?: number | null
  betterDirection?: string
}
export interface PeriodFields {
  period: string
  startDate?: string
  endDate?: string
}
export type SummaryRecord = Record<string, any>

/**
 * Fixes the path and answer type first and leaves the staff id for the call:
 * `getStaffDetailInfo('7')` requests `staffDetailPath('7')` + "/info". The path is appended as it
 * stands, so it must begin with a slash. `T` is only a compile-time claim about the answer;
 * without it the caller gets `unknown` and has to narrow it.
 */
const get =
  <T = unknown>(path: string) =>
  (userId: string, params?: object, options?: { isShowToast: 'none' }) =>
    GET<T>({ url: staffDetailPath(userId) + path, params, ...options })

export const getStaffDetailInfo = get<StaffDetailInfo | null>('/info')
export const getLatestSummary = get<SummaryRecord | null>('/summary/latest')
export const getStaffSummaryHistory = get<CursorPage<SummaryRecord> | null>('/summary/history')
export const getStaffViewRecords = get<{
  items?: StaffViewRecord[]
  pageNum?: number
  total?: number
} | null>('/view-records')
export const getStaffCapability = get('/capability')
export const getStaffDealCapability = get('/deal-capability')
export const getStaffMetrics = get<{ items?: StaffMetric[] | null } | null>('/metrics')
export const getStaffTriggerRecords = get('/triggers')
export const getStaffTriggerDetail = get('/triggers/detail')
export const getJourneyOptions = get<Record<string, any> | null>('/journey/options')

export const pageStaffJourney = (userId: string, params: object) =>
  POST<unknown>({ url: `${staffDetailPath(userId)}/journey/page`, params })

export const sendViewEvent = (userId: string, params: { eventId: string; viewTime: string }) =>
  POST({ url: `${staffDetailPath(userId)}/view-events`, params, isShowToast: 'none' })

export const requestFirstViewSummary = (userId: string) =>
  POST<SummaryRecord | null>({
    url: `${staffDetailPath(userId)}/summary/first-view`,
    params: {},
    isShowToast: 'none',
  })

/**
 * The task id is encoded to stay one path segment: "a/b" is sent as "a%2Fb". Both the answer and
 * its `retryTaskId` can be missing, so check before following the new task.
 */
export const retryStaffSummary = (userId: string, taskId: string) =>
  POST<{ retryTaskId?: string } | null>({
    url: `${staffDetailPath(userId)}/summary/history/${encodeURIComponent(taskId)}/retry`,
    params: {},
  })

/**
 * The left side of the comparison is in the path and the right side in the body, so swapping the
 * two ids swaps the sides.
 */
export const compareStaff = (userId: string, params: PeriodFields & { rightUserId: string }) =>
  POST<unknown>({ url: staffComparePath(userId), params })

/**
 * Takes the same body as `compareStaff`, but shows no toast on failure.
 */
export const compareDealCapability = (userId: string, params: PeriodFields & { rightUserId: string }) =>
  POST<unknown>({ url: `${staffComparePath(userId)}/deal-capability`, params, isShowToast: 'none' })
