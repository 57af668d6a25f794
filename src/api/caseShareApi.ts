/** Tokens of shared recordings and summaries, and reports of their views. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface CaseShareRecord {
  id: string
  tenantId: string
  estateId: string
  audioId: string
}
export interface SummaryShareTokenRequest {
  /** The recording's `audioId`. */
  bizId: string
  tenantId: string
  estateId: string
  userId: string
}
/** What a token of shared summaries stands for. */
export interface SummaryShareRecord {
  /**
   * All optional, unlike `CaseShareRecord`, so callers must handle an answer without ids.
   */
  bizId?: string
  tenantId?: string
  estateId?: string
}
type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

const prefix = servicePrefixes.DEFAULT

/**
 * Goes from a record's id to its token; `findCaseShareByToken` goes back from the token to the
 * record.
 */
export const getCaseShareToken = (caseShareRecordId: string) =>
  GET<string>({ url: `${prefix}/out/share/case/token`, params: { caseShareRecordId } })

export const findCaseShareByToken = (token: string, options?: Options) =>
  GET<CaseShareRecord>({ url: `${prefix}/out/share/case/find/token`, params: { token }, ...options })

/** `type` 1: the shared recording was opened. */
export const reportCaseShareRecord = (params: {
  type: number
  macId: string
  caseShareRecordId: string
  /**
   * Needs `isReject` and `isShowToast` both off, so that a failed report neither rejects nor shows
   * a toast to the viewer.
   */
  audioId?: string
}) => GET({ url: `${prefix}/out/share/case/record`, params, isReject: false, isShowToast: 'none' })

export const getCaseShareCut = (params: object) => GET({ url: `${prefix}/out/share/case/cut`, params })

/**
 * The one request here whose path lacks `/out`. The token it answers is resolved by
 * `findSummaryShareByToken`, not by `findCaseShareByToken`, which asks another endpoint.
 */
export const createCaseShareBaseToken = (params: SummaryShareTokenRequest) =>
  POST<string>({ url: `${prefix}/token/share/base/case/token`, params })

export const findSummaryShareByToken = (token: string, options?: Options) =>
  GET<SummaryShareRecord>({ url: `${prefix}/out/share/base/case/find/token`, params: { token }, ...options })

/**
 * Groups the same functions for callers that want one object; `findSummaryShareByToken` is not in
 * it and has to be imported by name.
 */
export const caseShareApi = {
  getCaseShareToken,
  findCaseShareByToken,
  reportCaseShareRecord,
  getCaseShareCut,
  createCaseShareBaseToken,
}
