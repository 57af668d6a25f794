import type { PankeRecord, PankeVisitInfo } from '../../../src/api/pankeApi'
import { faceOf, phoneFor } from '#backend/records/customerRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { reviews, type Review } from '#backend/world/reviews'
import { holds } from '../customer/customers'

/** A record that the user may see: managers all of the project, others their own. */
function reviewOf({ world, user, session }: Call, id: unknown) {
  const review = reviews.find(id) ?? refuse('400', '盘客记录不存在或已删除')
  const customer = world.customers.find(review.vorId)!
  const mine = customer.consultantId === user.id || world.people.manages(user, session.estateId)
  if (customer.estateId !== session.estateId || !mine) refuse('403', '暂无权限查看该盘客记录')
  return { review, customer }
}

function row({ world, user }: Call, customer: Customer, review: Review): PankeRecord {
  const visit = world.visits.find(review.visitId)!
  return {
    eventRecordId: review.eventRecordId,
    vorId: customer.vorId,
    cusName: customer.name,
    cusPhone: phoneFor(customer, user),
    cusHead: faceOf(customer),
    gender: customer.gender,
    customerStatus: !customer.valid ? 2 : customer.followerIds.includes(user.id) ? 1 : 0,
    status: review.status,
    intentLevel: customer.intentLevel,
    majorUserName: world.people.find(visit.userId)?.name ?? '',
    createTime: visit.endTime,
    remark: review.remark,
  }
}

/** The consultant's sentences of a recording; each speech of a model is found in some of them. */
function speechHits({ world }: Call, audioId: string, speechIds: string[]) {
  const recording = world.recordings.find(audioId)
  if (!recording) return []
  const lines = world.recordings
    .lines(recording)
    .filter(({ role, text }) => role === 'sale' && text.length > 12)
  const found = speechIds.length ? speechIds : ['1']
  const hitItemList = lines
    .filter((_, index) => index % 3 === 0)
    .map(({ text, beginTime, endTime }, index) => ({
      beginTime,
      endTime,
      text,
      textContext: text,
      matches: [text.slice(0, 6)],
      speechId: found[index % found.length],
      speechName: '项目讲解',
    }))
  const url = `/file/storage/${recording.fileId}`
  return [{ audioId, fileId: { id: recording.fileId, name: recording.name, audioId, url }, hitItemList }]
}

/** In which share of the record the AI has filled in the fields. */
const rateOf = ({ status, eventRecordId }: Review) => (status ? 100 : 40 + (Number(eventRecordId) % 5) * 10)

export default defineService({
  'POST /panke/app/panke/page': call => {
    const { world, user, session, body } = call
    const key = String(body.key ?? '').trim()
    const consultants: string[] = (body.userIds ?? []).map(String)
    const isOpenOnly = (body.tempCondition?.conditions ?? []).some(
      ({ fieldCode, values }: any) => fieldCode === 'complete_status' && String(values) === '0',
    )
    const rows = world.customers
      .seenBy(user.id, session.estateId)
      .filter(customer => !key || holds(customer, key))
      .filter(customer => !consultants.length || consultants.includes(customer.consultantId))
      .flatMap(customer =>
        reviews
          .ofCustomer(customer)
          .map(review => ({ customer, review, time: world.visits.find(review.visitId)!.startTime })),
      )
      .filter(({ review }) => !isOpenOnly || review.status === 0)
      .sort((a, b) => (a.time < b.time ? 1 : -1))
    const page = paged(rows, body)
    return { ...page, content: page.content.map(({ customer, review }) => row(call, customer, review)) }
  },
  'POST /panke/app/panke/tableCusVisitInfo': (call): PankeVisitInfo => {
    const { review, customer } = reviewOf(call, call.body.eventRecordId)
    const visit = call.world.visits.find(review.visitId)!
    return {
      cusInfo: {
        cusId: customer.vorId,
        cusName: customer.name,
        cusGender: customer.gender === 2 ? '女' : '男',
        cusPhone: phoneFor(customer, call.user),
        majorUserName: call.world.people.find(visit.userId)?.name ?? '',
      },
      visitId: visit.id,
      visitAudioIds: visit.recordingIds,
      beginTime: visit.startTime,
      visitTime: visit.startTime,
      duration: call.world.visits.duration(visit),
    }
  },
  'GET /panke/app/panke/im/push/improveRemind': call => {
    const { review } = reviewOf(call, call.query.eventRecordId)
    if (!call.world.people.manages(call.user, call.session.estateId)) refuse('403', '只有管理人员可以提醒')
    return review.status === 0
  },
  'POST /panke/app/panke/table/field': call => {
    const { review } = reviewOf(call, call.body.eventRecordId)
    const { fieldId, value = '', valueId = '' } = call.body
    if (!fieldId) refuse('400', '缺少字段')
    review.fields[fieldId] = { value, valueId }
  },
  'POST /panke/app/panke/vor/im/query': ({ body, world }) => {
    const customer = world.customers.byAivoice(body.customerId) ?? world.customers.find(body.customerId)
    const review = customer && reviews.ofCustomer(customer)[0]
    if (!review) refuse('400', '该客户还没有盘客记录')
    return {
      action: 'open',
      target: { url: '/qvapp-beta/customerTrimDetails/index', p: { eventRecordId: review.eventRecordId } },
    }
  },
  'POST /ai-voice/audio/nlp/speech:hitList': call => {
    const { audioIds, audioId, speechIdList, speechId } = call.body
    const ids = [audioIds ?? audioId ?? []].flat().map(String)
    return ids.flatMap(id => speechHits(call, id, [speechIdList ?? speechId ?? []].flat().map(String)))
  },
  'GET /panke/white/desc/regenerate': call => void reviewOf(call, call.query.eventRecordId),
  'GET /panke/app/panke/field/show-rule': () => [],
  'GET /panke/app/panke/manage/collaborate/cus-count': () => ({ count: 1 }),
  'GET /panke/app/panke/ai-rate': call => ({ rate: rateOf(reviewOf(call, call.query.eventRecordId).review) }),
  'GET /panke/app/panke/v2/pan-duration': () => ({ duration: 326 }),
  'GET /panke/app/panke/vor/manage/collaborate/cus-count': () => ({ count: 1 }),
  'GET /panke/app/panke/vor/ai-rate': () => ({ rate: 80 }),
  'GET /panke/app/panke/vor/pan-duration': () => ({ duration: 652 }),
})
