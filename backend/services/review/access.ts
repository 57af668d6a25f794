import type { PankeVisitInfo } from '@/api/pankeApi'
import { phoneFor, faceOf } from '#backend/records/customerRecords'
import { type Call, refuse } from '#backend/server/service'
import { reviews } from '#backend/world/reviews'
import { visitStatusEnum } from '../../../src/utils/visitLabels'
import { toMinute } from '#backend/world/time'

/** A record that the user may see: managers all of the project, others their own. */
export function requireReview({ world, user, session }: Call, id: unknown) {
  const review = reviews.find(id) ?? refuse('404', '盘客记录不存在或已删除')
  const customer = world.customers.find(review.vorId)!
  const mine = customer.consultantId === user.id || world.people.manages(user, session.estateId)
  if (customer.estateId !== session.estateId || !mine) refuse('403', '暂无权限查看该盘客记录')
  return { review, customer }
}
export type FoundReview = ReturnType<typeof requireReview>

const paramsOf = ({ query, body }: Call) => ({ ...query, ...body })
export const byRecord = (call: Call) => requireReview(call, paramsOf(call).eventRecordId)

/**
 * The record that the request names among the customer's, else the newest.
 * The customer's page names the customer by the badge service's id.
 */
export function byCustomer(call: Call) {
  const { customerId, eventRecordId } = paramsOf(call)
  const { customers } = call.world
  const customer = customers.byPanke(customerId) ?? customers.byAivoice(customerId)
  const all = reviews.ofCustomer(customer ?? refuse('404', '客户不存在或已被删除'))
  const review =
    all.find(one => one.eventRecordId === eventRecordId) ?? all[0] ?? refuse('400', '该客户暂无盘客记录')
  return requireReview(call, review.eventRecordId)
}

/** Answers one request under two routes: addressed by record, and by customer. */
export const twins = (
  ofRecord: string,
  ofCustomer: string,
  answer: (found: FoundReview, call: Call) => unknown,
) => ({
  [ofRecord]: (call: Call) => answer(byRecord(call), call),
  [ofCustomer]: (call: Call) => answer(byCustomer(call), call),
})

export function visitInfo({ review, customer }: FoundReview, { world, user }: Call): PankeVisitInfo {
  const visit = world.visits.find(review.visitId)!
  return {
    cusInfo: {
      cusId: customer.aivoiceId,
      cusName: customer.name,
      cusGender: customer.gender === 2 ? '女' : '男',
      cusPhone: phoneFor(customer, user),
      cusHead: faceOf(customer),
      cusStatus: visitStatusEnum[Math.min(visit.ordinal, 5)],
    },
    majorUserName: world.people.find(visit.userId)?.name ?? '',
    visitId: visit.id,
    visitAudioIds: visit.recordingIds,
    beginTime: 0,
    visitTime: toMinute(visit.startTime),
    duration: `${Math.round(world.visits.duration(visit) / 60_000)}分钟`,
  }
}
