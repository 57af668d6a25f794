/** What the deal forms ask while they are filled in: customers, discounts and payment plans. */
import { requireVisibleOpportunity } from '#backend/records/sales/access'
import {
  appliedHouse,
  dealCustomer,
  discountInfosOf,
  openSubscriptionsOf,
  planRecord,
  pricesOf,
} from '#backend/records/sales/dealApplications'
import { requireHouse } from '#backend/records/sales/houses'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { discounts, paymentPlans } from '#backend/world/sales/catalogue'
import { deals } from '#backend/world/sales/deals'
import { jointGroups } from '#backend/world/sales/jointGroups'
import { opportunities } from '#backend/world/sales/opportunities'
import type { DealCustomerGroup, PricedHouse, Subscription } from '@/qvapp-vrz/util/api/dealRecords'

/**
 * Answers the lookups behind the deal forms: which customers may be picked, who buys jointly, what
 * a house costs under each discount, and what an existing subscription contains. Requests name
 * customers by `oppId`, and `customersOf` resolves them through the visibility check, so one
 * customer out of the caller's reach refuses the whole request. Nothing is stored here; the
 * handlers shape world records with the helpers shared with deal applications.
 */
const customersOf = (call: Call): Customer[] =>
  (call.body.oppIds ?? []).map((oppId: unknown) => requireVisibleOpportunity(call, oppId).customer)

/**
 * Describes a customer together with the joint buyers. `oppType` is 0 outside a group, 1 for the
 * first member and 2 for the rest, so a group of three gives 1, 2, 2. The joint endpoint first
 * replaces each customer by the first member of the group and removes repeats, so asking for two
 * members of one group yields a single record.
 */
function groupRecord(customer: Customer): DealCustomerGroup {
  const group = jointGroups.of(customer)
  return {
    groupId: group?.id ?? 0,
    jointCusList: jointGroups.membersWith(customer).map((member, at) => {
      const { oppId, name, phones, cardNo, cardType, address } = dealCustomer(member)
      return {
        oppId,
        name,
        phone: phones?.join(','),
        cardNo,
        cardType,
        address,
        oppType: group ? (at ? 2 : 1) : 0,
      }
    }),
  }
}

export default defineService({
  'POST /vazaviv-crm/deal/apply/v1/app/sale-belong-cus-page': ({ body, session, user }) => {
    // Only the user's own customers at stage 1. A missing keyword becomes an empty string, which
    // every name contains, so nothing is filtered out. The latest visit comes first, with the
    // creation time standing in for customers who never visited.
    const own = opportunities
      .ofEstate(session.estateId)
      .filter(one => one.customer.consultantId === user.id && opportunities.stageOf(one) === 1)
      .map(one => one.customer)
      .filter(({ name, phone }) => [name, phone].some(text => text.includes(body.keyword ?? '')))
      .sort((a, b) => (b.lastVisitTime || b.createTime).localeCompare(a.lastVisitTime || a.createTime))
    // Paged before mapping, so `dealCustomer` runs only for the customers on the page.
    const page = modulePaged(own, body)
    return { ...page, data: page.data.map(dealCustomer) }
  },
  'POST /vazaviv-crm/deal/apply/v1/app/cus-order-list': call =>
    customersOf(call).flatMap(customer =>
      openSubscriptionsOf(customer).map(() => ({ oppId: customer.oppId })),
    ),
  'GET /vazaviv-crm/deal/apply/v1/app/pre-cus-of-house': call =>
    deals
      .ofHouse(requireHouse(call, call.query.houseId))
      .filter(deal => deal.state === 'open' && deal.kind === 40 && deal.consultantId === call.user.id)
      .flatMap(deal => deal.buyers.map(dealCustomer)),
  'POST /vazaviv-crm/deal/apply/v1/app/deal-cus-joint': call =>
    [...new Set(customersOf(call).map(customer => jointGroups.membersWith(customer)[0]))].map(groupRecord),

  'POST /vazaviv-crm/deal/apply/v1/app/discount-pay': call =>
    (call.body.houseIds ?? []).map((houseId: unknown): PricedHouse => {
      const house = requireHouse(call, houseId)
      // Parking spaces are priced by hand.
      const offered = house.building.kind === 'KIND_CARPORT' ? [] : discounts.map(one => one.id)
      // Each discount is priced alone on this house. Prices for several discounts together come
      // from the next endpoint.
      return {
        houseId: house.id,
        roomFullName: house.fullName,
        buildArea: house.buildArea,
        useArea: house.useArea,
        detailInfoVo: discountInfosOf(offered).map(one => ({ ...one, ...pricesOf(house, [one.discountId]) })),
        planInfoVo: paymentPlans.map(plan => planRecord(plan)),
      }
    }),
  'POST /vazaviv-crm/deal/apply/v1/app/discount-on-discount': call => {
    const { houseIds = [], discountIds = [] } = call.body
    // The prices are those of the first house only, with all chosen discounts applied together.
    return {
      discountInfoList: discountInfosOf(discountIds),
      ...pricesOf(requireHouse(call, houseIds[0]), discountIds),
    }
  },
  'GET /vazaviv-crm/deal/apply/v1/app/sub': (call): Subscription => {
    const { estateId } = call.session
    // The id must belong to a deal of kind 50 in this estate; a pledge's id is refused as unknown.
    const deal =
      deals.ofEstate(estateId).find(one => one.id === call.query.subId && one.kind === 50) ??
      refuse('400', '认购单不存在')
    // Access is decided by the first buyer, even when several buy together.
    requireVisibleOpportunity(call, deal.buyers[0].oppId)
    // Finds the application the deal came from. One application can cover several houses, so
    // `others` is searched as well, and houses are compared by identity. The last match wins,
    // because a house may have been sold, released and sold again.
    const application = deals
      .applications(estateId)
      .findLast(
        one =>
          one.kind === 50 &&
          one.auditingStatus === 1 &&
          [one, ...(one.others ?? [])].some(terms => terms.house === deal.house),
      )!
    const { buildTradePrice, useTradePrice, planInfoVo, originators } = appliedHouse(application, deal)
    // The first discount is spread flat into the record next to the full `discountInfos` list.
    // Without discounts there is no first entry, and spreading undefined adds nothing. The fields
    // after the spread win over any of the same name.
    return {
      houseId: deal.house.id,
      houseNo: deal.house.id,
      houseName: deal.house.fullName,
      customerMessages: deal.buyers.map(dealCustomer),
      ...discountInfosOf(deal.discountIds)[0],
      discountInfos: discountInfosOf(deal.discountIds),
      roomTradePrice: deal.amount,
      buildUnitPrice: buildTradePrice,
      useUnitPrice: useTradePrice,
      planInfoVo,
      originators,
    }
  },
})
