/** Recommending a customer, and writing follow-ups. */
import type { RecommendResult } from '@/qvapp-marketing/util/records'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'
import { liveReports } from '#backend/records/desk/visits'
import {
  matchesKeyword,
  reportExtras,
  reportRow,
  requireReport,
  requireStaff,
} from '#backend/records/marketing/reports'
import { requireVisibleOpportunity } from '#backend/records/sales/access'
import { choiceField, fieldsOf, formField, genders, intentFields } from '#backend/records/sales/customerForm'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { certificateTypes } from '#backend/world/sales/catalogue'
import { opportunities } from '#backend/world/sales/opportunities'
import { reports } from '#backend/world/sales/reports'
import { stamp } from '#backend/world/time'

/**
 * The form shows the fieldValue texts, and saving a follow-up turns the chosen text back into its
 * fieldKey through this same list.
 */
const followTypes = [21, 22, 23, 24, 25].map(fieldKey => ({
  fieldKey,
  fieldValue: customerEnums.followType[fieldKey],
}))

/**
 * Flattens the form's groups into one object by colName; if a name occurs twice, the later field
 * wins.
 */
const valuesOf = (form: CustomFieldGroup[]) =>
  Object.fromEntries(fieldsOf(form).map(field => [field.colName, field.fieldValue]))

/**
 * Gives the reason a phone cannot be recommended, or undefined when it can. A live report is
 * checked first, then a customer of this estate with at least one visit. New recommendations and
 * re-reports share these rules.
 */
function refusalOf({ session: { estateId } }: Call, phone: string) {
  if (liveReports(estateId).some(report => report.phone === phone)) return '该客户已被报备，仍在保护期内'
  const hasVisited = opportunities
    .ofEstate(estateId)
    .some(({ customer }) => customer.phone === phone && customer.visitCount)
  if (hasVisited) return '该客户已到访过本项目，不能再次推荐'
}

const accepted = (repId: string): RecommendResult => ({
  repId,
  flag: true,
  reason: '请在 30 天内带客户到访，并出示确客码',
})

function recommend(call: Call): RecommendResult {
  const { form, estates } = call.body
  const { name, phone, gender } = valuesOf(form)
  // Missing input ends the request as an error, while a customer who may not be recommended gets a
  // regular answer with flag false and the reason.
  if (!name || !phone) refuse('400', '请填写客户姓名和手机号')
  const reason = refusalOf(call, phone)
  if (reason) return { repId: '', flag: false, reason }
  // A phone such as 138****1234 marks the report as hidden. Gender becomes 1 or 2, and 0 when it
  // was left open.
  const { id } = reports.add(requireStaff(call), {
    name,
    phone,
    hidden: phone.includes('*'),
    gender: gender === '男' ? 1 : gender === '女' ? 2 : 0,
  })
  // Keeps the whole form and the chosen consultant beside the report, under its id. Only the first
  // estate's choice counts, and none is stored as an empty text.
  reportExtras.set(id, { form, saleId: estates?.[0]?.saleId ?? '' })
  return accepted(id)
}

export default defineService({
  'GET /vazaviv-report/agent/v1/estate-rule-conf': ({ session }) => ({
    enablePickSaler: session.estateId === '1102',
  }),
  'POST /vazaviv-report/agent/v1/estate-sales': ({ session, body }) =>
    modulePaged(
      people
        .consultants(session.estateId)
        .filter(person => matchesKeyword(person, body.keyword))
        .map(({ saleId, name, phone, avatar }) => ({
          saleId,
          saleName: name,
          salePhone: phone,
          avatar: avatar.url,
        })),
      body,
    ),
  'POST /report/rep-cus-detail': ({ session, body }) => ({
    oldFields: {},
    form: [
      {
        name: '基础信息',
        data: [
          formField('name', '客户姓名', 'single', body.repName, { required: true }),
          formField('phone', '手机号', 'phone', body.repPhone, { required: true }),
          formField('gender', '性别', 'gender', '', { fieldValues: genders }),
          formField('cardType', '证件信息', 'idNumber', '', { fieldValues: certificateTypes, cardNo: '' }),
        ],
      },
      {
        name: '意向信息',
        data: [
          ...intentFields(session.estateId)
            .slice(0, 2)
            .map(field => choiceField(field)),
          formField('remark', '备注', 'multi', ''),
        ],
      },
    ],
  }),
  'POST /vazaviv-report/report/v1/duplicate-repinfo-page': call =>
    reports
      .ofEstate(call.session.estateId)
      .filter(report => report.phone === call.body.phone)
      .map(report => reportRow(call, report))
      .reverse(),
  'POST /report/v2/add-rep-agent-report': call => [recommend(call)],
  'POST /vazaviv-report/self-agent/rep/v1/re-report': (call): RecommendResult => {
    const report = requireReport(call, call.body.repId)
    // The report's own phone is tested against the live reports, so the renewal is refused for as
    // long as the report is itself among them.
    const reason = refusalOf(call, report.phone)
    if (reason) return { flag: false, reason }
    // Renews the report in place, so its id and follow-ups stay while the time starts again and
    // the old verdict is cleared.
    Object.assign(report, { time: stamp(), verdict: 'open', reason: '' })
    return accepted(report.id)
  },

  'POST /report/v2/follow-rep-cus-detail': call => {
    const { id } = requireReport(call, call.body.repId)
    const data = [
      formField('followType', '跟进方式', 'followType', '', { required: true, fieldValues: followTypes }),
      formField('content', '跟进内容', 'followContent', '', { required: true }),
    ]
    // Built by hand because oldFields has to sit beside data; a plain return value would end up
    // inside data.
    return Response.json({ code: '0', msg: '', data: [{ name: '跟进信息', data }], oldFields: { repId: id } })
  },
  'POST /report/v2/add-follow-rep-cus-detail': call => {
    const { followType, content } = valuesOf(call.body.form)
    // The report is looked up first, then the new entry is put together. A refusal for the type or
    // the content happens before push runs, so no half-filled follow-up is stored.
    requireReport(call, call.body.repId).followUps.push({
      userId: call.user.id,
      followType:
        followTypes.find(type => type.fieldValue === followType)?.fieldKey ?? refuse('400', '请选择跟进方式'),
      time: stamp(),
      content: content?.trim() || refuse('400', '请填写跟进内容'),
      images: fieldsOf(call.body.form).flatMap(field => field.followImgs ?? []),
    })
  },
  'POST /vazaviv-crm/crm/com/v1/add-follower': call => {
    const { oppId, followType, followContent, intentLevel, nextFollow } = call.body
    const opportunity = requireVisibleOpportunity(call, oppId)
    // Checked before anything is written, so a refused request changes neither the follow-ups nor
    // the customer.
    const content = followContent || refuse('400', '请填写跟进内容')
    opportunities.addFollowUp(opportunity, {
      userId: call.user.id,
      followType: Number(followType),
      time: stamp(),
      content,
      images: [],
    })
    // Without a new date the earlier one stays.
    if (nextFollow) opportunity.nextFollow = stamp(Number(nextFollow))
    // The level arrives as a position: 0 gives A and 4 gives E. A missing or out-of-range one
    // gives an empty text, which clears the level held before.
    opportunity.customer.intentLevel = 'ABCDE'[Number(intentLevel)] ?? ''
  },
})
