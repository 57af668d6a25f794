/** Filing, reviewing and withdrawing deal applications. */
import { requireVisibleOpportunity, managesCustomers } from '#backend/records/sales/access'
import { announceDecision } from '#backend/records/moduleMessages'
import { applicationDetail } from '#backend/records/sales/dealApplications'
import { requireHouse, requireSalesManager } from '#backend/records/sales/houses'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { deals, type DealTerms, reviewHours } from '#backend/world/sales/deals'
import { houses } from '#backend/world/sales/houses'
import { opportunities } from '#backend/world/sales/opportunities'
import type { DealApplication } from '@/qvapp-vrz/util/api/dealRecords'

/**
 * Takes deal applications from filing to a decision. `termsOf` turns the request into one set of
 * terms per house; the first becomes the application and the rest hang on it as `others`.
 * `auditingStatus` starts at 0 and moves once, to 1 when approved, 2 when rejected or 3 when
 * withdrawn, and `requirePending` guards that step. Lookups stay within the session's estate and
 * open an application only to its consultant or to someone who manages customers.
 */
function requireApplication(call: Call, applyId: unknown) {
  const found =
    deals.applications(call.session.estateId).find(one => one.id === String(applyId)) ??
    refuse('400', '申请不存在')
  return found.consultantId === call.user.id || managesCustomers(call)
    ? found
    : refuse('403', '无权查看该申请')
}

/**
 * Adds the once-only rule to the access check: a second decision on the same application ends here
 * with a refusal.
 */
function requirePending(call: Call, applyId: unknown) {
  const found = requireApplication(call, applyId)
  return found.auditingStatus === 0 ? found : refuse('400', '该申请已处理，请刷新后查看')
}

function termsOf(call: Call<DealApplication>): DealTerms[] {
  const { customers, applyDetailReqs, addPreApplyDetail: pledge, detailApplyType: kind } = call.body
  if (!customers?.length) refuse('400', '请选择客户')
  // Keeps the order of the request's customers. Approval later pairs the two lists by position, so
  // neither may be sorted or filtered.
  const buyers = customers.map(one => requireVisibleOpportunity(call, one.oppId).customer)
  const common = { kind, buyers, consultantId: call.user.id }
  if (kind === 40) {
    const named = pledge?.houseIds?.map(id => requireHouse(call, id)) ?? []
    // A pledge may name no house and then stands on the estate's unnamed one. The deposit counts
    // once: 50,000 on two houses gives amounts of 50,000 and 0.
    return (named.length ? named : [houses.unnamed(call.session.estateId)]).map((house, at) => ({
      ...common,
      house,
      amount: at ? 0 : Number(pledge?.preDepositAmount),
      discountIds: [],
      planId: '',
      expireDate: pledge?.preExpireDate,
    }))
  }
  // A sale carries a price for each house. Discounts without an id turn into empty strings and are
  // dropped.
  return (applyDetailReqs ?? []).map(one => ({
    ...common,
    house: requireHouse(call, one.houseId),
    amount: Number(one.roomTradePrice),
    discountIds: (one.discountInfos ?? []).map(discount => String(discount.discountId ?? '')).filter(Boolean),
    planId: String(one.planInfoVo?.payHeaderId || ''),
  }))
}

export default defineService({
  'POST /vazaviv-crm/deal/apply/v1/app/add': call => {
    const [first, ...others] = termsOf(call)
    if (!first) refuse('400', '请选择房源')
    // Written as a negation so that NaN is refused too, which is what `Number` makes of a missing
    // deposit or price.
    if (!(first.amount > 0)) refuse('400', '金额必须大于0')
    if (!deals.apply({ ...first, others, request: call.body }))
      refuse('400', '该房源已被占用，请重新选择房源')
    return { delayHour: reviewHours }
  },
  'GET /vazaviv-crm/deal/apply/v1/app/detail': call =>
    applicationDetail(requireApplication(call, call.query.applyId)),
  'GET /vazaviv-crm/deal/apply/v1/app/auditing-apply': call => {
    const application = deals.underReview(requireHouse(call, call.query.houseId))
    // Someone else's application on the house gives null, just as no application does.
    return application?.consultantId === call.user.id ? application.id : null
  },
  'POST /vazaviv-crm/deal/apply/v1/app/approve': call => {
    requireSalesManager(call)
    const application = requirePending(call, call.body.applyId)
    // A pledge doesn't reserve its house, which may have been sold since.
    const houses = [application, ...(application.others ?? [])].map(({ house }) => house)
    // One house outside states 2 and 10 blocks the whole pledge, even if the others are still
    // free.
    if (application.kind === 40 && houses.some(house => ![2, 10].includes(deals.saleStatusOf(house))))
      refuse('400', '该房源已被占用，请驳回申请')
    deals.approve(application)
    announceDecision(call, application.id)
    // `at` links each customer in the request to the buyer at the same position. Applications
    // without a stored request skip this step.
    application.request?.customers.forEach(({ name, cardNo, cardType, address }, at) => {
      const one = opportunities.of(application.buyers[at])
      applyEdit(one, { cardNo, cardType, address })
      // An empty name becomes undefined, so a blank is never handed over as the new name.
      applyEdit(one.customer, { name: name || undefined })
    })
  },
  'POST /vazaviv-crm/deal/apply/v1/app/reject': call => {
    requireSalesManager(call)
    const { applyIds = [], rejectReason = '' } = call.body
    // `map` checks every id before the loop starts, so one bad id refuses the batch while all
    // applications are still unchanged.
    for (const application of (applyIds as unknown[]).map(id => requirePending(call, id))) {
      Object.assign(application, { auditingStatus: 2, rejectReason })
      announceDecision(call, application.id)
    }
  },
  'POST /vazaviv-crm/deal/apply/v1/app/cancle': call => {
    const application = requirePending(call, call.body.applyId)
    // `requirePending` also lets managers through, so ownership needs its own check here.
    if (application.consultantId !== call.user.id) refuse('403', '只能撤销自己的申请')
    application.auditingStatus = 3
    announceDecision(call, application.id)
  },
})
