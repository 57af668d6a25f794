/** Scores of receptions, and the points and risks that were found in them. */
import { isLunexEdition } from '@/config/baseUrl'
import { DELETE, GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import type { SensitivePoint } from './customerPortraitApi'

/** 1 talk, 2 needs, 3 duration, 4 interaction, 5 labels. */
export type ScoringType = number

/** A visit as the score widgets list it; it goes back whole to name what is scored. */
export interface ScoredVisit {
  /** Which visit it is; -1 stands for all of them together. */
  visitTimes?: number
  visitCount?: number
  visitTime?: string
  dealStatus?: number
  visitSpecial?: boolean
  audioCount?: number
  audioIds?: string[]
  hasVideo?: boolean
  visitId?: string
  customerId?: string
}
/** A visit, or all visits of a customer. */
export type VisitQuery = ScoredVisit & { vorId?: string }

export interface ScoreItem {
  scoringType: ScoringType
  title?: string
  score?: number
  totalScore?: number
  /** In the unit of the type: percent, minutes or a count. */
  implementationData?: number
  /** Its share of the whole score in percent. */
  rate?: number
  /** -1: below the standard. */
  trend?: number
}

export interface ServiceScoreCard {
  /** -1: none. */
  serviceScore?: number
  visitScoreDetailList?: ScoreItem[]
}

export interface ScoreFlow {
  /** Set by a person; null: none. */
  serviceScore?: number | null
  /** -1: none. */
  aiServiceScore?: number
  noScore?: boolean
  scoreFlowVOList?: {
    createTime?: string
    /** 1 by the AI, 2 by a person. */
    type?: number
    /** 1: a person's score was taken back. */
    hasReset?: number
    operatorUserName?: string
    score?: number
  }[]
}

export interface ReachPoint {
  visitTime?: string
  dimensions?: {
    name: string
    rate?: number
    count?: number
    total?: number
    commentCount?: number
    speeches?: {
      speechId: string
      speechName: string
      matchCount?: number
      commentCount?: number
      audioIds?: string[]
    }[]
  }[]
}

/** A risk of a talk. */
export interface RiskTag {
  speechId?: string
  speechName?: string
  /** The risk was found. */
  hasSelected?: boolean
  dimensionId?: string
  id?: string
  dimensionName?: string
  matches?: { audioId?: string; fileId?: string }[]
  matchesCount?: number
  matchCount?: number
  commentCount?: number
  audioIds?: string[]
}

interface PointList {
  /** true, or the text. */
  show?: boolean | string
  allPoints?: SensitivePoint[]
}
export interface ScoreTypeConfig {
  type?: ScoringType
  /** `modelId` "0": all models. */
  scoreModelList?: { modelId?: string; modelName?: string; name?: string }[]
}

/** Of the edition at this moment, unless the caller knows better. */
const scores = (isLunex = isLunexEdition()) =>
  `${isLunex ? servicePrefixes.LUNEX_AI_VOICE : servicePrefixes.DEFAULT}/visit-score`
const ask =
  <T>(path: string) =>
  (params: VisitQuery = {}) =>
    POST<T>({ url: scores() + path, params })
const quiet = { isShowToast: 'none' } as const

/** Empty parameters are sent too. */
export const deleteFocus = (params: { id: string; reason?: string }) =>
  DELETE({ url: `${servicePrefixes.PANKE}/focus/delete-focus`, params, isFormatParams: false })

export const visitScoreApi = Object.freeze({
  deleteFocus,
  visitScoreSellingPointReachRecord: (params: { customerId?: string } = {}) =>
    GET<ScoredVisit[]>({ url: `${scores()}/card/selling-point-reach-record`, params }),
  visitScoreFindConfig: (params: { customerId?: string } = {}) =>
    GET<ScoreTypeConfig[]>({ url: `${scores()}/find/config`, params }),
  /** Without a visit, the risks of all the customer's visits. */
  riskVorList: (params: { customerId?: string; visitId?: string | null } = {}) =>
    GET<{ risk?: { tags?: RiskTag[] } }>({ url: `${servicePrefixes.PANKE}/risk/vor/list`, params }),
  visitScoreLabelDetail: ask<{ labelGroup: string; labelValue: string[] }[]>('/card/label/detail'),
  visitScoreSellingPointReach: (
    params: { visitId?: string; customerId?: string; type?: ScoringType; modelType?: ScoringType } = {},
  ) => POST<{ points?: ReachPoint[] }>({ url: `${scores()}/card/selling-point-reach`, params }),
  visitScoreCardDetailInfo: (params: VisitQuery & { type?: ScoringType } = {}) =>
    POST<ScoreItem>({ url: `${scores()}/card/detail/info`, params }),
  /** `hasReset` 1 takes a person's score back, 0 sets one. */
  visitScoreCardReset: (params: VisitQuery & { hasReset?: 0 | 1; score?: number } = {}) =>
    POST({ url: `${scores()}/card/reset`, params }),
  visitScoreCardFlowList: ask<ScoreFlow>('/card/flow/list'),
  /** A clinic visit is known only to the second line's service. */
  visitScoreCardInfo: (params: VisitQuery = {}, isLunex?: boolean) =>
    POST<ServiceScoreCard>({ url: `${scores(isLunex)}/card/info`, params }),
  visitScoreCardDiagnosis: ({ visitId }: VisitQuery = {}) =>
    POST({ url: `${scores()}/card/diagnosis`, params: { visitId }, ...quiet }),
  /** One service for all editions. */
  visitScoreCardDiagnosisAggregate: ({ customerId }: VisitQuery = {}) =>
    POST({
      url: `${servicePrefixes.DEFAULT}/visit-score/card/diagnosis/aggregate`,
      params: { customerId },
      ...quiet,
    }),
  pankeFocusList: (params: { customerId?: string } = {}) =>
    GET<PointList>({ url: `${servicePrefixes.PANKE}/focus/vor/list`, params }),
  pankePointList: (params: { customerId?: string } = {}) =>
    GET<PointList>({ url: `${servicePrefixes.PANKE}/focus/vor/point/list`, params }),
})

/** Does the tenant score receptions? Nothing when that is not known. */
export async function fetchHasServiceScore(): Promise<boolean | undefined> {
  const { error, data } = await serviceGet<ScoreTypeConfig[]>({
    url: '/visit-score/find/config',
  })
  if (error) return undefined
  return Array.isArray(data) && data.length > 0
}
