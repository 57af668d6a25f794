/** Deal applications. These requests are members of `customerCenterApi`. */
import { type VrzPage, vrzEndpoint, vrzServicePrefixes } from '../request'
import type { Id } from './records'

const apply = `${vrzServicePrefixes.vazavivCrm}/deal/apply/v1/app`
type ApplyKey = { applyId: Id }

export const dealApplyRequests = {
  addApply: vrzEndpoint<{ delayHour?: number }>('POST', `${apply}/add`),
  queryApplyDetail: vrzEndpoint<any, ApplyKey>('GET', `${apply}/detail`),
  approveApply: vrzEndpoint<void, ApplyKey>('POST', `${apply}/approve`),
  rejectApply: vrzEndpoint<void, { applyIds: Id[]; rejectReason: string; rejectAttachs?: string[] }>(
    'POST',
    `${apply}/reject`,
  ),
  cancleApply: vrzEndpoint<void, ApplyKey>('POST', `${apply}/cancle`),
  /** `data` is the id of the house's application under review, or empty. */
  queryAuditingApply: vrzEndpoint<Id | null, { houseId: Id }>('GET', `${apply}/auditing-apply`),
  getSaleBelongCusPage: vrzEndpoint<VrzPage<any>>('POST', `${apply}/sale-belong-cus-page`),
  getCusOrderList: vrzEndpoint<{ oppId: Id }[]>('POST', `${apply}/cus-order-list`),
  queryDealCusJoint: vrzEndpoint('POST', `${apply}/deal-cus-joint`),
  getQueryDiscountPay: vrzEndpoint('POST', `${apply}/discount-pay`),
  getQueryDiscountOnDiscount: vrzEndpoint('POST', `${apply}/discount-on-discount`),
  getSub: vrzEndpoint<any, { subId: Id }>('GET', `${apply}/sub`),
  getPreCusOfHouse: vrzEndpoint('GET', `${apply}/pre-cus-of-house`),
  getTradeModifyRecordPage: vrzEndpoint<VrzPage<any>>('POST', `${apply}/trade-modify-record-page`),
}
