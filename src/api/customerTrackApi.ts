/** The tracks of a customer's journey, and what their panels show. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customer/records'
import type { RiskTag } from './visitScoreApi'

const prefix = servicePrefixes.CUSTOMER
const detail = `${prefix}/customer/detail`

export interface Level2Type {
  code: string
  name?: string
}
export interface TrackPayload {
  id?: string
  type?: string | number
  time?: string
  level1Type?: string
  level1TypeV2Code?: string
  level1TypeV2Name?: string
  /** The assigned communication types. */
  level2TypeV2?: Level2Type[] | null
  candidateLevel2V2Type?: Level2Type[] | null
  /** Whether the visit is linked to a badge reception. */
  interflow?: number | string | boolean | null
  virtuallyVisitId?: string
  audioSpecial?: number | string | boolean
  visitSpecial?: number | string | boolean
  audioId?: string | string[] | number | null
  audioIds?: string[] | null
  longAudioId?: string | string[]
  sopType?: number
  followOldMethod?: number | null
  visitId?: string
  visitTime?: string
  visit?: { visitTime?: string }
  visitTimes?: number | null
  visitCount?: number | null
  hasVideo?: boolean
}
/** The payload is stored under the name of the business type. */
export interface TrackItem {
  bizType?: string
  time?: string
  [bizType: string]: unknown
}

/** Returns a list of `TrackItem`, a wrapped list, or payloads keyed by business type. */
export const getCustomerTracks = (params: { vorId: VorId }) =>
  serviceGet<unknown>({ prefix, url: '/customer/detail/tracks', params, isShowToast: 'none' })

export const getAllSaleInfo = (params: { vorId: VorId }) =>
  GET<unknown>({ url: `${detail}/all-sale-info`, params })

export interface AudioSpecialText {
  virtuallyAudioStatus?: 'IN_SERVICE' | 'IN_SYNC' | 'NO_AUDIO' | (string & {})
  /** Uploaded so far, in ms. */
  audioDuration?: number
  noAudioReasonEnums?: string
  endVisitTime?: string
  virtuallyVisitId?: string
  virtualId?: string
  visitId?: string
  realVisitId?: string
}
export const getAudioSpecialText = (id: string, options?: { isShowToast: 'none' }) =>
  GET<AudioSpecialText>({ url: `${detail}/audio-special-text`, params: { id }, ...options })

/** Truthy when the reception is analysed in real time. */
export const fetchAnalysisRange = (params: { visitId: string }) =>
  GET<unknown>({ url: `${detail}/analysis-range`, params })

export interface FollowInfo {
  followId?: string
  /** 10 to 12 are calls, 13 to 15 messages. */
  method?: number
  callConnected?: number | null
  /** ms */
  duration?: number
  count?: number
  /** 0: the consultant began, 1: the customer. */
  followType?: number
}
export const getFollowInfo = (id: string) => GET<FollowInfo>({ url: `${detail}/follow-info`, params: { id } })

export interface SopSummary {
  status?: number | string | null
  /** Seconds. */
  duration?: number
  salesManagerIntentLevel?: string
  summary?: string
  followStrategy?: string
  creatorName?: string
  creatorHeadUrl?: string
}
export const getTrackSopSummary = (sopId: string, options?: { isShowToast: 'none' }) =>
  servicePost<SopSummary>({
    service: servicePrefixes.PANKE,
    url: `/panke/sop/v2/sopSummary/${encodeURIComponent(sopId)}`,
    params: { sopId },
    ...options,
  })

export interface OverviewTask {
  /** 0 waiting, 1 running, 2 done, -1 failed. */
  status?: number
}
type TaskQuery = { vorId: VorId; analysisType: number }
export const getOverviewTaskStatus = (params: TaskQuery, options?: { isShowToast: 'none' }) =>
  GET<OverviewTask>({ url: `${prefix}/customer/overview/task/status`, params, ...options })
export const triggerOverviewTask = (params: TaskQuery) =>
  POST({ url: `${prefix}/customer/overview/task/manual-trigger`, params })

export interface AnalysisIndex {
  saleIndex?: number | string
  demandIndex?: number | string
  riskIndex?: number | string
}
const ofReception =
  <T>(path: string) =>
  (virtuallyVisitId: string, options?: { isShowToast: 'none' }) =>
    GET<T>({ url: servicePrefixes.DEFAULT + path, params: { virtuallyVisitId }, ...options })

export const getAnalyzeIndex = ofReception<AnalysisIndex>('/app/real/time/analyze-index')
export const getRealTimeRisks = ofReception<{ risk?: { tags?: RiskTag[] } }>('/app/real/time/risk/vor/list')
export const getRealTimeSaleList = ofReception<Record<string, any>>('/app/real/time/sale/vor/list')
export const getRealTimeDemandList = ofReception<Record<string, any>>('/app/real/time/demand/vor/list')
export const getRealTimeUserInfo = ofReception<{
  deviceInfoRespVo?: { electricity?: number | null } | null
}>('/real/time/user-info')
