/** Deal applications. These requests are members of `customerCenterApi`. */
import { type VrzPage, vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { TradeModifyRecord } from '../../houses/houseRecords'
import type {
  DealApplication,
  DealApplicationDetail,
  DealCustomerGroup,
  PricedHouse,
  SaleBelongCustomer,
  StackedDiscounts,
  Subscription,
} from './dealRecords'
import type { Id } from './records'

/**
 * The prefix already ends in the version, so a request of another version can't be built on it.
 */
const apply = `${vrzServicePrefixes.vazavivCrm}/deal/apply/v1/app`
/**
 * Detail, approval and withdrawal each take a single `applyId`; rejection doesn't use this type,
 * since it takes a list, `applyIds`, and a required reason for the whole list.
 */
type ApplyKey = { applyId: Id }

/**
 * In each entry the first type is that of the response's data and the second that of the
 * parameters. Where the second is missing, as in `getCusOrderList`, nothing here states which
 * fields the request needs. A `| null` is part of the result, so callers have to test for it
 * before reading a field. The spelling `cancle` is in the path as well as in the key, and the two
 * have to be changed separately.
 */
export const dealApplyRequests = {
  addApply: vrzEndpoint<{ delayHour?: number } | null, DealApplication>('POST', `${apply}/add`),
  queryApplyDetail: vrzEndpoint<DealApplicationDetail | null, ApplyKey>('GET', `${apply}/detail`),
  approveApply: vrzEndpoint<void, ApplyKey>('POST', `${apply}/approve`),
  rejectApply: vrzEndpoint<void, { applyIds: Id[]; rejectReason: string; rejectAttachs?: string[] }>(
    'POST',
    `${apply}/reject`,
  ),
  cancleApply: vrzEndpoint<void, ApplyKey>('POST', `${apply}/cancle`),
  /** `data` is the id of the house's application under review, or empty. */
  queryAuditingApply: vrzEndpoint<Id | null, { houseId: Id }>('GET', `${apply}/auditing-apply`),
  getSaleBelongCusPage: vrzEndpoint<VrzPage<SaleBelongCustomer>>('POST', `${apply}/sale-belong-cus-page`),
  getCusOrderList: vrzEndpoint<{ oppId: Id }[] | null>('POST', `${apply}/cus-order-list`),
  queryDealCusJoint: vrzEndpoint<DealCustomerGroup[] | null>('POST', `${apply}/deal-cus-joint`),
  getQueryDiscountPay: vrzEndpoint<PricedHouse[] | null>('POST', `${apply}/discount-pay`),
  getQueryDiscountOnDiscount: vrzEndpoint<StackedDiscounts | null>('POST', `${apply}/discount-on-discount`),
  getSub: vrzEndpoint<Subscription | null, { subId: Id }>('GET', `${apply}/sub`),
  getPreCusOfHouse: vrzEndpoint<SaleBelongCustomer[] | null>('GET', `${apply}/pre-cus-of-house`),
  getTradeModifyRecordPage: vrzEndpoint<VrzPage<TradeModifyRecord> | null>(
    'POST',
    `${apply}/trade-modify-record-page`,
  ),
}
