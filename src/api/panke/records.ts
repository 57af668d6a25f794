/** Review records: what a salesperson writes down of a customer after a visit. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { PagedList, VorId } from '../customerApi'

const prefix = servicePrefixes.PANKE
const app = `${prefix}/app/panke`

/** A row of the review list. */
export interface PankeRecord {
  eventRecordId: string
  cusName?: string
  cusPhone?: string
  cusHead?: { url?: string } | null
  /** 1 followed, 2 invalid. */
  customerStatus?: number
  /** 0: the record is not complete. */
  status?: number
  majorUserName?: string
  createTime?: string
  /** Why it needs no completion. */
  remark?: string
  intentLevel?: string
  gender?: number
}

export interface PankeQuery {
  page: number
  size: number
  /** Keyword. */
  key?: string
  userIds?: string[]
  tempCondition?: { conditions?: object[] }
}

export const getPankePage = (params: PankeQuery, options?: Pick<HttpRequestOptions, 'isShowToast'>) =>
  POST<PagedList<PankeRecord>>({ url: `${app}/page`, params, ...options })

export interface PankeVisitInfo {
  cusInfo?: {
    cusId?: string
    cusName?: string
    cusGender?: '男' | '女' | (string & {})
    cusPhone?: string
    cusHead?: { url?: string } | null
    /** The text of the visit's ordinal. */
    cusStatus?: string
  }
  majorUserName?: string
  visitId?: string
  visitAudioIds?: string[]
  beginTime?: number | string
  visitTime?: string
  /** A text. */
  duration?: string
}
type RecordId = { eventRecordId: string }

/** Rejects on a failure, after its toast. */
export const getTableCusVisitInfo = (params: RecordId) =>
  POST<PankeVisitInfo>({ url: `${app}/tableCusVisitInfo`, params })
/** Never rejects: test `error`. */
export const loadTableCusVisitInfo = (params: RecordId) =>
  servicePost<PankeVisitInfo>({ prefix, url: '/app/panke/tableCusVisitInfo', params })

/** true: the salesperson was reminded to complete the record. */
export const getImproveRemind = (params: RecordId) =>
  GET<boolean>({ url: `${app}/im/push/improveRemind`, params })

export const savePankeTableField = (params: {
  eventRecordId: string
  fieldId: string
  structured?: unknown
  /** Joined by ",". */
  valueId?: string
  /** A percentage is a number. */
  value?: string | number
  valueStructs?: { valueId?: string; value?: string; isOther?: 0 | 1 }[]
}) => POST({ url: `${app}/table/field`, params, isFormatParams: false })

/** Where a field of the review is edited. */
export interface TransitRecord {
  /** "open" when absent. */
  action?: 'open' | 'request' | (string & {})
  target?: { url?: string; p?: Record<string, any> }
}

export const queryPankeIm = (params: { customerId: unknown; type: number; fieldId?: string }) =>
  POST<TransitRecord>({ url: `${app}/vor/im/query`, params })

/** Code "0": the profile text is being written anew. */
export const regenerateWhiteDesc = (params: RecordId) =>
  GET({ url: `${prefix}/white/desc/regenerate`, params })

export interface SkipQuestionRule {
  fieldId: string
  relation?: string
  /** The expression of a "custom" relation. */
  relationValue?: string
  conditions?: any[]
}
export const getFieldShowRule = (params: object = {}) =>
  serviceGet<SkipQuestionRule[]>({ prefix, url: '/app/panke/field/show-rule', params })

// The figures of a record, and those of a customer

const figure =
  <T>(url: string) =>
  (params: Partial<RecordId> & { customerId?: VorId | string; vorId?: VorId } = {}) =>
    serviceGet<T>({ prefix, url: `/app/panke${url}`, params })

export const getCollaborateCusCount = figure<{ count?: number }>('/manage/collaborate/cus-count')
export const getPankeAiRate = figure<{ rate?: number }>('/ai-rate')
export const getPanDuration = figure<{ duration?: number }>('/v2/pan-duration')
export const getVorCollaborateCusCount = figure<{ count?: number }>('/vor/manage/collaborate/cus-count')
export const getVorAiRate = figure<{ rate?: number }>('/vor/ai-rate')
export const getVorPanDuration = figure<{ duration?: number }>('/vor/pan-duration')
