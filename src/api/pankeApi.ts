/** Requests to the review service. */
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceDelete, serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { AiVoiceCustomerId, VorId } from './customerApi'

export * from './panke/records'
export * from './panke/session'

/**
 * The service helpers take it apart from the url, whereas a plain `POST` needs it written into the
 * url.
 */
const prefix = servicePrefixes.PANKE

/** A guided review of a customer. */
export interface PankeSop {
  id: string
  visitId?: string
  stage?: number
  status?: number
  /** 3 by voice, 4 typed, 5 typed without texts. */
  type?: number
  sopFinished?: boolean
  analysisFinished?: boolean
}

/** A finished review session. */
export interface PankeSopSubmit {
  /**
   * Required here, while `submitSop` can go without one: this submission always refers to a
   * session that has an id.
   */
  id: string
  customerId: VorId
  visitId?: string
  /** 3 by voice, 4 typed, 5 typed without texts. */
  type: number
  /** Seconds. */
  duration: number
  stage: number
  fileId?: string
  salesManagerIntentLevel?: string
  summary?: string
  followStrategy?: string
}

/**
 * Shared by the requests that look deeper into one tag. All of it is optional, and each method
 * adds the fields that it needs.
 */
type Reanalysis = { reset?: boolean; sopId?: string; tagName?: string }

/**
 * Two ways of failing meet here. Methods on the service helpers don't reject, so their callers
 * test `error`; those on a plain `POST` reject, unless `isReject` is false as in `draftTable`.
 */
export const pankeSopApi = {
  /** `type` 1 of the reception, 2 of the customer. */
  visitScoreMomInfo: (params: { visitId: string; customerId: AiVoiceCustomerId; type: number }) =>
    servicePost<{ score: number; compareDiff?: number; scoringType: number }[]>({
      url: '/visit-score/card/mom-info',
      params,
    }),
  // `type` may be a text or a number here; `submitSopV3` takes only a number. No toast option is
  // set, so failures are shown in the default way.
  submitSop: (params: {
    id?: string
    visitId?: string
    customerId: VorId
    type: number | string
    fileId?: string
    duration: number
    stage: number
  }) => servicePost<string>({ prefix, url: '/panke/sop/v2/submit', params, isFormatParams: true }),
  /** The session says itself what failed, and nothing when it ends in the background. */
  submitSopV3: (params: PankeSopSubmit) =>
    servicePost<string>({
      prefix,
      url: '/panke/sop/v3/submit',
      params,
      isFormatParams: true,
      isShowToast: 'none',
    }),
  // The id is written into the query by hand, so it has to be encoded: "a&b" becomes "a%26b" and
  // stays one value.
  deleteSop: ({ bizId }: { bizId: string }) =>
    serviceDelete({ prefix, url: `/panke/sop/v2/delete?bizId=${encodeURIComponent(bizId)}` }),
  deeplyExplore: (params: Reanalysis & { tagValue?: string }) =>
    servicePost<string>({ prefix, url: '/panke/sop/deeplyExplore', params }),
  /** Empty data: no review yet. `type` 3 by voice, 4 typed. */
  lastPankeSop: (params: { vorId: VorId; type?: number }, options?: { isShowToast: 'none' }) =>
    serviceGet<Partial<PankeSop>>({ prefix, url: '/panke/sop/last-panke-sop', params, ...options }),
  // The id goes out twice, encoded in the path and as it is in the body. Both come from the same
  // argument and must stay equal.
  sopDetail: ({ sopId }: { sopId: string }) =>
    servicePost<Partial<PankeSop> & { duration?: number; salesManagerIntentLevel?: string }>({
      prefix,
      url: `/panke/sop/v2/detail/${encodeURIComponent(sopId)}`,
      params: { sopId },
    }),
  /** `taskType` 1 the summary, 2 the follow-up strategy. */
  sopReanalysis: (params: { sopId: string; taskType: number }) =>
    servicePost({ prefix, url: '/panke/sop/v2/sopReanalysis', params }),
  /** Whether the project has guided reviews. */
  hasSopAuth: () => serviceGet<boolean>({ prefix, url: '/panke/sop/has-auth' }),
  // The answer can lack both the stage and `bizId`, so callers must handle a customer without
  // either.
  sopStage: ({ vorId }: { vorId: VorId }) =>
    servicePost<{ stage?: number; bizId?: string }>({
      prefix,
      url: `/panke/sop/v2/${encodeURIComponent(vorId)}/stage`,
      params: { vorId },
    }),
  // Goes to the customer service rather than the review service, hence the full url with another
  // prefix. The result is one page in `content`, with the `total` beside it.
  deepExcavation: (
    params: Reanalysis & {
      customerId: VorId
      fieldId: string
      size: number
      page: number
      valueStructs?: any
    },
  ) =>
    POST<{ content: any[]; total: number }>({
      url: `${servicePrefixes.CUSTOMER}/customer/deep/excavation`,
      params,
    }),
  internetTagSearch: (params: Reanalysis & { visitId?: string; fieldId: string; tagValue?: string }) =>
    POST<{ title: string; titleUrl: string; content: string; logoUrl?: string; logoName?: string }[]>({
      url: `${prefix}/panke/tag/internet/search`,
      params,
    }),
  // A failure neither rejects nor shows a toast; a caller who wants to know of it must look at the
  // answer.
  draftTable: (params: object) =>
    POST({ url: `${prefix}/app/panke/draftTable`, params, isReject: false, isShowToast: 'none' }),
}
