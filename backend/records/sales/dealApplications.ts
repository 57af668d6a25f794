/*
 * Turns stored customers, deal terms and applications into the records that the deal forms and the
 * review screen read. `applicationDetail` is the widest path: it maps the buyers through
 * `dealCustomer` and each set of terms through `appliedHouse`. What the form sent takes precedence
 * there, and gaps are filled with values worked out from the terms, such as unit prices, payment
 * plan and originators. Prices, discounts and plans have their own helpers, which also work
 * without an application.
 */
import type {
  AppliedHouse,
  DealApplicationDetail,
  PaymentPlan,
  SaleBelongCustomer,
} from '@/qvapp-vrz/util/api/dealRecords'
import type { Customer } from '../../world/customers'
import { discounts, paymentPlans } from '../../world/sales/catalogue'
import {
  type Application,
  deals,
  type DealTerms,
  discountedPrice,
  reviewHours,
} from '../../world/sales/deals'
import type { House } from '../../world/sales/houses'
import { jointGroups } from '../../world/sales/jointGroups'
import { opportunities } from '../../world/sales/opportunities'
import { day, hour, later, msOf, stamp } from '../../world/time'
import { unitPrice } from './houses'

/**
 * Only deals of kind 50 still in state `open` count; `dealCustomer` turns a non-empty result into
 * `exsitNormalSubFlag`.
 */
export const openSubscriptionsOf = (customer: Customer) =>
  deals.ofCustomer(customer).filter(deal => deal.state === 'open' && deal.kind === 50)

/**
 * Card and address come from the customer's opportunity, not from the customer. One member of the
 * joint group with a hidden phone is enough to set `jointHiddenPhoneFlag`.
 */
export function dealCustomer(customer: Customer): SaleBelongCustomer {
  const one = opportunities.of(customer)
  const members = jointGroups.membersWith(customer)
  return {
    oppId: customer.oppId,
    cusId: customer.cusId,
    name: customer.name,
    phones: opportunities.phonesOf(one),
    avatar: customer.avatar.url,
    jointHiddenPhoneFlag: members.some(member => opportunities.of(member).hiddenPhone),
    exsitNormalSubFlag: openSubscriptionsOf(customer).length > 0,
    cardNo: one.cardNo,
    cardType: one.cardType,
    address: one.address,
  }
}

/**
 * Follows the order of `ids`. An id missing from the catalogue yields nothing instead of failing,
 * and a repeated id yields a repeated entry.
 */
export const discountInfosOf = (ids: string[]) =>
  ids
    .flatMap(id => discounts.filter(one => one.id === id))
    .map(({ id, name, desc }) => ({ discountId: id, discountName: name, discountDesc: desc }))

/**
 * Both unit prices divide the discounted total, not the list price, so the three figures agree up
 * to rounding.
 */
export function pricesOf(house: House, discountIds: string[]) {
  const total = discountedPrice(house, discountIds)
  return {
    subscriptionTotalPrice: total,
    subscriptionUnitPrice: unitPrice(total, house.buildArea),
    subscriptionInsideUnitPrice: unitPrice(total, house.useArea),
  }
}

/**
 * Due dates count from `from`: a row with `days` 30 and a start on 2024-03-01 closes on
 * 2024-03-31. A row with a non-zero `ratio` gets `amountType` 1, otherwise 2.
 */
export const planRecord = (
  { id, name, rows }: (typeof paymentPlans)[number],
  from = stamp(),
): PaymentPlan => ({
  payHeaderId: id,
  payHeaderName: name,
  crmCusPlanDetailVo: rows.map(row => ({
    payName: row.name,
    payType: row.loan ? 2 : 1,
    payCloseTime: later(from, row.days * day).slice(0, 10),
    amountType: row.ratio ? 1 : 2,
    amount: row.amount,
    ratio: row.ratio,
    payTime: 1,
    day: row.days,
  })),
})

/**
 * Overwrites each row's catalogue amount with the sum worked out for these terms, matched by
 * position, so `instalmentsOf` must return at least as many entries as the plan has rows. Writing
 * is harmless to the catalogue because `planRecord` builds new row objects. An unknown `planId`
 * gives undefined.
 */
function agreedPlan(terms: DealTerms, time: string) {
  const plan = paymentPlans.find(one => one.id === terms.planId)
  const record = plan && planRecord(plan, time)
  const instalments = deals.instalmentsOf({ ...terms, time })
  record?.crmCusPlanDetailVo?.forEach((row, at) => (row.amount = instalments[at].sum))
  return record
}

/** What the form sent for the house, or for a sample application what its terms amount to. */
export function appliedHouse({ request, time }: Application, terms: DealTerms): AppliedHouse {
  const { house, amount, buyers } = terms
  // Matched by house id, as one request can cover several houses; a sample application has no
  // request and leaves `sent` undefined.
  const sent = request?.applyDetailReqs.find(one => one.houseId === house.id)
  // Unit prices fall back on 0 as well as on a missing value, whereas the plan and originators
  // fall back only on null or undefined. The phone pattern prefixes just a bare 11-digit number
  // starting with 1, so one that already has "86_" stays as it is.
  return {
    houseDetail: {
      houseId: house.id,
      roomFullName: house.fullName,
      buildArea: house.buildArea,
      useArea: house.useArea,
      stadTotalPrice: house.totalPrice,
    },
    roomTradePrice: amount,
    buildTradePrice: sent?.buildTradePrice || unitPrice(amount, house.buildArea),
    useTradePrice: sent?.useTradePrice || unitPrice(amount, house.useArea),
    discountInfos: discountInfosOf(terms.discountIds),
    planInfoVo: sent?.planInfoVo ?? agreedPlan(terms, time),
    originators:
      sent?.originators ??
      buyers.map(dealCustomer).map(buyer => ({
        originatorName: buyer.name,
        // Owners' numbers are stored with the area code.
        originatorPhone: buyer.phones?.[0]?.replace(/^(?=1\d{10}$)/, '86_'),
        originatorCardNo: buyer.cardNo,
        originatorCardType: buyer.cardType,
        originatorAddress: buyer.address,
      })),
  }
}

export function applicationDetail(application: Application): DealApplicationDetail {
  const { kind, time, request, auditingStatus, rejectReason } = application
  // The application is itself the first set of terms; `others` adds the further houses applied for
  // together with it.
  const allTerms = [application, ...(application.others ?? [])]
  // Stays at 0 once the review time has run out. `delayMinute` below is the whole remainder, not
  // what is left after the hours: 125 minutes give `delayHour` 2 and `delayMinute` 125.
  const minutesLeft = Math.max(0, Math.floor((msOf(time) + reviewHours * hour - Date.now()) / 60_000))
  // Kind 40 fills `preApplyDetail` and leaves the houses null; other kinds do the reverse. Sent
  // customer fields are laid over the buyers by position, so both lists must share one order, and
  // `phones` is put back afterwards so that the stored numbers win.
  return {
    auditingStatus,
    rejectReason,
    detailApplyType: kind,
    delayHour: Math.floor(minutesLeft / 60),
    delayMinute: minutesLeft,
    customers: application.buyers
      .map(dealCustomer)
      .map((buyer, at) => ({ ...buyer, ...request?.customers[at], phones: buyer.phones })),
    applyDetailByHouses: kind === 40 ? null : allTerms.map(terms => appliedHouse(application, terms)),
    preApplyDetail:
      kind === 40
        ? {
            houseDetails: allTerms
              .filter(({ house }) => house.id)
              .map(({ house }) => ({ roomFullName: house.fullName })),
            preDepositAmount: application.amount,
            preExpireDate: request?.addPreApplyDetail?.preExpireDate ?? later(time, 30 * day).slice(0, 10),
            remark: request?.addPreApplyDetail?.remark ?? '',
          }
        : null,
  }
}
