/** The visit form: what it looks up, and its saves. */
import { consultantRows } from '#backend/records/desk/duty'
import { startReception, visitForm } from '#backend/records/desk/visitForm'
import {
  hasSureRecep,
  openVisitOf,
  opportunityOf,
  phoneOf,
  phoneRecord,
  requireDeskVisit,
  saleOf,
  visitDetail,
} from '#backend/records/desk/visits'
import { tagListOf } from '#backend/records/sales/customerCard'
import { push } from '#backend/server/news'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { customers } from '#backend/world/customers'
import { people } from '#backend/world/people'
import { type DeskVisit, deskVisits } from '#backend/world/sales/deskVisits'
import { opportunities } from '#backend/world/sales/opportunities'
import { reports } from '#backend/world/sales/reports'
import { stamp } from '#backend/world/time'

/** Different visitors may share a masked number, so that one is told apart by its report. */
const isOf =
  (phone = '', repId = '') =>
  (one: DeskVisit) =>
    phone.includes('*') || !phone ? !!repId && one.reportId === repId : phoneOf(one) === phone
/**
 * A complete number is matched by phoneOf, a masked or empty one by its report. With neither a
 * usable number nor a report nothing matches.
 */
const openVisit = (estateId: string, phone?: string, repId?: string) =>
  openVisitOf(estateId, isOf(phone, repId))

/**
 * The surest key goes first: oppId, then a complete phone number, then the customer of the report.
 */
function customerOf(estateId: string, { phone = '', repId, oppId }: Record<string, string | undefined>) {
  if (oppId) return opportunities.find(oppId)
  if (phone && !phone.includes('*')) return opportunities.byPhone(estateId, phone)
  const customer = reports.find(estateId, repId)?.customer
  // A masked number is looked up as it stands only when no report was named. With a report that
  // has no customer the answer is undefined, since another person might share the mask.
  return customer ? opportunities.of(customer) : repId ? undefined : opportunities.byPhone(estateId, phone)
}

const tellConsultant = ({ consultantId, name }: DeskVisit) =>
  push(
    consultantId,
    { path: '/qvapp-vrz/qvappPage/pages/visitorOrder/consultant', p: { idType: 1 } },
    '客户到访',
    `${name}正在前台等候接待`,
  )

/**
 * Without a `visitId` it adds a record, also beside a pending one of the same phone. A submitted record can be
 * corrected until the visit is over.
 */
function save(call: Call, draft: boolean) {
  const { body, user } = call
  const { estateId } = call.session
  const earlier = body.visitId ? requireDeskVisit(call, body.visitId) : undefined
  // The record being edited is left out, or every correction would collide with itself. Drafts of
  // status 0 and finished visits do not block a new record.
  const isTaken = deskVisits
    .ofEstate(estateId)
    .filter(isOf(body.phone, body.repId))
    .some(one => one !== earlier && [1, 2].includes(deskVisits.statusOf(one)))
  // A draft save needs an earlier record that is still at status 0, so a submitted one cannot go
  // back to being a draft. A submission may correct a record up to status 2.
  if (isTaken || (earlier && deskVisits.statusOf(earlier) > (draft ? 0 : 2)))
    refuse('400', '接访单已创建，不允许重复创建')
  // The id is turned into text, so a number in the body matches too.
  const consultant = people.consultants(estateId).find(one => one.saleId === String(body.saleId))
  // The last refusal in this function; everything below writes. A draft may lack the consultant
  // but not the phone number.
  if (!body.phone || (!draft && !consultant))
    refuse('400', body.phone ? '请选择置业顾问' : '请输入客户手机号')
  const report = reports.find(estateId, body.repId)
  // Without ifEffective the verdict and its time stay untouched. 1 makes the report valid and 0
  // invalid.
  if (report && body.ifEffective !== undefined)
    applyEdit(report, {
      verdict: body.ifEffective ? 'valid' : 'invalid',
      judgedTime: stamp(),
      reason: body.effectiveReason,
    })
  const record =
    earlier ?? deskVisits.add(estateId, { phone: body.phone, registerAway: body.registerAway ?? '手动登记' })
  // Undefined keeps a stored value and an empty string clears it: a body without saleId keeps the
  // consultant, while an unknown saleId in a draft removes it. The report's verdict was updated
  // above, so one judged invalid in this very save is already unlinked. The form fields are merged
  // into a copy.
  return applyEdit(record, {
    draft,
    phone: body.phone,
    name: body.remarkName,
    clerkId: user.id,
    consultantId: body.saleId === undefined ? undefined : (consultant?.id ?? ''),
    reportId: body.repId === undefined ? undefined : report?.verdict === 'invalid' ? '' : (report?.id ?? ''),
    customer: customers.byOpp(body.oppId),
    fields: applyEdit({ ...record.fields }, body),
  })
}

export default defineService({
  'GET /vazaviv-crm/crm/visit/v1/phone': ({ query, session: { estateId } }) =>
    phoneRecord(openVisit(estateId, query.phone), customerOf(estateId, query)),
  'GET /vazaviv-crm/crm/visit/hidden-number': ({ query, session: { estateId } }) => ({
    crmCusVisitPhoneVo: phoneRecord(openVisit(estateId, '', query.repId), customerOf(estateId, query)),
  }),
  'GET /vazaviv-crm/crm/visit/detail-by-phone': ({ query, session: { estateId } }) => {
    const customer = customerOf(estateId, query)?.customer
    // Takes the last record of this customer that has a visit, so drafts and waiting records are
    // passed over.
    const last =
      customer && deskVisits.ofEstate(estateId).findLast(one => one.customer === customer && one.visit)
    return last ? visitDetail(last) : { cusId: customer?.cusId }
  },
  'GET /vazaviv-crm/crm/visit/v1/detail': ({ query, session }) => {
    const record = deskVisits.find(session.estateId, query.visitId)
    return record && visitDetail(record)
  },
  'GET /vazaviv-crm/crm/visit/v1/svc-service-of-phone': ({ query, session }) => {
    const { saleId, saleName } = saleOf(
      opportunities.byPhone(session.estateId, query.phone)?.customer.consultantId,
    )
    return saleId ? { saleId, saleName } : null
  },
  'GET /vazaviv-crm/crm/field/v1/get-c-fields': ({ query, session: { estateId } }) => {
    const record = query.visitId ? deskVisits.find(estateId, query.visitId) : undefined
    // A record's own opportunity is used unless the query names another, so a reopened draft is
    // not matched by phone again.
    const one = record && !query.oppId ? opportunityOf(record) : customerOf(estateId, query)
    return {
      ...visitForm(estateId, record, one, reports.find(estateId, query.repId)),
      dealStatus: one && opportunities.statusOf(one),
    }
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/visit/tag-info': ({ query }) => {
    const customer = customers.byCus(query.cusId)
    return customer ? tagListOf(opportunities.of(customer)) : []
  },
  'GET /vazaviv-crm/crm/system-setting': () => ({
    houseColorConfig: [
      { houseState: 10, colorCode: '#A35D00' },
      { houseState: 8, colorCode: '#6B44EC' },
      { houseState: 9, colorCode: '#CC2B1B' },
    ],
  }),
  'GET /vazaviv-basic-platform/api/app/user/:uid': ({ params }) => {
    const person = people.bySale(params.uid)
    // A disabled user gets the same refusal as an unknown one.
    return person?.enable ? { uid: params.uid, name: person.name } : refuse('400', '用户不存在')
  },

  // The customer's own consultant, then the one asked for, then whoever has received the fewest today.
  'POST /vazaviv-crm/crm/visit/v2/default-sale': ({ body, session: { estateId } }) => {
    // All three choices are made from this list, so even the customer's own consultant is passed
    // over while unable to receive.
    const able = consultantRows(estateId).filter(row => row.enableReceive)
    const owner = able.find(
      row => row.saleId === saleOf(customerOf(estateId, body)?.customer.consultantId).saleId,
    )
    const asked = able.find(row => row.saleId === body.selectSaleId)
    // Sorts in place, which is harmless to the two rows already picked. The schedule status
    // outweighs the count: status 0 with three receptions comes before status 1 with none.
    const [next] = able.sort(
      (a, b) => a.saleSchedualStatus! - b.saleSchedualStatus! || a.todayReceiveCount! - b.todayReceiveCount!,
    )
    const row = owner ?? asked ?? next
    // Null means that no consultant can receive at the moment.
    if (!row) return null
    const { saleSchedualStatus, enableReceive, trueUnableReason } = row
    // The saleType tells how the choice was made: 0 for the customer's own consultant, 1 for the
    // one asked for, 2 for the next in turn. Only the first case locks the choice.
    return {
      ...saleOf(people.bySale(row.saleId)!.id),
      saleType: owner ? 0 : asked ? 1 : 2,
      saleStatus: 0,
      isVerify: true,
      enableModify: !owner,
      saleSchedualStatus,
      enableReceive,
      trueUnableReason,
    }
  },

  'GET /vazaviv-crm/crm/visit/v1/visit-settting': ({ session }) => ({
    autoTurnFlag: session.estateId === '1102',
  }),
  'POST /vazaviv-crm/crm/visit/v1/visit/transient': call => void save(call, true),
  'PUT /vazaviv-crm/crm/visit/v1/visit/transient': call => void save(call, true),
  'POST /vazaviv-crm/crm/visit/v1/visit': call => {
    const record = save(call, false)
    // A record that already has a visit is a correction and passes through startReception again.
    // Otherwise the reception starts at once only where hasSureRecep is false; elsewhere the
    // record waits for the consultant to confirm.
    if (record.visit || !hasSureRecep(record.estateId)) startReception(record)
    return { visitId: record.id, visitTime: record.registerTime }
  },
  'DELETE /vazaviv-crm/crm/visit/v1/del-visit-by-id': call => {
    const record = requireDeskVisit(call, call.query.visitId)
    // Once submitted, a record can no longer be deleted, only corrected.
    if (deskVisits.statusOf(record) > 0) refuse('400', '只能删除待处理的接访单')
    deskVisits.remove(record)
  },
  'POST /vazaviv-crm/crm/visit/send-msg': ({ body, session }) =>
    void tellConsultant(
      openVisitOf(session.estateId, one => phoneOf(one) === body.phone) ?? refuse('400', '接访单不存在'),
    ),
})
