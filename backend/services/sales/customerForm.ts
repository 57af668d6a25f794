/** Reading and saving one customer's data: the form, tags, the valid report and findings of the review. */
import { openVisitOf, opportunityOf } from '#backend/records/desk/visits'
import {
  managesCustomers,
  requireOpportunity,
  requireVisibleOpportunity,
} from '#backend/records/sales/access'
import { tagListOf } from '#backend/records/sales/customerCard'
import {
  applyCustomerForm,
  customerForm,
  enterpriseForm,
  fieldsOf,
  intentFields,
  setTags,
} from '#backend/records/sales/customerForm'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { changes } from '#backend/world/changes'
import { customers } from '#backend/world/customers'
import { estateOf } from '#backend/world/organisation'
import { people } from '#backend/world/people'
import { chance } from '#backend/world/random'
import { agents } from '#backend/world/sales/agents'
import { channels, knowWays, pathOf, pathText } from '#backend/world/sales/catalogue'
import { opportunities, type Opportunity } from '#backend/world/sales/opportunities'
import { reports } from '#backend/world/sales/reports'

/**
 * Reads and saves a customer's data for the detail and edit pages. Reads go from the opportunity
 * through form builders to groups of fields, with the key dates gathered here in the order listed
 * and empty ones left out. `saveCustomer` both creates and edits: it validates first, then applies
 * the form, brings a waiting desk visit into line, logs the change and settles who looks after the
 * customer. The review handlers form a pair: `reviewFindings` proposes values for empty profile
 * fields, and the update writes them into the same profile.
 */
function keyActions(one: Opportunity) {
  const { createTime, lastVisitTime, reserveTime, subscribeTime, signTime } = one.customer
  const times = {
    新增时间: createTime,
    分配时间: one.assignTime,
    最新到访: lastVisitTime,
    最新跟进: opportunities.lastFollowTime(one),
    认筹时间: reserveTime,
    认购时间: subscribeTime,
    签约时间: signTime,
  }
  return Object.entries(times).flatMap(([name, value]) => (value ? { name, value } : []))
}

function saveCustomer(call: Call) {
  const { body, session, user } = call
  // The presence of `oppId` alone decides between editing and creating; `existing` steers the rest
  // of the function.
  const existing = body.oppId ? requireVisibleOpportunity(call, body.oppId) : undefined
  const valueOf = (colName: string) =>
    String(fieldsOf(body.data).find(field => field.colName === colName)?.fieldValue ?? '')
  // Masked numbers are skipped, as they are only the display of a stored one:
  // '138****0000,13900000000' leaves just the second.
  const phones = valueOf('phone')
    .split(',')
    .filter(phone => phone && !phone.includes('*'))
  // The customer's own numbers are exempt from the duplicate check, or saving an unchanged form
  // would be refused.
  const keptPhones = existing ? opportunities.phonesOf(existing) : []
  if (phones.some(phone => !keptPhones.includes(phone) && opportunities.byPhone(session.estateId, phone)))
    refuse('400', '该手机号已是本项目的客户')
  // Masked numbers are already gone, so a new customer needs at least one full number. An edit may
  // omit both.
  if (!existing && !(phones.length && valueOf('name'))) refuse('400', '请填写客户姓名和手机号')

  const consultants = people.consultants(session.estateId)
  // A choice of consultant counts only from a manager. It is checked before the customer is added,
  // so an unknown `saleId` leaves no record behind.
  const chosen =
    body.saleInfo?.saleId && managesCustomers(call)
      ? (consultants.find(one => one.saleId === String(body.saleInfo.saleId)) ??
        refuse('400', '置业顾问不存在'))
      : undefined
  // A new customer starts without a consultant; the assignment further down fills the gap or flags
  // it.
  const one =
    existing ??
    opportunities.of(
      customers.add(session.estateId, { name: valueOf('name'), consultantId: '', profile: {} }),
    )
  // Must be read before the form is applied, which may overwrite it. For a new customer it is
  // undefined and so differs from any name.
  const nameBefore = existing?.customer.name
  applyCustomerForm(one, body.data)
  // Looks for this customer's open desk record that has no `visit` yet, meaning the reception has
  // not begun.
  const waiting = openVisitOf(session.estateId, record => !record.visit && opportunityOf(record) === one)
  // Otherwise the name from the desk would overwrite the corrected one when the reception begins.
  if (waiting && one.customer.name !== nameBefore)
    applyEdit(waiting, { name: one.customer.name, fields: { ...waiting.fields, name: '' } })
  const deed = existing ? '修改了客户资料' : `新建了客户 ${one.customer.name}`
  // Logged after the form is applied, so the text for a new customer contains the saved name.
  changes.add(one.customer, 'customer-edit', `${user.name}${deed}`)
  // A manager's choice acts only if it differs from the current consultant, which for a new
  // customer is ''. Without `saleInfo`, a consultant keeps the customer they create. Other new
  // customers are marked for assignment, and an edit without a new choice leaves the consultant as
  // is.
  if (chosen && chosen.id !== one.customer.consultantId) opportunities.assign(one, chosen.id, '管理员分配')
  else if (!existing && !body.saleInfo && consultants.includes(user))
    opportunities.assign(one, user.id, '顾问自拓')
  else if (!existing) one.toAssign = true
  // The caller needs the id after creating, since it did not have one to send.
  return { oppId: one.customer.oppId }
}

/** The review has heard about some of what the record still lacks. */
const reviewFindings = ({ customer }: Opportunity) =>
  intentFields(customer.estateId)
    .filter(field => customer.visitCount && !customer.profile[field.code])
    .map(field => ({
      tagName: field.name,
      tagValue: chance(Number(customer.oppId) + Number(field.fieldId)).pick(field.values),
    }))

/** Customer pages show two groups, so the background belongs to the basic data here. */
function profileForm(estateId: string, one?: Opportunity) {
  // Depends on the order in which `customerForm` returns its groups. Background fields are
  // appended to the basic ones, and the group keeps the basic group's other properties.
  const [basic, intent, background] = customerForm(estateId, one)
  return [{ ...basic, data: fieldsOf([basic, background]) }, intent]
}

export default defineService({
  'GET /crm/v2/get-cus-detail': call => {
    const { query, session } = call
    // Without an id the page is about to create a customer, so an empty form is all it gets.
    if (!query.oppId) return { form: profileForm(session.estateId) }
    const one = requireVisibleOpportunity(call, query.oppId)
    // The first two steps of the path are used; a channel at the top level leaves `sourceChannel`
    // undefined.
    const [channel, sourceChannel] = pathOf(channels, one.channelId).map(node => node.name)
    return {
      form: query.editType === 'enterprise' ? enterpriseForm(one) : profileForm(session.estateId, one),
      business: keyActions(one),
      channel,
      sourceChannel,
      knowWay: pathText(knowWays, one.knowWayId),
      isShowFiled: false,
      tags: tagListOf(one).flatMap(group => group.childrenTags),
    }
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/enterprise-detail': call => ({
    form: enterpriseForm(requireVisibleOpportunity(call, call.query.oppId)),
  }),
  'POST /crm/v3/save-cus': saveCustomer,
  'GET /vazaviv-crm/crm/customer-center/app/v1/check-mutil-estate': call => {
    const { phone, estateId } = requireVisibleOpportunity(call, call.query.oppId).customer
    // The customer's own estate is left out, since its record would match its own phone and make
    // the answer true every time.
    const siblings = call.world
      .estatesOf(estateOf(estateId)!.tenantId)
      .filter(estate => estate.id !== estateId)
    return siblings.some(estate => customers.byPhone(estate.id, phone))
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/new/bind-tag': call =>
    setTags(requireVisibleOpportunity(call, customers.byCus(call.body.cusId)?.oppId), call.body.tags ?? []),
  'GET /report/rep-detail': call => {
    const { customer } = requireOpportunity(call, call.query.oppId)
    const report = reports.ofCustomer(customer)
    const agent = report && agents.find(customer.estateId, report.agentId)
    // Covers both a customer without a report and a report whose agent is not found.
    if (!agent) return []
    const superior = people.find(agent.recruiterId)
    // The keys go to the client as they are, including the spelling of `superiorAgentSysyemName`,
    // so renaming one changes the answer. Missing names become empty strings.
    return Object.entries({
      agentName: agent.name,
      agentPhone: agent.phone,
      systemName: pathOf(channels, agent.channelId).at(-1)?.name ?? '',
      repTime: report.time,
      superiorAgentName: superior?.name ?? '',
      superiorAgentSysyemName: superior ? '项目员工' : '',
    }).map(([key, value]) => ({ key, value }))
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/global-search-cus': ({ query, session }) => {
    // Searches the session's estate by phone, whoever looks after the customer, and wraps the
    // result in a list that is empty when nobody matches.
    const one = opportunities.byPhone(session.estateId, query.phone)
    const saleName = people.find(one?.customer.consultantId)?.name ?? ''
    return { data: one ? [{ phone: query.phone, cusStage: opportunities.stageOf(one), saleName }] : [] }
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/panke/cus-fields': call =>
    reviewFindings(requireVisibleOpportunity(call, call.query.oppId)),
  'POST /vazaviv-crm/crm/customer-center/app/v1/panke/update-cus': call => {
    const { customer } = requireVisibleOpportunity(call, call.body.oppId)
    for (const { tagName, tagValue } of call.body.fields ?? []) {
      // Findings carry the field's name, not its code, so the code is looked up again here;
      // unknown names are skipped. Once filled, the field no longer appears among the findings.
      const field = intentFields(customer.estateId).find(one => one.name === tagName)
      if (field) customer.profile[field.code] = tagValue
    }
  },
})
