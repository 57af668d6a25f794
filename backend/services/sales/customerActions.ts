/** The card actions that leave a customer's stage alone, and the permits that offer them. */
import {
  managesCustomers,
  requireOpportunity,
  requireVisibleOpportunity,
} from '#backend/records/sales/access'
import { type Call, defineService, refuse } from '#backend/server/service'
import { customers } from '#backend/world/customers'
import { opportunities } from '#backend/world/sales/opportunities'
import { stamp } from '#backend/world/time'
import { splitHiddenPhone } from '@/utils/phone'

/**
 * Changes single facts on a customer's card: the pin, suggestions, the overdue exemption and a
 * phone number with hidden digits. The handlers first pass a `require…` check and then write
 * directly to the opportunity or customer it returned. For exemptions the whole batch is checked
 * before anything is written. Finding and completing a hidden phone share `requireCompletion`, so
 * completing repeats the checks and does not depend on an earlier search. The button states are
 * constant.
 */
function requireExemptable(call: Call) {
  if (!managesCustomers(call)) refuse('403', '暂无设置免逾期的权限')
  // A missing list counts as an empty one and is refused, so the caller does not get a silent
  // success.
  const oppIds: unknown[] = call.body.oppIds ?? []
  if (!oppIds.length) refuse('400', '请选择客户')
  const chosen = oppIds.map(id => requireOpportunity(call, id))
  // One customer at another stage refuses the whole batch: stages 1, 1 and 0 leave all three
  // unchanged.
  return chosen.every(one => opportunities.stageOf(one) === 1)
    ? chosen
    : refuse('400', '只能设置跟进中的客户')
}

/** The customer with hidden digits, and another one who already has the full number. */
function requireCompletion(call: Call) {
  const one = requireVisibleOpportunity(call, call.body.oppId)
  if (!one.hiddenPhone) refuse('400', '该客户的号码已补全')
  const phone = String(call.body.phone)
  // `tel_2` serves as the number of hidden digits: parts 138, 4 and 0000 give the pattern
  // `^138\d{4}0000$`. The anchors refuse longer input, and only the first phone is compared.
  const { tel_1, tel_2, tel_3 } = splitHiddenPhone(opportunities.phonesOf(one)[0])
  if (!new RegExp(`^${tel_1}\\d{${tel_2}}${tel_3}$`).test(phone)) refuse('400', '号码与隐号不符')
  return { one, phone, twin: opportunities.byPhone(call.session.estateId, phone) }
}

/**
 * Returns a handler, so pinning and unpinning differ only in the bound value; repeating either
 * changes nothing more.
 */
const pin = (pinned: boolean) => (call: Call) => {
  requireVisibleOpportunity(call, call.body.oppId).pinned = pinned
}

export default defineService({
  'GET /vazaviv-crm/crm/customer-center/app/v1/apply-btn-state': () => true,
  'GET /vazaviv-crm/crm/customer-center/app/v1/joint-btn-permissions': () => true,
  'GET /vazaviv-crm/crm/customer-center/app/v1/public-cus-permit': () => true,
  'GET /vazaviv-crm/crm/salesetting/v1/add-cus-btn-state': () => true,
  'GET /vazaviv-crm/crm/salesetting/v1/team-manager/add-cus-btn-state': () => true,

  'POST /vazaviv-crm/crm/customer-center/app/v1/opp-topping': pin(true),
  'POST /vazaviv-crm/crm/customer-center/app/v1/cancel-opp-topping': pin(false),
  'POST /vazaviv-crm/crm/customer-center/app/v1/add-follow-suggestion': call => {
    // Blank text trims to '', which `||` refuses along with a missing one; `??` would let it
    // through.
    const content = call.body.suggestionContent?.trim() || refuse('400', '请输入盘客建议')
    requireVisibleOpportunity(call, call.body.oppId).suggestions.push({
      userId: call.user.id,
      time: stamp(),
      content,
    })
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/overdue-exemption': call => {
    for (const one of requireExemptable(call))
      one.exemption = { userId: call.user.id, time: stamp(), reason: call.body.exemptionLateExplain ?? '' }
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/cancel-overdue-exemption': call => {
    for (const one of requireExemptable(call)) one.exemption = undefined
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/find-hidden-phone': call => !!requireCompletion(call).twin,
  'POST /vazaviv-crm/crm/customer-center/app/v1/complete-phone': call => {
    // The check must finish before the writes below: it tests `hiddenPhone` and looks for the twin
    // by the full number, and this customer would carry that number itself afterwards.
    const { one, phone, twin } = requireCompletion(call)
    one.hiddenPhone = false
    one.customer.phone = phone
    // Merging is needed only if another customer of the estate already had the number; otherwise
    // filling in the digits is enough.
    if (twin) customers.merge(one.customer, twin.customer)
  },
})
