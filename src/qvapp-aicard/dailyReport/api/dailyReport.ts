/** The daily badge report and its feedback page. */
import { GET, POST, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { BadgeVisit } from '../../api/badgeHome'

/**
 * `FeedbackType` is derived from these keys, so a new kind added here widens the type as well. The
 * numbers match the keys of `visitDetailPaths`, where 3 is called `tag`.
 */
export const feedbackKind = { demand: 1, speech: 2, portrait: 3 } as const
export type FeedbackType = keyof typeof feedbackKind

/**
 * A missing or null `rate` is distinct from a rate of 0, so a plain truth test would mix them up.
 */
interface Rate {
  rate?: number | null
  hasAbnormal?: boolean
}
export interface VisitDetailInfo {
  visitInfo: {
    id: string
    visitTime?: string
    /** 2: analysed. */
    analyzeStatus?: number
    /** The manager has marked the visit as viewed. */
    ifAssist?: boolean
    audioCount?: number
    warnCount?: number
    cusStatus?: number
    majorSaleUser?: { name?: string } | null
  }
  customerInfo?: { name?: string; phone?: string } | null
  exInfo?: { speech?: Rate | null; demand?: Rate | null } | null
}
export interface SpeechModelRates {
  modelName?: string
  speechInfos?: { speechId: string; speechName?: string; rate?: number }[] | null
}
export interface DailyReportDetail {
  reportTimeInfo?: { startTime?: string; endTime?: string } | null
  noDealVisitCount?: number
  riskCount?: number
  speech?: Rate | null
  demand?: Rate | null
  visitDetailInfos?: VisitDetailInfo[] | null
  speechList?: SpeechModelRates[] | null
}
/**
 * `matches` and the `fileId` of a match can each be null, so both need a check before the file's
 * id is read.
 */
export interface HitMatches {
  matches?: { fileId?: { id?: string } | null; speechId?: string }[] | null
}
/**
 * `getMissedPoints` returns this shape and `Feedback.feedbackInfo` takes it, so chosen points can
 * be sent back unchanged.
 */
export interface SpeechPoint {
  speechId: string
  speechName?: string
  modelId?: string
  dimensionId?: string
}
export interface VisitScoreDetail {
  visitId?: string
  demandRate?: number | null
  /** `hasSelected`: the analysis hit the point. */
  visitDemands?: (SpeechPoint & HitMatches & { hasSelected?: boolean })[] | null
  audios?: { id: string; name?: string; fileId?: { url?: string } | null }[] | null
}
export interface RecentReport {
  reportId: string
  ifDeal?: boolean
  startStr?: string
  endStr?: string
}
/**
 * Both feedback requests below take this shape and differ only in their path.
 */
export interface Feedback {
  visitId: string
  feedbackContent: string
  feedbackType?: number | string
  feedbackInfo?: SpeechPoint[]
}

const prefix = `${servicePrefixes.DEFAULT}/app/report`
/** An id in the path is repeated in the query. */
const byId = <T>(path: string, key: 'reportId' | 'visitId', id: string) =>
  GET<T>({ url: `${prefix}/${path}/${encodeURIComponent(id)}`, params: { [key]: id } })

/**
 * For the id `a/b`, `byId` asks for `detail/a%2Fb`, which keeps the slash from adding a path
 * segment, while `params` holds the id unencoded.
 */
export const getDailyReport = (reportId: string) => byId<DailyReportDetail>('detail', 'reportId', reportId)
export const getUploadGap = (reportId: string) =>
  byId<{ visitCount?: number; audioNoUpCount?: number; supplier?: string }>(
    'no-up-audio-count',
    'reportId',
    reportId,
  )
export const getRecentReports = (reportId: string) =>
  byId<RecentReport[]>('before-7-info', 'reportId', reportId)
/**
 * Has the same result type as `getVisitRisks`, so one reader can handle both, but the ids aren't
 * interchangeable: each goes out under its own key.
 */
export const getReportRisks = (reportId: string) => byId<HitMatches[]>('sale-risk-info', 'reportId', reportId)
export const getVisitRisks = (visitId: string) => byId<HitMatches[]>('visit-to-risk', 'visitId', visitId)
export const getVisitTags = (visitId: string) =>
  byId<(string | { name?: string })[]>('portrait-tag', 'visitId', visitId)
/**
 * The path has its own word for speech: `speech` asks for `no-select-marketing-visit`, `demand`
 * for `no-select-demand-visit`.
 */
export const getMissedPoints = (type: 'speech' | 'demand', visitId: string) =>
  GET<SpeechPoint[]>({
    url: `${prefix}/no-select-${type === 'speech' ? 'marketing' : 'demand'}-visit`,
    params: { visitId },
  })
export const markVisitViewed = (params: { visitId: string; reportId: string }) =>
  PUT({ url: `${prefix}/assist-visit`, params })

export const submitMissingPointFeedback = (params: Feedback) =>
  POST({ url: `${prefix}/feedback/missing-point`, params, isFormatParams: true })
export const submitTagFeedback = (params: Feedback) =>
  POST({ url: `${prefix}/feedback/tag`, params, isFormatParams: true })

/**
 * By its type a row can hold the visit's fields itself or carry them under `visit`, which may be
 * null, so a reader has to allow for both.
 */
export const getReportVisits = (params: { type: string; visitId?: string; reportId?: string }) =>
  GET<(BadgeVisit & { visit?: BadgeVisit | null })[]>({ url: `${prefix}/report-to-visit`, params })
export const visitDetailPaths: Record<string, string | undefined> = { 1: 'demand', 2: 'speech', 3: 'tag' }
/**
 * `kind` must be a key of `visitDetailPaths`: `2` asks for `visit-speech-detail`. Other kinds have
 * no path, and the `undefined` in the record's type reminds a caller to look the kind up first.
 */
export const getVisitScoreDetail = (kind: string, visitId: string) =>
  GET<VisitScoreDetail>({ url: `${prefix}/visit-${visitDetailPaths[kind]}-detail`, params: { visitId } })
