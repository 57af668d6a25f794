/** The follow-up form, with a visit (type 30) and without one (type 32). */
import {
  type CustomField,
  type CustomFieldGroup,
  fieldFormat,
} from '@/qvapp-vrz/components/customFromItem/fields'
import { opportunityOf, requireDeskVisit, tagSources } from '#backend/records/desk/visits'
import { managesCustomers, requireVisibleOpportunity } from '#backend/records/sales/access'
import { intentLevelOf, tagListOf } from '#backend/records/sales/customerCard'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { intentLevels, tagGroups } from '#backend/world/sales/catalogue'
import { opportunities } from '#backend/world/sales/opportunities'
import { stamp, toMinute } from '#backend/world/time'

/**
 * Kept apart from the list because a follow-up on a visit offers this type alone.
 */
const visitType = { fieldKey: 30, fieldValue: '到访' }
/**
 * The keys follow from the position: 来电 is 21, 去电 22 and 其他 25. Saved follow-ups store the key, so
 * reordering the names or inserting one would change what older entries mean.
 */
const followTypes = [
  ...['来电', '去电', '微信', '上门拜访', '其他'].map((fieldValue, at) => ({
    fieldKey: 21 + at,
    fieldValue,
  })),
  visitType,
]

/**
 * A visitId takes precedence over an oppId. The result without a record is how both routes
 * recognise a follow-up made outside a visit.
 */
function subjectOf(call: Call, { visitId, oppId }: Record<string, string>) {
  if (!visitId) return { one: requireVisibleOpportunity(call, oppId) }
  const record = requireDeskVisit(call, visitId)
  if (record.consultantId !== call.user.id && !managesCustomers(call)) refuse('403', '该接访单不属于你')
  // Without an opportunity there is no customer to write to, so the request ends here and callers
  // can rely on one being set.
  return { record, one: opportunityOf(record) ?? refuse('400', '请先确认接待') }
}

/**
 * The extras are spread last and so override the defaults for required and enableEdit. A null or
 * undefined value becomes an empty string, while 0 and false are kept.
 */
const field = (
  fieldId: string,
  fieldName: string,
  fieldFormat: number,
  fieldValue: unknown,
  more: CustomField = {},
): CustomField => ({
  fieldId,
  fieldName,
  fieldFormat,
  fieldValue: fieldValue ?? '',
  required: 0,
  enableEdit: true,
  ...more,
})

export default defineService({
  'GET /crm/v2/get-follow-detail': call => {
    const { record, one } = subjectOf(call, call.query)
    // Only the type detail shows saved values; otherwise the form opens blank. For a visit they
    // come from the record itself, else from the customer's latest follow-up, which may not exist.
    const saved = call.query.type === 'detail' ? (record ? record.follow : one.followUps.at(-1)) : undefined
    // The sample visits have no follow-up of their own; they show the note on the customer.
    const sampleNote =
      call.query.type === 'detail' && record && !record.visit?.isLive ? one.customer.describe : ''
    // With nothing saved the key 22 preselects 去电. The visit type is also in the list, so a
    // customer's last follow-up is still found when it was made on a visit.
    const type = record
      ? visitType
      : followTypes.find(({ fieldKey }) => fieldKey === (saved?.followType ?? 22))
    // The order of the groups matters, because the short form is cut from this list by position.
    const form: CustomFieldGroup[] = [
      {
        name: '跟进信息',
        data: [
          field('followType', '跟进方式', fieldFormat.followType, type?.fieldValue, {
            required: 1,
            fieldValues: record ? [visitType] : followTypes,
          }),
          field('content', '跟进内容', fieldFormat.followContent, saved?.content ?? sampleNote, {
            required: 1,
            followImgs: saved?.images ?? [],
          }),
          field('nextFollow', '下次跟进时间', fieldFormat.nextFollow, saved && toMinute(one.nextFollow), {
            timeType: 1,
          }),
        ],
      },
      {
        name: '意向信息',
        data: [
          field('intentLevel', '意向等级', fieldFormat.radio, intentLevelOf(one.customer)?.fieldValue, {
            colName: 'intentLevel',
            fieldValues: intentLevels,
          }),
          field('tag', '客户标签', fieldFormat.tag, tagListOf(one), {
            colName: 'tag',
            fieldValues: tagGroups,
          }),
        ],
      },
      {
        name: '基础信息',
        data: [
          field('name', '客户姓名', fieldFormat.single, one.customer.name, { colName: 'name', required: 1 }),
          field('phone', '客户电话', fieldFormat.phone, opportunities.phonesOf(one).join(','), {
            colName: 'phone',
            enableEdit: false,
          }),
        ],
      },
    ]
    // Type 32 keeps the first two groups and drops the basic details with name and phone.
    return { form: call.query.followType === '32' ? form.slice(0, 2) : form }
  },
  'POST /crm/v3/save-follow': call => {
    const { record, one } = subjectOf(call, call.body)
    const fields = (call.body.data as CustomFieldGroup[]).flatMap(group => group.data ?? [])
    // Groups are flattened by fieldId, so if an id occurs twice the later value wins.
    const values = Object.fromEntries(fields.map(({ fieldId, fieldValue }) => [fieldId, fieldValue]))
    // Both refusals happen while this object is being built, before the first write, so a rejected
    // form changes nothing.
    const followUp = {
      userId: call.user.id,
      followType:
        followTypes.find(type => type.fieldValue === values.followType)?.fieldKey ??
        refuse('400', '请选择跟进方式'),
      time: stamp(),
      content: values.content?.trim() || refuse('400', '请填写跟进内容'),
      images: fields.flatMap(({ followImgs }) => followImgs ?? []),
    }
    opportunities.addFollowUp(one, followUp)
    // An empty date leaves the earlier appointment in place. A given one is cut to the minute and
    // gets :00 as its seconds.
    if (values.nextFollow) one.nextFollow = `${toMinute(values.nextFollow)}:00`
    // The detail form of a visit reads the follow-up from the record, not from the customer's
    // list, so it has to be stored here as well.
    if (record) record.follow = followUp
    // An empty list is truthy and still replaces the tags; only a missing or empty-string value
    // leaves them alone.
    if (values.tag)
      one.tags = tagSources(values.tag.flatMap((group: { childrenTags: [] }) => group.childrenTags))
    // An empty name is turned into undefined, which applyEdit leaves unchanged. The short form
    // sends no name and so takes the same path. Of the intent level only the first character is
    // stored.
    applyEdit(one.customer, { name: values.name || undefined, intentLevel: values.intentLevel?.slice(0, 1) })
  },
})
