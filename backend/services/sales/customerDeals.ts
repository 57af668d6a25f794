/** The customer detail's deals, the progress of the report behind a customer, and call recordings. */
import { requireVisibleOpportunity } from '#backend/records/sales/access'
import { reportProgress } from '#backend/records/sales/reportProgress'
import { type Call, defineService, refuse } from '#backend/server/service'
import { follows } from '#backend/world/follows'
import { people } from '#backend/world/people'
import { type Deal, deals } from '#backend/world/sales/deals'
import { reports } from '#backend/world/sales/reports'
import { day, later } from '#backend/world/time'
import type {
  DealHistory,
  DealRecord,
  PreSubscriptionRecord,
  ReportProgressEvent,
} from '@/qvapp-vrz/util/api/customerHistory'

/**
 * Answers with a customer's deals, the progress of their report and the address of a call
 * recording, changing nothing. `dealsOf` checks that the user may see the customer and picks deals
 * of one numeric kind: 40 for pre, 50 for sub and 60 for sign. `preSubscription` and `dealRecord`
 * then shape them for two different pages, sharing these status numbers and `closeReason`.
 */
const statuses = { closed: 0, open: 1, converted: 2 }

const closeReason = ({ state }: Deal) => (state === 'closed' ? '房源已被其他客户认购' : '')

/**
 * A deal without its own expiry date is shown as expiring 30 days after it was made.
 */
const preSubscription = (deal: Deal): PreSubscriptionRecord => ({
  houseName: deal.house.fullName,
  saleName: people.find(deal.consultantId)?.name,
  salePhone: people.find(deal.consultantId)?.phone,
  preMoney: deal.amount,
  preDate: deal.time,
  expireTime: deal.expireDate ?? later(deal.time, 30 * day),
  preStatus: statuses[deal.state],
  closeReason: closeReason(deal),
})

/**
 * Rounds to whole units and groups by thousands: 1234567.6 becomes ￥1,234,568.
 */
const yuan = (amount: number) => `￥${Math.round(amount).toLocaleString('en-US')}`

/**
 * `kind` also forms the property names: 'sub' yields `subMoney`, `subDate` and `subStatus`. Only
 * 'sign' lists instalments; the others return an empty array, so readers need no check for a
 * missing one.
 */
const dealRecord =
  (kind: 'pre' | 'sub' | 'sign') =>
  (deal: Deal): DealRecord => {
    // With no consultant found, `sale` stays undefined instead of becoming a text with "undefined"
    // in it.
    const consultant = people.find(deal.consultantId)
    return {
      houseName: deal.house.fullName,
      sale: consultant && `${consultant.name} ${consultant.phone}`,
      [`${kind}Money`]: deal.amount,
      [`${kind}Date`]: deal.time,
      [`${kind}Status`]: statuses[deal.state],
      closeReason: closeReason(deal),
      returnDetailList:
        kind === 'sign'
          ? deals.instalmentsOf(deal).map(({ name, sum, dueTime, paidTime }) => ({
              payName: name,
              payReally: paidTime ? `${yuan(sum)}(已回款${yuan(sum)})` : yuan(sum),
              payCloseTime: dueTime.slice(0, 10),
            }))
          : [],
    }
  }

/**
 * Only `oppId` is read from the path; the estate in the address plays no part in the selection.
 */
const dealsOf = (call: Call, kind: number) =>
  deals
    .ofCustomer(requireVisibleOpportunity(call, call.params.oppId).customer)
    .filter(deal => deal.kind === kind)

export default defineService({
  'GET /vazaviv-crm/crm/customer-center/common/v1/pre-message/:oppId/:estateId': call =>
    dealsOf(call, 40).map(preSubscription),
  'GET /vazaviv-crm/crm/customer-center/common/v2/signing-message/:oppId/:estateId': (call): DealHistory => ({
    pres: dealsOf(call, 40).map(dealRecord('pre')),
    subs: dealsOf(call, 50).map(dealRecord('sub')),
    signs: dealsOf(call, 60).map(dealRecord('sign')),
  }),
  'GET /vazaviv-report/report/v1/crm/rep-progress': (call): ReportProgressEvent[] => {
    const { customer } = requireVisibleOpportunity(call, call.query.oppId)
    const report = reports.ofCustomer(customer)
    // A customer who came without a report is a normal case and gets an empty list, not a refusal.
    return report ? reportProgress(report) : []
  },
  'GET /voice/getRecordUrl': ({ query, origin }) => {
    // Refuses both an unknown id and a follow-up whose duration is missing or zero.
    if (!follows.find(query.recordId)?.duration) refuse('400', '录音不存在')
    // The complete address is encoded, so `://` becomes `%3A%2F%2F` and the receiver has to decode
    // it before use.
    return encodeURIComponent(`${origin}/oss/calls/${query.recordId}.mp3`)
  },
})
