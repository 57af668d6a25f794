/** The speech models: what they found in recordings, and the words that they look for. */
import { reportError } from '@/platform/log'
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { getSysConfig, type SysConfig } from './virtualVisit'

/** Two badge lines have services of their own: "lunex" names the second, anything else the first. */
export type VoiceApiPrefix = 'lunex' | (string & {})
const lineOf = (prefix?: VoiceApiPrefix) =>
  prefix === 'lunex' ? servicePrefixes.LUNEX_AI_VOICE : servicePrefixes.DEFAULT

export interface SpeechHit {
  hitId?: string
  modelId?: string
  /** ms from the recording's start. */
  beginTime: number
  endTime: number
  speechId?: string
  speechName?: string
  text?: string
  textContext?: string
  matches?: string[]
  /** 1 judged right, -1 wrong. */
  feedback?: number
  /** 1 risk confirmed, -1 rejected. */
  checkStatus?: number
}
export interface SpeechHitRecord {
  audioId?: string
  fileId?: { id?: string; name?: string; url?: string; audioId?: string } | null
  hitItemList?: SpeechHit[]
  /** A recording that is stored as several files lists them here, with what was found in all of them. */
  logicFileId?: string
  physicalFragmentList?: SpeechHitRecord[] | null
  /** ms */
  duration?: number
  text?: string
  matches?: string[]
  speechId?: string
  speechName?: string
}

/** By recordings, or by a field of the review. */
export const getSpeechHitList = (
  params: {
    audioIds?: string[]
    fileIdList?: string[] | string
    estateId?: string
    speechIdList?: string[]
    [field: string]: unknown
  },
  prefix?: VoiceApiPrefix,
) => POST<SpeechHitRecord[]>({ url: `${lineOf(prefix)}/audio/nlp/speech:hitList`, params })

/** Somebody says whether a hit is right. */
export const markSpeechHit = (params: {
  feedback: 1 | -1
  illustrate: string
  hitId?: string
  modelId?: string
}) => POST({ url: `${servicePrefixes.DEFAULT}/audio/nlp-mark`, params, isFormatParams: false })

/** Records a risk check: 1 confirms the risk, -1 rejects it. */
export const checkHitRisk = (params: { id?: string; checkStatus: 1 | -1 }) =>
  POST({ url: `${servicePrefixes.DEFAULT}/audio/nlp-check`, params })

const riskCheckByProject = new Map<string, boolean>()

/** Whether risk checks replace judgements on risk cards. Cached per project; a failure is not cached. */
export async function isEnableRiskCheck(): Promise<boolean> {
  const project = String(getEstateInfoSync().id)
  if (!riskCheckByProject.has(project)) {
    const response = await getSysConfig({}, quiet).catch(error => reportError('risk check switch', error))
    if (response) riskCheckByProject.set(project, Boolean(response.data?.enableRiskCheck))
  }
  return riskCheckByProject.get(project) ?? false
}

export interface CustomerSpeechHits {
  audioId?: string
  hitItemList?: { beginTime?: number | string; speechList?: { speechId?: string; speechName?: string }[] }[]
}

/** Where in a customer's recordings the words of the profile were said. */
export const getCustomerSpeechHits = (params: { customerId: string }) =>
  POST<CustomerSpeechHits[]>({ url: `${servicePrefixes.DEFAULT}/audio/nlp/customer:hitList`, params })

// prompt words

/** One prompt word of a speech item. */
export interface RuleMapEntry {
  /** Absent until the word is saved. */
  id?: string
  ruleName: string
  /** The word as the model uses it. */
  ruleValue?: string
}
export interface RuleMap {
  positiveRuleMapList?: RuleMapEntry[]
  negativeRuleMapList?: RuleMapEntry[]
  algorithm?: string
}
/** A speech item has two sets of words. */
export type HasLabel = 0 | 1
type Quiet = Pick<HttpRequestOptions, 'isShowToast'>
const quiet: Quiet = { isShowToast: 'none' }

export const fetchRuleMap = (params: { speechId: string; hasLabel: HasLabel }, prefix?: VoiceApiPrefix) =>
  GET<RuleMap>({ url: `${lineOf(prefix)}/model/rule-map`, params, ...quiet })

export const saveRuleMap = (
  params: { speechId: string; hasLabel: HasLabel } & Required<Omit<RuleMap, 'algorithm'>>,
  prefix?: VoiceApiPrefix,
) => POST({ url: `${lineOf(prefix)}/model/rule-map`, params, isFormatParams: true, isReject: false })

export const getModelBySpeechId = (speechId: string, prefix?: VoiceApiPrefix) =>
  GET<{ id: string; modelCategory: number }>({
    url: `${lineOf(prefix)}/model/detail/by-speech-id`,
    params: { speechId },
    ...quiet,
  })

/** Changes to which kinds of model need somebody's approval. */
export const getVoiceSysConfig = (prefix?: VoiceApiPrefix) =>
  GET<SysConfig>({
    url: `${lineOf(prefix)}/sysConfig`,
    ...quiet,
  })

/** The answer while a change to the model waits for approval. All other answers allow the next change. */
export const approvalRunning = 'approving'
export const checkModelRelease = (params: { modelId: string; operator: string }, prefix?: VoiceApiPrefix) =>
  POST<string>({ url: `${lineOf(prefix)}/model/release/v2/check`, params, ...quiet })

// visits of the second line

export const getLunexVisit = (params: { id: string; [field: string]: unknown }) =>
  serviceGet({
    service: servicePrefixes.LUNEX_AI_VOICE,
    url: `/app/visit/${encodeURIComponent(params.id)}`,
    params,
  })

export const getLunexVisitCardData = (params: { cardId: string | number; visitId: string }) =>
  serviceGet({ service: servicePrefixes.LUNEX_AI_VOICE, url: '/app/visit/card/data', params })
