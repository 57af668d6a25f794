/*
 * Requests for one customer's intent level, all sent under the customer service prefix. They read
 * the detail with its history and the list of levels, and they accept a suggestion, set a level by
 * hand or ask for a new judgement. Accepting needs the pendingId of a loaded detail. The three
 * writes turn off the request's own toast, so the caller has to report a failure.
 */
import type { VorId } from '@/api/customerApi'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

const prefix = servicePrefixes.CUSTOMER
const isShowToast = 'none'

/** One judgement or change of the level. */
export interface IntentRecord {
  id?: string
  eventType?: string
  sourceType?: string
  sourceLabel?: string
  /** 4, 5: expired. */
  status?: number
  /**
   * recordLevel falls back to the two levels before the change when both levels after it are
   * empty.
   */
  beforeIntentLevel?: string
  afterIntentLevel?: string
  beforeAiIntentLevel?: string
  afterAiIntentLevel?: string
  createTime?: string
  reason?: string
  operatorName?: string
}

export interface IntentDetail {
  /** The level in effect. */
  currentIntentLevel?: string
  aiIntentLevel?: string
  /** Id of an AI suggestion that hasn't been accepted yet. */
  pendingId?: string
  pendingReason?: string
  records?: IntentRecord[]
}

export const getIntentDetail = (vorId: VorId) =>
  serviceGet<IntentDetail>({ prefix, url: '/customer/intent/detail', params: { vorId } })

export const getIntentLevelItems = () =>
  serviceGet<{ value?: string; status?: number }[]>({
    prefix,
    url: '/field/cfg/get-intent-level-items',
  })

export const acceptIntentSuggestion = (params: { pendingId: string }) =>
  servicePost({ prefix, url: '/customer/intent/accept', params, isShowToast })

export const updateIntent = (params: { vorId: VorId; targetIntentLevel: string; operateReason: string }) =>
  servicePost({ prefix, url: '/customer/intent/manual-update', params, isFormatParams: true, isShowToast })

/**
 * The reason may be an empty string here; useIntent demands one only for a change by hand.
 */
export const rejudgeIntent = (params: { vorId: VorId; reason: string }) =>
  servicePost({ prefix, url: '/customer/intent/rejudge', params, isShowToast })
