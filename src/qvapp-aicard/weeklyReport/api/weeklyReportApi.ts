/** The weekly badge report. Its reading requests lie under "/out/", so a shared link needs no session. */
import type { PagedList } from '@/api/customerApi'
import { GET, POST, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface WeeklyReportBaseInfo {
  estateName?: string
  startTimeStr?: string
  endTimeStr?: string
  operateIfPush?: boolean
}
/**
 * The number ties a remark to its card, and it stays the same when other sections are switched
 * off.
 */
export interface ReportInterpretation {
  /** The card's number, 1 to 10. */
  reportType: number
  remark?: string
  userId?: string
}
export interface ReportUser {
  id?: string
  name?: string
  avatar?: { url?: string } | null
}
/**
 * Either half may be null. `visitSpecial` comes as a number or a boolean, so test its truthiness
 * rather than comparing it with `true`.
 */
export interface ReportVisit {
  visit?: { id?: string; visitTime?: string; visitSpecial?: number | boolean; specialReason?: string } | null
  customer?: { name?: string; phone?: string; cusStatus?: number } | null
}
export interface ConsultantWork {
  user?: ReportUser | null
  noDealVisitCount?: number
  noDealCusCount?: number
}
/** The cards' responses name the same figures differently; see `cardRecords`. */
export type CardAnswer = Record<string, any>
/**
 * One speech point with the consultants who are to study it. `pushToAll` shows the length of
 * `detailList` as the number of consultants.
 */
export interface StudyTask {
  speechId: string
  detailList: { userId?: string; speechRate: number }[]
}

/**
 * The report's own reads use `out`; the actions use `report`, and so does the preference, even for
 * reading.
 */
const out = `${servicePrefixes.DEFAULT}/out`
const report = `${servicePrefixes.DEFAULT}/app/report`

export const getReportBaseInfo = (reportId: string) =>
  GET<WeeklyReportBaseInfo>({ url: `${out}/report/base-info`, params: { reportId } })
export const getReportInterpretations = (reportId: string) =>
  GET<ReportInterpretation[]>({ url: `${out}/report/interpret`, params: { reportId } })
/**
 * The caller supplies the path, for example from `thirdCards`. `T` is a promise to the compiler
 * only; nothing checks the response against it.
 */
export const getReportCard = <T = CardAnswer>(path: string, reportId: string) =>
  GET<T>({ url: `${out}/${path}`, params: { reportId } })
export const getReportVisits = (path: string, params: { reportId: string; page: number; size: number }) =>
  GET<PagedList<ReportVisit>>({ url: `${out}/${path}`, params })

/**
 * Both the answer and its `select` may be null, so handle each before using the list.
 */
export const getReportPreference = () =>
  GET<{ select?: string[] | null; ifFirst?: boolean } | null>({ url: `${report}/mange/preference-config` })
/**
 * Sends the list of keys as given, under the name `configKey`.
 */
export const saveReportPreference = (configKey: string[]) =>
  PUT({ url: `${report}/mange/preference-config`, params: { configKey }, isFormatParams: true })

/**
 * The task is spread, so `speechId` and `detailList` lie beside `reportId` in the parameters
 * instead of under a key of their own.
 */
export const pushStudyTask = (reportId: string, task: StudyTask) =>
  POST({ url: `${report}/push-study-task`, params: { reportId, ...task } })
/** Without `visitId`, for every unbound visit of the report. */
export const remindBindAudio = (reportId: string, visitId?: string) =>
  POST({ url: `${report}/remind-bind-audio`, params: { reportId, visitId } })
export const remindIncompleteBriefing = (reportId: string, userId?: string) =>
  POST({ url: `${report}/week/incomplete/remind`, params: { userId, reportId } })
/**
 * `reportId` comes after the spread, so the argument wins over a property of the same name in the
 * record.
 */
export const saveInterpretation = (reportId: string, record: ReportInterpretation) =>
  POST({ url: `${report}/save/interpret`, params: { ...record, reportId }, isFormatParams: false })
/**
 * Pushes at once through the flag, whereas `scheduleReportPush` has a path of its own and takes a
 * time.
 */
export const pushReport = (reportId: string) =>
  POST({ url: `${report}/push`, params: { reportId, hasImmediatelyPush: true } })
/**
 * `pushTime` is passed on unchanged, so the caller must already have formatted it.
 */
export const scheduleReportPush = (reportId: string, pushTime: string) =>
  POST({ url: `${report}/push-timing`, params: { reportId, pushTime } })
