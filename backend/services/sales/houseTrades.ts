/** Locks, and what is known of the deals on a house. */
import { dealWords } from '#backend/records/moduleMessages'
import { moduleRoleOf } from '#backend/records/moduleSession'
import { openDealOf, requireHouse, requireSalesManager } from '#backend/records/sales/houses'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { discounts, paymentPlans } from '#backend/world/sales/catalogue'
import { deals, type DealTerms } from '#backend/world/sales/deals'
import { type House, houses } from '#backend/world/sales/houses'
import { stamp } from '#backend/world/time'
import { keep } from '#backend/server/kept'
import type { HouseTradeInfo, TradeModifyRecord } from '@/qvapp-vrz/houses/houseRecords'

/**
 * Locks and unlocks houses and reports the deals made on them. All lock changes pass through
 * `flipLock`, which writes each successful one to `lockLog`; the history endpoint later merges
 * that log with the house's deals. Sales managers alone change locks and read the history, while
 * the other two lookups are narrowed by `maySee` according to the caller's role.
 */
const lockLog = keep('houseLockLog', () => [] as (TradeModifyRecord & { houseId: string })[])

/** Moves a house from 2 to 4 or back; false when it is not in the state `from`. */
function flipLock({ user }: Call, house: House, from: number, reason = '') {
  // The transfer endpoint passes on a state from the request, so anything but 2 and 4 is turned
  // away. The comparison with the current state keeps an outdated screen from undoing a newer
  // change, such as locking a house that has just been sold.
  if (![2, 4].includes(from) || deals.saleStatusOf(house) !== from) return false
  house.hold = from === 2 ? 4 : 2
  house.lockReason = reason
  lockLog.push({
    houseId: house.id,
    modifyTime: stamp(),
    modifyTypeName: from === 2 ? '锁定' : '解除锁定',
    modifyContent: reason,
    modifyUserName: user.name,
  })
  return true
}

/**
 * Builds the handler for one direction: 2 locks, 4 unlocks. Unlike the transfer of several houses,
 * it refuses when the state no longer fits.
 */
const changeLock = (from: 2 | 4) => (call: Call) => {
  requireSalesManager(call)
  if (!flipLock(call, requireHouse(call, call.params.houseId), from, call.body?.lockReason))
    refuse('400', '房源状态已变化，请刷新后重试')
}

/**
 * Role TDJL sees the deals of consultants in the same team in this estate, ZYGW only their own,
 * and other roles all. For TDJL, a deal whose consultant can't be found stays hidden.
 */
function maySee(call: Call, { consultantId }: DealTerms) {
  const role = moduleRoleOf(call)
  if (role === 'TDJL') {
    const [consultant, { estateId }] = [people.find(consultantId), call.session]
    return !!consultant && people.teamIn(consultant, estateId) === people.teamIn(call.user, estateId)
  }
  return role !== 'ZYGW' || consultantId === call.user.id
}

export default defineService({
  'PUT /vazaviv-basic-platform/api/v1/estate-project/v2/house/:houseId/lock': changeLock(2),
  'PUT /vazaviv-basic-platform/api/v1/estate-project/house/:houseId/cancel/lock': changeLock(4),
  'POST /vazaviv-basic-platform/api/v1/estate-project/house/transfer-lock': call => {
    requireSalesManager(call)
    // `status` is the state each house is expected to leave. The result is ignored, so a house
    // whose state has changed is skipped and the rest still flip.
    for (const { houseId, status } of call.body.houses ?? [])
      flipLock(call, requireHouse(call, houseId), status)
  },

  'GET /vazaviv-crm/crm/api/v2/estate-project/:estateId/house-trade/sale-house-ref': call =>
    houses
      .ofEstate(call.session.estateId)
      .filter(house => [openDealOf(house), deals.underReview(house)].some(one => one && maySee(call, one)))
      .map(house => house.id),
  'GET /vazaviv-crm/crm/api/v2/estate-project/:estateId/house-trade/:houseId/:saleStatus': (
    call,
  ): HouseTradeInfo | null => {
    const deal = openDealOf(requireHouse(call, call.params.houseId))
    // A hidden deal answers null just like a house without one, so the caller can't tell that it
    // exists.
    if (!deal || !maySee(call, deal)) return null
    // The amount goes under a key that depends on the kind: a pledge of 50,000 appears as
    // `preDepositAmount`, a sale as `roomTradePrice`.
    return {
      tradeId: deal.id,
      cusName: deal.buyers.map(buyer => buyer.name).join('、'),
      saleName: people.find(deal.consultantId)?.name,
      tradeTime: deal.time,
      [deal.kind === 40 ? 'preDepositAmount' : 'roomTradePrice']: deal.amount,
      payHeaderName: paymentPlans.find(plan => plan.id === deal.planId)?.name,
      discountName: discounts
        .filter(one => deal.discountIds.includes(one.id))
        .map(one => one.name)
        .join('、'),
    }
  },
  'POST /vazaviv-crm/deal/apply/v1/app/trade-modify-record-page': call => {
    requireSalesManager(call)
    const house = requireHouse(call, call.body.houseId)
    // Deals and lock changes are brought into one shape and ordered by comparing their times as
    // text, oldest first.
    const records = [
      ...deals.ofHouse(house).map(deal => ({
        modifyTime: deal.time,
        modifyTypeName: dealWords[deal.kind],
        modifyContent: `客户：${deal.buyers.map(buyer => buyer.name).join('、')}`,
        modifyUserName: people.find(deal.consultantId)?.name,
      })),
      ...lockLog.filter(one => one.houseId === house.id),
    ].sort((one, other) => one.modifyTime!.localeCompare(other.modifyTime!))
    const sort = call.body.sqlSorts?.[0]
    // The list was built for this request, so reversing it in place touches no stored data. It has
    // to happen before paging, or only the rows within a page would turn round.
    if (sort?.property === 'modifyTime' && sort.direction === 'DESC') records.reverse()
    return modulePaged(records, call.body)
  },
})
