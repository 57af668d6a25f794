/** Rich (5G) messages: follow-up after a visit, and competitor interception. */
import { AppConfig } from '@/config/baseUrl'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceDelete, serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { PagedList } from './customerApi'

/**
 * The service helpers take this as a separate option, while `messageContentUrl` joins it into the
 * address by hand, so a change here moves both.
 */
const prefix = servicePrefixes.MARK
const intercept = '/competitors/intercept'
/** For requests whose failure the page reports itself. */
const silent = { isShowToast: 'none' } as const

export interface MessageStat {
  totalMessageNum?: number
  sendSuccessNum?: number
  keepFundsNum?: number
}
export interface MessageAccountStat {
  totalStatDTO?: MessageStat | null
  departureFollowStatDTO?: MessageStat | null
  competitorsInterceptStatDTO?: MessageStat | null
}
/** Each condition is a list of codes joined by ","; "" means no condition. */
export type CustomerGroupRule = Record<'visitStatus' | 'intentLevel' | 'visitDuration', string>
export interface DepartureFollowRule {
  followId?: string
  hasOpen: number
  /** 1: sent automatically, 0: by hand. */
  hasAutomatic: number
  /**
   * Each entry is one customer group. An entry may leave out any of the three conditions, and the
   * list itself may be null or absent, so check for both before looping.
   */
  ruleDetailList?: Partial<CustomerGroupRule>[] | null
}
/**
 * Shared by the follow-up and the interception record lists; each request adds its own filters to
 * it.
 */
export interface SendRecordQuery {
  page: number
  size: number
  startTime?: string
  endTime?: string
  sendStatus?: string
}
export interface FollowUpSmsRecord {
  contentId?: string
  sendTime?: string
  customerName?: string
  customerPhone?: string
  sendStatus?: string
  userName?: string
  avatar?: { url?: string } | null
}
export type OperationType = 'SEND_MESSAGE' | 'KEEP_FUNDS'
export interface InterceptionFlowRecord {
  taskId?: string
  createTime?: string
  propertyName?: string
  customerPhone?: string
  sendStatus?: string
}
/**
 * `sendNum` goes out as text here but comes back as a number in `InterceptionTask`, so convert it
 * before comparing the two.
 */
export interface InterceptionTaskInput {
  region: string
  propertyName: string
  sendNum: string
}
export interface InterceptionTask {
  id: string
  createTime?: string
  propertyName?: string
  sendNum?: number
  sendSuccessNum?: number
  keepFundsNum?: number
  sendStatus?: string
}

export const fetchMessageStat = () => serviceGet<MessageAccountStat>({ prefix, url: '/message/account/stat' })

export const getFollowRule = () =>
  serviceGet<DepartureFollowRule>({ prefix, url: '/departure/follow/rule/config', ...silent })
/**
 * `isFormatParams: false` sends empty values too. A condition that was cleared to "" therefore
 * reaches the server as "no condition" instead of dropping out of the request.
 */
export const saveFollowRule = (params: DepartureFollowRule) =>
  servicePost({ prefix, url: '/departure/follow/save', params, isFormatParams: false, ...silent })
export const getFollowMessages = (params: SendRecordQuery & { key?: string }) =>
  servicePost<PagedList<FollowUpSmsRecord>>({
    prefix,
    url: '/departure/follow/message/page',
    params,
    ...silent,
  })
export const sendFollowMessage = (params: { customerPhone: string; contentId: string; todoId: string }) =>
  servicePost({ prefix, url: '/departure/follow/content/send/message', params, ...silent })
/**
 * Sends no request, only builds a full address, which is why the host and prefix are joined here.
 * Encoding keeps the id within one path segment: "a/b" becomes "a%2Fb".
 */
export const messageContentUrl = (contentId: string) =>
  `${AppConfig.vorane}${prefix}/out/content/${encodeURIComponent(contentId)}`

export const getInterceptionTasks = (params: { page: number; size: number }) =>
  servicePost<PagedList<InterceptionTask>>({ prefix, url: `${intercept}/task/page`, params })
export const saveInterceptionTask = (params: InterceptionTaskInput) =>
  servicePost({ prefix, url: `${intercept}/task/save`, params, isFormatParams: true })
/**
 * The id travels twice: encoded in the path, where a "/" would otherwise split it, and as it is in
 * the parameters.
 */
export const cancelInterceptionTask = (taskId: string) =>
  serviceDelete({
    prefix,
    url: `${intercept}/task/${encodeURIComponent(taskId)}`,
    params: { taskId },
    ...silent,
  })
/**
 * Asks for page 1 with 100 rows and no more, so of 130 names the last 30 are not returned. A row
 * may lack its `propertyName`.
 */
export const getCompetitorNames = (operationType: OperationType) =>
  servicePost<PagedList<{ propertyName?: string }>>({
    prefix,
    url: `${intercept}/flow/property/page`,
    params: { page: 1, size: 100, operationType },
  })
export const getInterceptionFlow = (
  params: SendRecordQuery & { customerPhone?: string; operationType?: OperationType; propertyName?: string },
) =>
  servicePost<PagedList<InterceptionFlowRecord>>({ prefix, url: `${intercept}/flow/page`, params, ...silent })
