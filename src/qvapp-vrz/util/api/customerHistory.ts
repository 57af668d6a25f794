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

/** A subscription or a signing. */
export interface DealRecord {
  houseName?: string
  saleName?: string
  salePhone?: string
  dealMoney?: number | string | null
  dealDate?: string
  status?: number | null
  payments?: { name?: string; money?: number | string; paidTime?: string }[] | null
}

export interface DealHistory {
  pres?: PreSubscriptionRecord[] | null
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

/** The address is URI-encoded. */
export const fetchRecordUrl = vrzEndpoint<string, { recordId: Id }>('GET', '/voice/getRecordUrl')

export const fetchReportProgress = vrzEndpoint<ReportProgressEvent[], { oppId: Id }>(
  'GET',
  `${vrzServicePrefixes.rep}/report/v1/crm/rep-progress`,
)
