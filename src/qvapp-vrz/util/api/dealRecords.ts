/** Records of deal applications. Any field of a response may be null. */
import type { Decimal } from '../../houses/houseRecords'
import type { Id } from './records'

export interface SaleBelongCustomer {
  oppId: Id
  cusId?: Id
  name?: string
  phones?: string[] | null
  avatar?: string
  /** A member of the customer's joint group has a number with hidden digits. */
  jointHiddenPhoneFlag?: boolean | number
  exsitNormalSubFlag?: boolean | number
  cardNo?: string
  cardType?: Id | null
  address?: string
}

export interface DealCustomerGroup {
  /** 0: a customer in no joint group. */
  groupId: Id
  /** `phone` holds several numbers joined by ","; `oppType` is 1 main customer, 2 follower, 0 neither. */
  jointCusList?: (Omit<SaleBelongCustomer, 'phones'> & { phone?: string; oppType?: number })[] | null
}

export interface DiscountInfo {
  discountId?: Id | null
  discountName?: string | null
  discountDesc?: string | null
}

export interface DiscountPrices {
  subscriptionTotalPrice?: Decimal | null
  subscriptionUnitPrice?: Decimal | null
  subscriptionInsideUnitPrice?: Decimal | null
}

export type StackedDiscounts = DiscountPrices & { discountInfoList?: DiscountInfo[] | null }

export interface PlanRow {
  payName?: string
  /** 1: not paid from a loan. */
  payType?: Id
  payCloseTime?: string
  /** 1: `ratio` percent of the total; otherwise the fixed `amount`. */
  amountType?: Id
  amount?: Decimal | null
  ratio?: Decimal | null
  payTime?: Id
  day?: Id
}

export interface PaymentPlan {
  payHeaderId?: Id
  payHeaderName?: string
  crmCusPlanDetailVo?: PlanRow[] | null
}

export interface PricedHouse {
  houseId: Id
  roomFullName?: string
  buildArea?: Decimal | null
  useArea?: Decimal | null
  detailInfoVo?: (DiscountInfo & DiscountPrices)[] | null
  planInfoVo?: PaymentPlan[] | null
}

export interface Originator {
  originatorName?: string
  originatorPhone?: string
  originatorCardNo?: string
  originatorCardType?: Id | null
  originatorAddress?: string
}

export interface Subscription extends DiscountInfo {
  /** Present when several discounts were stacked. */
  discountInfos?: DiscountInfo[] | null
  houseId: Id
  houseNo: Id
  houseName?: string
  customerMessages?: SaleBelongCustomer[] | null
  roomTradePrice?: Decimal
  buildUnitPrice?: Decimal
  useUnitPrice?: Decimal
  planInfoVo?: PaymentPlan | null
  originators?: Originator[] | null
}

interface DealApplicationCustomer {
  oppId?: Id
  name: string
  phones: string
  cardNo?: string
  cardType?: number
  address?: string
}

export interface DealApplicationHouse {
  houseId: Id
  buildTradePrice?: Decimal
  useTradePrice?: Decimal
  roomTradePrice?: Decimal
  depositPrice?: Decimal
  paymentMethod?: number
  discountInfos?: DiscountInfo[] | null
  planInfoVo?: PaymentPlan | null
  originators?: Originator[] | null
}

interface PreApplyTerms {
  preDepositAmount?: Decimal
  preExpireDate?: string
  remark?: string
}

export interface DealApplication {
  customers: DealApplicationCustomer[]
  applyDetailReqs: DealApplicationHouse[]
  addPreApplyDetail?: PreApplyTerms & { houseIds?: Id[] }
  /** 40 pledge, 50 subscription, 60 signing. */
  detailApplyType: 40 | 50 | 60
  estateId: Id
}

export interface AppliedHouse extends Omit<DealApplicationHouse, 'houseId'>, DiscountInfo {
  houseDetail?: (Omit<PricedHouse, 'detailInfoVo' | 'planInfoVo'> & { stadTotalPrice?: Decimal }) | null
}

export interface DealApplicationDetail {
  /** 0 under review, 1 approved, 2 rejected, 3 withdrawn. */
  auditingStatus: number
  delayHour?: number
  delayMinute?: number
  rejectReason?: string
  detailApplyType?: number
  customers?: SaleBelongCustomer[] | null
  applyDetailByHouses?: AppliedHouse[] | null
  preApplyDetail?: (PreApplyTerms & { houseDetails?: { roomFullName?: string }[] | null }) | null
}
