/*
 * Serves the review tables: what the AI proposes, what is still empty, what is filled in, and
 * where a value was heard. Most handlers take a customer with a review, read the fields through
 * reviewFields or fieldClasses and write them back through saveField. Submitting sets the review's
 * status to 1, which the message tables and batches then read as done. Two maps in memory hold
 * state between calls: the time a profile text is ready, and the records that make up a batch.
 */
import type { AiRecallItem, TableField } from '../../../src/qvapp-beta/api/table'
import type { PankeField } from '../../../src/qvapp-beta/utils/pankeField'
import { faceOf } from '#backend/records/customerRecords'
import {
  describeFields,
  fieldClasses,
  reviewFields,
  saveField,
  showRules,
} from '#backend/records/reviewFields'
import { hitsByFile } from '#backend/records/speechHitRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { whereSaid } from '#backend/world/portrait'
import { reviews } from '#backend/world/reviews'
import { byCustomer, byRecord, requireReview, twins, visitInfo, type FoundReview } from './access'
import { toMinute } from '#backend/world/time'

const app = '/panke/app/panke'
/**
 * In milliseconds, as it is added to Date.now().
 */
const rewriting = 3000
/** Until when a customer's profile text is being written again. */
const writtenAt = new Map<string, number>()

/** The AI proposes choices by their structures alone. */
const asProposal = ({ value, valueId, ...field }: PankeField) =>
  field.bizValueType < 3 ? field : { ...field, value, valueId }

/**
 * The lists can overlap: a field with an AI recall but no value is in both checkList and
 * emptyList. The complete list takes only fields with a value and no recall.
 */
function checkTable({ customer, review }: FoundReview) {
  const fields = reviewFields(customer, review)
  return {
    checkList: fields.filter(field => field.aiRecall).map(asProposal),
    emptyList: fields.filter(field => !field.value),
    completeList: fields.filter(field => field.value && !field.aiRecall),
    presetFieldList: [],
  }
}

function submit({ customer, review }: FoundReview, { body }: Call) {
  const sent: PankeField[] = body.fieldDataList ?? []
  // All required fields are checked before the first save, so a refusal leaves the review as it
  // was. Only fields that can be changed by hand count, and a field that was sent empty is as
  // missing as one not sent.
  const missing = reviewFields(customer, review).find(
    field =>
      field.required && field.manualModify && !sent.find(({ fieldId }) => fieldId === field.fieldId)?.value,
  )
  // The field's id is part of the error code, so the caller can tell which field is meant.
  if (missing) refuse(`REQUIRED-${missing.fieldId}`, `${missing.title}不能为空`)
  for (const { fieldId, value, valueId, valueStructs } of sent)
    saveField(customer, review, { fieldId, value, valueId: valueId ?? '', valueStructs })
  review.status = 1
}

/**
 * Each value that was heard gives two items pointing at the same moment, and a value that was not
 * heard gives none. An unknown field ends in an empty list.
 */
function recall({ customer, review }: FoundReview, { query, world }: Call): AiRecallItem[] {
  const field = reviewFields(customer, review).find(({ fieldId }) => fieldId === query.fieldId)
  const heard = (field?.valueStructs ?? []).flatMap(({ value }): AiRecallItem[] => {
    const said = whereSaid(customer, value)
    if (!said) return []
    const moment = { audioId: said.recording.id, beginTime: said.line.beginTime }
    const item = {
      fieldId: query.fieldId,
      value,
      textFragment: said.line.text,
      gpt: moment,
      aiPortrait: moment,
    }
    // Looks for a speech item with a hit in the same recording that begins exactly when the quoted
    // line does. This decides whether the second item is a dialogue or a portrait.
    const speech = world.speechItems.all.find(one =>
      world.speechItems.hits(said.recording, one).some(hit => hit.beginTime === moment.beginTime),
    )
    return [
      { ...item, priorityCode: 'GPT', priorityName: 'GPT模型分析' },
      speech
        ? {
            ...item,
            priorityCode: 'DIALOGUE',
            priorityName: '挖需对话',
            dialogue: { fileId: moment.audioId, speechId: speech.id, speechName: speech.name },
          }
        : { ...item, priorityCode: 'AI_AUXILIARY_PORTRAIT', priorityName: 'AI辅助画像' },
    ]
  })
  // The value from the last review comes after what was heard, and only if there is one.
  return [
    ...heard,
    ...(field?.oldValue
      ? [{ value: field.oldValue, priorityCode: 'LAST_PANKE', priorityName: '上次盘客' }]
      : []),
  ]
}

/** A table's message has the id of its record. */
function collectionTable(call: Call) {
  const { customer, review } = requireReview(call, call.query.messageId)
  const visit = call.world.visits.find(review.visitId)!
  // Fields with a bizValueType above 3 are left out of this table.
  const fields = reviewFields(customer, review).filter(({ bizValueType }) => bizValueType <= 3)
  // The bizId doubles as fieldId for these fixed rows; submitCollection recognises them by names
  // such as 'describe'.
  const text = (bizSource: number, bizId: string, title: string, value: string) => ({
    fieldId: bizId,
    bizId,
    bizSource,
    bizValueType: 3,
    title,
    value,
  })
  // A review field gets bizSource 2 with a code and 3 without. On the way back submitCollection
  // sends exactly these two to saveField, while the fixed rows carry 1 or 4.
  const fieldDataList: TableField[] = [
    { ...text(1, 'cus_name', '客户姓名', customer.name), canUpdate: 1 },
    text(1, 'visit_time', '到访时间', toMinute(visit.startTime)),
    text(1, 'visit_type', '来访类型', visit.special ? '特殊来访' : '正常'),
    { ...text(1, 'special_reason', '特殊来访原因', visit.specialReason), required: 1 },
    ...fields.map(({ fieldId, code, bizValueType, title, value, valueId, required, options }) => ({
      fieldId,
      bizId: code,
      bizSource: code ? 2 : 3,
      bizValueType,
      title,
      value,
      valueId,
      required,
      canUpdate: 1,
      options: options?.map(option => ({ name: option.value, value: option.valueId })),
    })),
    text(4, 'describe', '客户白描', customer.describe),
  ]
  return { status: review.status ? 2 : 1, audioIds: visit.recordingIds, fieldDataList }
}

function submitCollection(call: Call) {
  const { customer, review } = requireReview(call, call.body.messageId)
  // A submitted table is closed. Without this check a message opened again could overwrite the
  // review.
  if (review.status) refuse('400', '该盘客表已提交')
  const visit = call.world.visits.find(review.visitId)!
  for (const field of call.body.fieldDataList ?? []) {
    // A row without a value is skipped, but an empty string goes through as an answer.
    if (field.value === undefined) continue
    if ([2, 3].includes(field.bizSource)) saveField(customer, review, field)
    if (field.fieldId === 'describe') customer.describe = field.value
    if (field.fieldId === 'visit_type') visit.special = field.value === '正常' ? 0 : 1
    // Reads visit.special as it stands at this point, so 'visit_type' has to come earlier in the
    // list, as it does in collectionTable. For a normal visit the reason is cleared.
    if (field.fieldId === 'special_reason') visit.specialReason = visit.special ? field.value : ''
  }
  review.status = 1
}

/** A batch is named after its first record and holds up to two more open ones of that consultant. */
const batches = new Map<string, string[]>()
function batchVisits(call: Call) {
  const { world, query } = call
  const id = query.batchTableMessageId
  const { customer } = requireReview(call, id)
  // The members are fixed on the first request. A record submitted later therefore stays in the
  // batch and shows as done instead of making room for another.
  if (!batches.has(id)) {
    const own = world.customers
      .ofEstate(customer.estateId)
      .filter(one => one !== customer && one.consultantId === customer.consultantId)
    // Only the first review of each other customer is considered, and only while its status is
    // unset. With five such reviews, two join and the batch has three records.
    const open = own.flatMap(one => reviews.ofCustomer(one).slice(0, 1)).filter(({ status }) => !status)
    batches.set(id, [id, ...open.slice(0, 2).map(one => one.eventRecordId)])
  }
  // The form asks by record as well; it reads any status as done.
  return batches.get(id)!.map(eventRecordId => {
    // Access is checked again for each record, not just for the one that names the batch.
    const { review, customer } = requireReview(call, eventRecordId)
    return {
      messageId: eventRecordId,
      eventRecordId,
      visitId: review.visitId,
      visitTime: toMinute(world.visits.find(review.visitId)!.startTime),
      status: review.status ? 2 : 0,
      latest: true,
      customerHead: faceOf(customer),
    }
  })
}

const save = ({ customer, review }: FoundReview, { body }: Call) => saveField(customer, review, body)

export default defineService({
  ...twins(`POST ${app}/tableCusVisitInfo`, `POST ${app}/vor/tableCusVisitInfo`, visitInfo),
  ...twins(`GET ${app}/v2/check-table`, `GET ${app}/v2/vor/check-table`, checkTable),
  ...twins(`GET ${app}/v2/complete-table`, `GET ${app}/v2/vor/complete-table`, ({ customer, review }) => ({
    classList: fieldClasses(customer, review),
  })),
  ...twins(`GET ${app}/ai-assisted-recall`, `GET ${app}/vor/ai-assisted-recall`, recall),
  ...twins(`POST ${app}/table/field`, `POST ${app}/vor/table/field`, save),
  'POST /panke/app/panke/vor/v2/table/field': call => save(byCustomer(call), call),
  'POST /panke/app/panke/table': call =>
    call.body.messageId ? submitCollection(call) : submit(byRecord(call), call),
  'POST /panke/app/panke/vor/table': call => {
    const { customer, review } = byCustomer(call)
    // The first open review is the one to submit; the review found by byCustomer is used when none
    // is open.
    submit({ customer, review: reviews.ofCustomer(customer).find(({ status }) => !status) ?? review }, call)
  },
  'POST /panke/app/panke/draftTable': call => {
    const { customer, review } = byCustomer(call)
    return {
      // A draft has no structures yet.
      classList: fieldClasses(customer, review).map(({ fieldList, ...group }) => ({
        ...group,
        fieldList: fieldList.map(field => ({ ...field, valueStructs: [] })),
      })),
    }
  },
  'GET /panke/app/panke/field/show-rule': () => showRules,
  'GET /panke/app/panke/vor/complete-table/share': call => {
    const { customer, review } = byRecord(call)
    return reviewFields(customer, review).map(({ title, value }) => ({ title, value }))
  },
  'GET /panke/app/panke/table': collectionTable,
  'GET /panke/app/panke/batchTable/visits': batchVisits,
  'POST /panke/app/panke/describe': ({ body }) => describeFields(body.descList ?? []),
  'GET /panke/white/desc/regenerate': call =>
    void writtenAt.set(byRecord(call).customer.vorId, Date.now() + rewriting),
  'GET /panke/white/desc/get': call => {
    // The lookup starts from the customer's aivoiceId and takes the first listed review.
    const [newest] = reviews.ofCustomer(
      call.world.customers.byAivoice(call.query.cusId) ?? refuse('404', '客户不存在或已被删除'),
    )
    const { customer, review } = requireReview(call, newest?.eventRecordId)
    // Null means the text is still being written. After a regenerate at 10000 ms this holds until
    // 13000 ms. A customer without an entry compares with 0 and passes.
    if (Date.now() < (writtenAt.get(customer.vorId) ?? 0)) return { textFragments: null }
    // The text is not stored: each read describes the current fields, one fragment per class, and
    // drops the empty fragments.
    return {
      textFragments: fieldClasses(customer, review)
        .map(({ fieldList }) => describeFields(fieldList))
        .filter(Boolean),
    }
  },
  'POST /ai-voice/audio/nlp/speech:hitList-v2': hitsByFile,
})
