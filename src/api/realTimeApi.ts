/** Running receptions: the pieces that the badge has sent, and what the analysis makes of them minute by minute. */
import { listOf } from '@/qv-base/http/dataOf'
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** A piece of a reception's recording, one file. */
export interface VisitAudioFragment {
  fileId: { id: string; url: string }
  startTime: string
  endTime: string
  /** ms */
  duration: number
  deviceName?: string
  sn?: string
}

/** What the consultant should know at once. */
export const reminderTags = { forcing: 20, missing: 30 } as const
export type ReminderKind = keyof typeof reminderTags

/** 0 and 1 under way, -1 failed; any other state is an end. */
export const isAnalysing = (status?: number) => status === 0 || status === 1

/** One analysed piece of a reception. */
export interface RealTimeRecordStep {
  /** Its sound; tells the step from all others. */
  fileId: string
  fragmentId?: string
  startTime: string
  endTime: string
  /** See `reminderTags`; others say nothing here. */
  tagValue?: number[]
  theme?: string
  /** 0 and 1 analysing, 2 done, -1 failed, 3 nothing was said. */
  status: number
  summary?: string
  /** What this user thought of its reminder: 1 right, 0 wrong. */
  feedbackAccuracy?: number | string | null
}
/** What one template has made of all pieces. */
export interface RealTimeRecordGroup {
  templateId: string
  templateName: string
  templateType?: string | number
  infos: RealTimeRecordStep[]
}
export interface RealTimeSummary {
  templateId?: string
  templateName?: string
  status?: number
  /** Markdown. */
  summary?: string
  updateTime?: string
}

export interface RealTimeMoment {
  startTime: string
  endTime: string
  fileId?: string
}
/** The consultant pushes the customer to close. */
export interface ForcingDetail {
  forcingSummary?: string
  status?: number
  forcingTimeRange?: RealTimeMoment[]
  updateTime?: string
}
/** The customer is about to be lost. */
export interface MissingDetail {
  missingSummary?: string
  status?: number
  missingTimeRange?: RealTimeMoment[]
  updateTime?: string
}
export interface RealTimeRiskInfo {
  /** 0: there is no risk. */
  status: number
  /** Markdown. */
  riskSummary: string
  riskTimeRange: RealTimeMoment[]
  updateTime: string
}

/** A judgement on a reminder, with what it was about. */
export interface RealTimeFeedback {
  estateId?: string
  estateName?: string
  userId?: string
  userName?: string
  /** 1 right, 0 wrong, -1 closed without an answer. */
  accuracy: 1 | 0 | -1
  errorReason: string
  virtuallyVisitId?: string
  visitId?: string
  customerName?: string
  customerPhone?: string
  visitTime?: string
  dealStatus?: unknown
  consultantName?: string
  logicFragmentId?: string
  summary?: string
  summaryForcing?: string
}

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

const service = servicePrefixes.VORANE_AUDIO
const live = `${service}/app/real/time`
const ofVisit =
  <T>(path: string) =>
  (visitId: string, options?: Options) =>
    GET<T>({ url: `${live}/${path}`, params: { visitId }, ...options })
const riskOf = (visitId: string) => `risk/${encodeURIComponent(visitId)}`

const getFragments = ofVisit<VisitAudioFragment[]>('fragments')
/** Oldest first; only those whose sound has arrived. */
export async function getVisitFragments(visitId: string, options?: Options) {
  const answer = await getFragments(visitId, options)
  return { ...answer, data: listOf(answer.data).filter(({ fileId }) => fileId?.url) }
}
export const getRealTimeFragmentSummary = ofVisit<RealTimeRecordGroup[]>('fragment-summary')
export const getRealTimeSummary = ofVisit<RealTimeSummary>('summary')
export const getForcingDetail = ofVisit<ForcingDetail>('forcing')
export const getMissingDetail = ofVisit<MissingDetail>('missing')
export const getRiskSummary = (visitId: string, options?: Options) =>
  GET<RealTimeRiskInfo | undefined>({ url: `${live}/analysis/${riskOf(visitId)}`, ...options })

/** `virtuallyId` is the badge's reception. */
export const startRealTimeAnalysis = (params: { virtuallyId: string }) =>
  POST({ url: `${live}/analysis/start`, params })
export const reanalyzeForcingSummary = (visitId: string) =>
  POST({ url: `${live}/reanalysis/forcing`, params: { visitId } })
export const reanalyzeRiskSummary = (visitId: string) =>
  POST({ url: `${live}/reanalysis/${riskOf(visitId)}` })
export const reanalyzeFragment = (params: { fragmentId: string; templateId?: string | number }) =>
  POST({ url: `${live}/reanalysis/summarize/fragment/template`, params })
export const submitTemplateAnalysis = (
  params: { bizId: string; dataSource: string; level2Type: string; templateId: string },
  options?: Options,
) => POST({ url: `${live}/reanalysis/template`, params, isFormatParams: true, ...options })

export const saveRealTimeFeedback = (params: RealTimeFeedback, options?: Options) =>
  POST({ url: `${service}/real/time/feedback`, params, isFormatParams: true, ...options })
export const getRealTimeFeedbackList = (params: {
  userId?: string
  virtuallyVisitId: string
  visitId: string
}) => POST<{ accuracy: number }[]>({ url: `${service}/real/time/feedback-list`, params })
