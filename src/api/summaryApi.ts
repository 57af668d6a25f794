/** What the AI writes of a record by templates: the list, its runs and their stream. */
import { AppConfig } from '@/config/baseUrl'
import { DELETE, GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'

export interface SummaryTab {
  /** Empty until the server has named a new run's summary. */
  id: string
  templateId: string
  /** The template's name. */
  question: string
  questionUserId?: string
  questionUserName?: string
  /** ms */
  questionTime?: number
  /** Markdown. */
  reply: string
  /** Shown in place of the reply. */
  highlightingContent?: string
  /** 0 being written, 1 has a result, -1 failed. */
  status: number
  like?: number
  noLike?: number
  likeCount?: number
  noLikeCount?: number
  pinned?: boolean
  /** The answer is written anew each time it is listed. */
  ifDrivingQuestion?: number | boolean
}

/** The data of a stream's message: a text, "[DONE]", or a record. */
export type SummaryStreamChunk =
  | string
  | {
      event?: string
      content?: string
      text?: string
      payload?: { text?: string }
      /** The summary that is being written. */
      qaId?: string
    }

export interface SummaryQuery {
  bizId: string
  bizType?: string | number
  tenantId?: string
  estateId?: string
}
type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

const service = servicePrefixes.TEMPLATE
const wholeList = ({ bizId, bizType, tenantId, estateId }: SummaryQuery) => ({
  bizId,
  type: bizType,
  bizType,
  pageNo: 1,
  pageSize: 100,
  tenantId,
  estateId,
})

export const getSummaryPage = (query: SummaryQuery, options?: Options) =>
  GET<{ content?: SummaryTab[] }>({
    url: `${service}/app/aide/v2/page`,
    params: wholeList(query),
    ...options,
  })
/** For viewers without a login. */
export const getOutsideSummaryPage = (query: SummaryQuery, options?: Options) =>
  GET<{ content?: SummaryTab[] }>({ url: `${service}/app/v2/out/page`, params: wholeList(query), ...options })
export const getCustomerOverviewSummaries = (vorId: string, options?: Options) =>
  GET<SummaryTab[]>({
    url: `${service}/api/template/customer-overview/history`,
    params: { vorId },
    ...options,
  })
/** The summaries of a visit, a follow-up or a recording, as a list or a page of it. */
export const fetchSummaryHistory = (params: { id: string; type?: string | number }, options?: Options) =>
  serviceGet<SummaryTab[] | { content?: SummaryTab[] }>({
    service,
    url: '/api/template/track/history',
    params,
    ...options,
  })

/** How far the server has got with summaries that nobody streams. */
export const getSummaryAnswers = (ids: string[]) =>
  POST<{ id: string; status: number; reply?: string }[]>({
    url: `${service}/app/aide/v2/get-answer`,
    params: { ids },
    isShowToast: 'none',
  })

/** `number` 1 likes, -1 dislikes; the same again takes it back. */
export const likeSummary = (params: { id: string; number: number }) =>
  GET({
    url: `${service}/app/aide/v2/history/like`,
    params,
    isChange: true,
    isReject: false,
    isShowToast: 'none',
  })
export const pinSummary = (id: string) =>
  GET({
    url: `${service}/app/aide/v2/history/pin`,
    params: { id, pinned: true },
    isChange: true,
    isReject: false,
    isShowToast: 'none',
  })
export const deleteSummary = (id: string) =>
  DELETE({
    url: `${service}/app/aide/v2/del-aide-history`,
    params: { id },
    isReject: false,
    isShowToast: 'none',
  })

export interface SummaryRun {
  taskId?: string | number
  runId?: string | number
}
export interface NewSummaryRun {
  /** The template. */
  ownerId: string
  ownerType: 'custom_template' | 'general_template'
  bizId: string
  /** The kind of record that the template's scene analyses. */
  bizType: string
  vorId?: string
  sceneCode?: string
  frontendRequestId: string
}

/** These requests also succeed with code "200", so the caller checks the answer. */
const quietly = { isReject: false, isShowToast: 'none' } as const
export const createSummaryRun = (params: NewSummaryRun) =>
  POST<SummaryRun>({ url: `${service}/api/template/run/create`, params, ...quietly })
export const rerunSummary = (params: { historyId: string; vorId?: string }) =>
  POST<SummaryRun>({ url: `${service}/api/template/run/rerun`, params, ...quietly })
export const summaryRunStreamPath = `${service}/api/template/run/stream`
export const summaryReanalysePath = `${service}/app/aide/v2/reanalyse`
export const summaryRunStreamUrl = () => AppConfig.vorane + summaryRunStreamPath

/** Writes a recording's summaries anew; the server goes on by itself. */
export const regenerateSummaries = (params: { id: string; templateIds: string[]; type?: string }) =>
  POST({ url: `${service}/app/aide/v2/re-template`, params, isShowToast: 'none' })
