/** Requests of the page behind a shared link. Those under "/out/" need no session. */
import type { CustomerRecord, CustomerTodo, VorId } from '@/api/customerApi'
import type { CommentRecord } from '@/api/customerCommentApi'
import type { JourneyItem, VisitPoints } from '@/api/customerPortraitApi'
import type { ReachPoint, RiskTag, ScoredVisit, ScoreTypeConfig, ServiceScoreCard } from '@/api/visitScoreApi'
import { GET, POST, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface ShareLinkStatus {
  /**
   * The intersection with {} keeps the three literals as suggestions in an editor while any other
   * string is accepted too; refusalOf treats such a status as no refusal.
   */
  status?: 'valid' | 'invalid' | 'expired' | (string & {})
  /** Shown instead of the status text. */
  invalidReason?: string
  /**
   * useSharedLink replaces a missing id with an empty string before it asks for the customer.
   */
  collaborateId?: string
  tenantId?: string
  estateId?: string
}

export type SharedCustomerRecord = CustomerRecord

export interface ViewerRecord {
  /** For a viewer inside the project, the user id. */
  userKey: string
  userName?: string
  avatar?: string | { url?: string } | null
  count?: number
}
export interface ViewLog {
  innerMembers?: ViewerRecord[]
  outMembers?: ViewerRecord[]
}

/**
 * On the shared page the id comes out of the validated link, so outValidateLink has to answer
 * before a request that takes it.
 */
interface Collaboration {
  collaborateId: string
}
/** `customerId` is the id in the badge service. */
interface CustomerPlace {
  customerId?: string
  tenantId?: string
  estateId?: string
}

const { CUSTOMER, DEFAULT, PANKE } = servicePrefixes
/**
 * Encodes a value as one path segment: a token "a/b" becomes "a%2Fb" and can't add a level to the
 * path.
 */
const segment = encodeURIComponent

export const shareDetailApi = {
  // The token travels twice, encoded in the path and again among the params.
  outValidateLink: (params: { token: string }) =>
    GET<ShareLinkStatus>({ url: `${CUSTOMER}/out/validate-link/${segment(params.token)}`, params }),
  outCollaborateCusInfo: (params: Collaboration) =>
    GET<CustomerRecord>({ url: `${CUSTOMER}/out/collaborate-cus-info`, params }),
  // A failure surfaces as the error and retry of useSharedLink's load, with the toast turned off
  // here.
  outCusVisitInfo: (params: Collaboration) =>
    GET<SharedCustomerRecord>({
      url: `${CUSTOMER}/out/customer/detail/${segment(params.collaborateId)}`,
      params,
      isShowToast: 'none',
    }),
  collaborateBaseInfo: (params: Collaboration) =>
    GET({ url: `${CUSTOMER}/out/collaborate-base-info`, params }),

  // This and outSellingPointReachRecord fit ScoreRequests as they are, and outsideRequests passes
  // them on without a wrapper.
  outVisitScoreCardInfo: (params?: ScoredVisit) =>
    POST<ServiceScoreCard>({ url: `${DEFAULT}/out/visit-score/card/info`, params }),
  outSellingPointReachRecord: (params?: { customerId?: string }) =>
    GET<ScoredVisit[]>({ url: `${DEFAULT}/out/visit-score/card/selling-point-reach-record`, params }),
  outVisitScoreFindConfig: (params: { customerId?: string }) =>
    GET<ScoreTypeConfig[]>({ url: `${DEFAULT}/out/visit-score/find/config`, params }),
  // outsideRequests adds the customer's place to each call and takes only visitId from its caller.
  outRiskList: (params: CustomerPlace & { visitId?: string | null }) =>
    GET<{ risk?: { tags?: RiskTag[] } }>({ url: `${PANKE}/out/risk/vor/list`, params }),
  // outsideRequests spreads the place after the caller's params, so the customer and project of
  // the link win over any that the caller names.
  outSellingPointReach: (params: CustomerPlace & { visitId?: string; type?: number; modelType?: number }) =>
    GET<{ points?: ReachPoint[] }>({
      url: `${PANKE}/out/app/panke/vor/customer/selling-point-reach`,
      params,
    }),

  // With an empty customerId outsideRequests doesn't call this or pointList, but answers with
  // empty data itself.
  focusList: (params: CustomerPlace) => GET<VisitPoints>({ url: `${PANKE}/out/focus/vor/list`, params }),
  pointList: (params: CustomerPlace) =>
    GET<VisitPoints>({ url: `${PANKE}/out/focus/vor/point/list`, params }),
  memoToDo: (params: Collaboration & { vorId: VorId }) =>
    POST<CustomerTodo[]>({ url: `${DEFAULT}/out/memo/to-do`, params }),
  outCommentList: (params: Collaboration & { vorId: VorId }) =>
    GET<CommentRecord[]>({ url: `${CUSTOMER}/out/comment/list`, params, isShowToast: 'none' }),
  outCustomerTrajectory: (params: CustomerPlace & { vorId: VorId }) =>
    GET<JourneyItem[]>({ url: `${DEFAULT}/out/trajectory`, params }),

  // useSharedCustomer sends this at the end of its start, once the viewer is settled; userId is
  // undefined without stored user info.
  collaborateViewLog: (
    params: Collaboration & { macId: string; userId?: string; browser: string; system: string },
  ) => POST({ url: `${CUSTOMER}/out/collaborate-view-log`, params }),
  // The path has no "/out/", so the exemption from a session doesn't cover this request, nor the
  // members after it.
  viewLogListNew: (id: VorId, params: { type: number; hasStaff: number }) =>
    GET<ViewLog>({ url: `${CUSTOMER}/customer-collaborate/view-log/${segment(id)}`, params }),
  viewLogList: (params: Collaboration) =>
    GET<ViewLog>({
      url: `${CUSTOMER}/customer-collaborate/${segment(params.collaborateId)}/view-log`,
      params,
    }),
  closeMeShare: (params: { vorId: VorId }) =>
    PUT({ url: `${CUSTOMER}/customer-collaborate/close-me-share`, params }),
  closeMeShareBtn: (params: { vorId: VorId }) =>
    GET<boolean>({ url: `${CUSTOMER}/customer-collaborate/show-me-share-btn`, params }),
}
