/*
 * Searches the reviews and answers smaller questions about a single one. The search starts from
 * the customers the user may see, narrows them by key and consultant, spreads them into their
 * reviews and tests each against the chosen conditions. Only after sorting and paging are the
 * remaining reviews turned into rows. The other routes find a review by record or customer, or
 * collect speech hits by recording.
 */
import type { PankeRecord } from '../../../src/api/pankeApi'
import { faceOf, phoneFor } from '#backend/records/customerRecords'
import { talkNameOf } from '#backend/records/recordingRecords'
import { hitsByFile } from '#backend/records/speechHitRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { reviews, type Review } from '#backend/world/reviews'
import { holds } from '../customer/customers'
import { requireReview } from './access'

/**
 * In customerStatus an invalid customer is 2 even if the user follows them; a valid one is 1 when
 * followed by the user and 0 otherwise. The name and time come from the visit under review, not
 * from the customer.
 */
function row({ world, user }: Call, customer: Customer, review: Review): PankeRecord {
  const visit = world.visits.find(review.visitId)!
  return {
    eventRecordId: review.eventRecordId,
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
  // An empty list disappears in the caller's flatMap, so an unknown recording is skipped.
  if (!recording) return []
  // Unknown speech ids drop out the same way, through the empty array.
  const items = speechIds.flatMap(id => world.speechItems.find(id) ?? [])
  const fileId = {
    id: recording.fileId,
    name: talkNameOf(recording),
    audioId,
    url: `/file/storage/${recording.fileId}`,
  }
  const hitItemList = items.flatMap(item => world.speechItems.hits(recording, item))
  return [{ audioId, fileId, hitItemList }]
}

/**
 * Tests one condition of the search form against the facts of one review.
 */
function meets(
  { fieldCode, values }: { fieldCode: string; values?: unknown[] },
  facts: Record<string, string>,
) {
  // The facts are strings, so the wanted values become strings too: a status sent as the number 1
  // matches '1'.
  const wanted = (values ?? []).map(String)
  // The two values are the start and end of a period, both included, and are compared as text.
  if (fieldCode === 'base_time') return facts.base_time >= wanted[0] && facts.base_time <= wanted[1]
  // A field that the facts do not contain excludes nothing; a known field must equal one of the
  // values.
  return !(fieldCode in facts) || wanted.includes(facts[fieldCode])
}

export default defineService({
  'POST /panke/app/panke/page': call => {
    const { world, user, session, body } = call
    const key = String(body.key ?? '').trim()
    const consultants: string[] = (body.userIds ?? []).map(String)
    const conditions: Parameters<typeof meets>[0][] = body.tempCondition?.conditions ?? []
    // An empty key or an empty list of consultants does not narrow the search.
    const rows = world.customers
      .seenBy(user.id, session.estateId)
      .filter(customer => !key || holds(customer, key))
      .filter(customer => !consultants.length || consultants.includes(customer.consultantId))
      .flatMap(customer =>
        reviews
          .ofCustomer(customer)
          .map(review => ({ customer, review, time: world.visits.find(review.visitId)!.startTime })),
      )
      .filter(({ customer, review, time }) => {
        // user_id is whoever received the visit, while the consultant filter above goes by the
        // customer's present consultant. The two can differ for one review.
        const facts = {
          base_time: time,
          user_id: world.visits.find(review.visitId)!.userId,
          complete_status: String(review.status),
          intent_level: customer.intentLevel,
        }
        // every is true for an empty list, so a search without conditions keeps all rows.
        return conditions.every(condition => meets(condition, facts))
      })
      .sort((a, b) => (a.time < b.time ? 1 : -1))
    // Paging comes last, so that pages follow the newest visits first and rows are built for one
    // page only.
    const page = paged(rows, body)
    return { ...page, content: page.content.map(({ customer, review }) => row(call, customer, review)) }
  },
  'GET /panke/app/panke/im/push/improveRemind': call => {
    // Seeing the review is not enough: a consultant passes this check for their own customer and
    // is still refused below. The answer is true while the table's status is 0.
    const { review } = requireReview(call, call.query.eventRecordId)
    if (!call.world.people.manages(call.user, call.session.estateId)) refuse('403', '只有管理人员可以提醒')
    return review.status === 0
  },
  'POST /panke/app/panke/vor/im/query': ({ body, world }) => {
    const customer = world.customers.byAivoice(body.customerId)
    // The first review stands for the customer, as it does in the lookup by customer when no
    // record is named.
    const review = customer && reviews.ofCustomer(customer)[0]
    if (!review) refuse('400', '该客户还没有盘客记录')
    return {
      action: 'open',
      target: { url: '/qvapp-beta/panke/pankeDetail/detail', p: { eventRecordId: review.eventRecordId } },
    }
  },
  'POST /ai-voice/audio/nlp/speech:hitList': call => {
    // A body with fileIdList is answered by file; otherwise each recording in audioIds is searched
    // for the same speeches.
    if (call.body.fileIdList) return hitsByFile(call)
    const { audioIds = [], speechIdList = [] } = call.body
    return audioIds.flatMap((id: string) => speechHits(call, id, speechIdList))
  },
})
