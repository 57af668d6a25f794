/*
 * Handles single actions on customers: showing a card, completing a partly masked phone number and
 * handing customers to another consultant. Each handler first finds the customer and checks the
 * caller's rights, then changes the shared customer object and its opportunity in place. Changes
 * are logged through `changes`, and a handover also sends the receiver a card.
 */
import { authorityOf } from '#backend/records/customerRecords'
import { managesCustomers, requireOpportunity } from '#backend/records/sales/access'
import { customerCard } from '#backend/records/sales/customerCard'
import { sendCard } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import { changes } from '#backend/world/changes'
import type { Customer } from '#backend/world/customers'
import { jointGroups } from '#backend/world/sales/jointGroups'
import { opportunities } from '#backend/world/sales/opportunities'
import { stamp } from '#backend/world/time'
import { requireCustomer } from './customers'

/**
 * Number of digits per area code. An unlisted code gives undefined, which equals no length, so its
 * numbers are refused.
 */
const lengths: Record<string, number> = { '0086': 11, '00886': 9, '00852': 8, '00853': 8 }

/** Does a whole number lie behind the known digits? */
const isBehind = (known: string, whole: string) =>
  !known.includes('*') ||
  (known.startsWith(whole.slice(0, known.indexOf('*'))) &&
    whole.endsWith(known.slice(known.lastIndexOf('*') + 1)))

/** A manager gives away any customer, a consultant their own. */
const mayRedistribute = ({ user, world }: Call, customer: Customer) =>
  customer.consultantId === user.id || world.people.manages(user, customer.estateId)

export default defineService({
  'GET /vazaviv-crm/crm/customer-center/app/v1/single-info': call => {
    const { oppId } = call.query
    const customer = managesCustomers(call)
      ? requireOpportunity(call, oppId).customer
      : requireCustomer(call, call.world.customers.byOpp(oppId)?.vorId)
    // `cusName` stands after the spread so that the customer's own name replaces whatever the card
    // holds.
    return { ...customerCard(call.world.sales.opportunities.of(customer)), cusName: customer.name }
  },
  'POST /customer/customer/phone/complete': (call: Call) => {
    const { vorId, phone = '', internationalAreaCode = '0086' } = call.body
    const customer = requireCustomer(call, vorId)
    if (authorityOf(call, customer) === 'NONE') refuse('403', '您没有编辑该客户的权限')
    if (!/^\d+$/.test(phone) || phone.length !== lengths[internationalAreaCode])
      refuse('400', '手机号格式不正确')
    // An unchanged number must return before the duplicate search, which could otherwise find this
    // very customer and refuse.
    if (phone === customer.phone) return
    const other = call.world.customers.byPhone(customer.estateId, phone)
    if (other) refuse('400', `该手机号已登记为客户 ${other.name}`)
    // True when a full number is on file and the caller is not the customer's consultant. Such a
    // caller is refused below, while the consultant may replace the full number.
    const isHidden = customer.phone && !customer.phone.includes('*') && customer.consultantId !== call.user.id
    // A masked number must agree at both ends: 138****5678 accepts 13800005678 but not
    // 13900005678. With no number on file, any valid one is accepted.
    if (isHidden || !isBehind(customer.phone, phone)) refuse('400', '补全的号码与已知号码不一致')
    Object.assign(customer, { phone, areaCode: internationalAreaCode })
    opportunities.of(customer).hiddenPhone = false
    changes.add(customer, 'customer-edit', `${call.user.name}补全了【手机号】`)
  },

  'GET /customer/sevc/:vorId/redistribute-permission': call => ({
    canRedistribute: mayRedistribute(call, requireCustomer(call, call.params.vorId)),
  }),
  'GET /customer/sevc/:vorId/redistribute-targets': call => {
    const { estateId } = requireCustomer(call, call.params.vorId)
    return call.world.people
      .consultants(estateId)
      .map(({ id, name, phone, avatar }) => ({ id, name, phone, avatar, gender: 0 }))
  },
  'POST /customer/sevc/update-batch': (call: Call) => {
    const { userId, vorIds = [] } = call.body
    // Customers in a joint group move together, so each chosen one brings its fellow members. The
    // Set below removes repeats when two members of one group were chosen.
    const groups = (vorIds as string[]).map(vorId => jointGroups.membersWith(requireCustomer(call, vorId)))
    const customers = [...new Set(groups.flat())]
    if (!customers.length) refuse('400', '请选择客户')
    // The receiver must be a consultant of the estate in the session; the id may arrive as a
    // number.
    const receiver = call.world.people
      .consultants(call.session.estateId)
      .find(({ id }) => id === String(userId))
    if (!receiver) return refuse('400', '接收人已离职，请重新选择')
    // All customers are checked before the second loop changes the first one, so a refusal leaves
    // the whole batch untouched.
    for (const customer of customers) {
      if (!mayRedistribute(call, customer)) refuse('403', '您没有重分配该客户的权限')
      if (customer.consultantId === receiver.id) refuse('400', `客户已归属${receiver.name}`)
    }
    for (const customer of customers) {
      customer.consultantId = receiver.id
      // The receiver now owns the customer, so they are dropped from those it is shared with.
      customer.sharedIds = customer.sharedIds.filter(id => id !== receiver.id)
      // The sales module tells the receiver by these.
      Object.assign(opportunities.of(customer), { assignTime: stamp(), assignWay: '管理员分配' })
      changes.add(customer, 'customer-edit', `${call.user.name}把客户分配给了${receiver.name}`)
    }
    const { tenantId, estateId } = call.session
    // One card covers the whole batch: it names every customer moved, but its button opens the
    // first.
    if (receiver !== call.user)
      sendCard(receiver.id, {
        title: '新客户分配',
        facts: { 客户: customers.map(({ name }) => name).join('、'), 分配人: call.user.name },
        button: '查看客户',
        url: '/qvapp-customer/detail/index',
        p: { id: customers[0].vorId },
        tenantId,
        estateId,
      })
  },
})
