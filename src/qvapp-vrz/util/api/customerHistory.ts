/** What the customer detail's tabs read. Any field may be null. */
import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { Id } from './records'

export interface PreSubscriptionRecord {
  houseName?: string
  saleName?: string
  salePhone?: string
  preMoney?: number | string | null
  preDate?: string
  expireTime?: string
  /** 0 closed, 1 open, 2 became a subscription, 3 became a signing. */
  preStatus?: number | null
  closeReason?: string
}

type DealKind = 'pre' | 'sub' | 'sign'

export interface DealRecord
  extends
    Partial<Record<`${DealKind}Money`, number | string | null>>,
    Partial<Record<`${DealKind}Date`, string>>,
    Partial<Record<`${DealKind}Status`, number | null>> {
  houseName?: string
  /** The consultant's name and phone, "许诺 13800000001". */
  sale?: string
  /** Stands in for an empty `sale`. */
  belong?: string
  closeReason?: string
  /** `payReally` is a text such as "￥300,000(已回款￥100,000)". */
  returnDetailList?: { payName?: string; payReally?: string; payCloseTime?: string }[] | null
}

export interface DealHistory {
  pres?: DealRecord[] | null
  subs?: DealRecord[] | null
  signs?: DealRecord[] | null
}

interface FollowEntry {
  /** A key of `customerEnums.followType`. */
  followType?: number
  followTime?: string
  followContent?: string
  saleName?: string
  images?: string[] | null
  /** Of a recorded call. */
  recordId?: Id
}

export interface FollowHistory {
  followCount?: number
  visitCount?: number
  followList?: FollowEntry[] | null
}

export interface ReportProgressEvent {
  eventType?: number
  eventDesc?: string
  eventTime?: string
  pcRemark?: string
}

/** The address may be URI-encoded. */
export const fetchRecordUrl = vrzEndpoint<string, { recordId: Id }>('GET', '/voice/getRecordUrl')

export const fetchReportProgress = vrzEndpoint<ReportProgressEvent[], { oppId: Id }>(
  'GET',
  `${vrzServicePrefixes.rep}/report/v1/crm/rep-progress`,
)
