import type { PankeVisitInfo } from '@/api/pankeApi'
import { phoneFor, faceOf } from '#backend/records/customerRecords'
import { type Call, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { reviews } from '#backend/world/reviews'
import { visitStatusEnum } from '../../../src/utils/visitLabels'
import { toMinute } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

/** Managers see the reviews of the whole project, others those of their own customers. */
function checkAccess({ world, user, session }: Call, customer: Customer) {
  const mine = customer.consultantId === user.id || world.people.manages(user, session.estateId)
  if (customer.estateId !== session.estateId || !mine) refuse('403', '暂无权限查看该盘客记录')
}

export function requireReview(call: Call, id: unknown) {
  const review = reviews.find(id) ?? refuse('404', '盘客记录不存在或已删除')
  const customer = call.world.customers.find(review.vorId)!
  checkAccess(call, customer)
  return { review, customer }
}
export type FoundReview = ReturnType<typeof requireReview>

const paramsOf = ({ query, body }: Call) => ({ ...query, ...body })
export const byRecord = (call: Call) => requireReview(call, paramsOf(call).eventRecordId)

/** A customer who has not visited yet has no review table, but may have been reviewed. */
export type FoundCustomer = Pick<FoundReview, 'customer'> & Partial<FoundReview>

/**
 * The table that the request names among the customer's, else the newest.
 * The customer's page names the customer by the badge service's id.
 */
export function findByCustomer(call: Call): FoundCustomer {
  const { customerId, eventRecordId } = paramsOf(call)
  const { customers } = call.world
  const customer =
    customers.byPanke(customerId) ?? customers.byAivoice(customerId) ?? refuse('404', '客户不存在或已被删除')
  checkAccess(call, customer)
  const all = reviews.ofCustomer(customer)
  return { customer, review: all.find(one => one.eventRecordId === eventRecordId) ?? all[0] }
}

export function byCustomer(call: Call): FoundReview {
  const { customer, review } = findByCustomer(call)
  return { customer, review: review ?? refuse('400', '该客户暂无盘客记录') }
}

/** Answers one request under two routes: addressed by record, and by customer. */
export const twinsWith =
  <Found>(find: (call: Call) => Found) =>
  (ofRecord: string, ofCustomer: string, answer: (found: Found | FoundReview, call: Call) => unknown) => ({
    [ofRecord]: (call: Call) => answer(byRecord(call), call),
    [ofCustomer]: (call: Call) => answer(find(call), call),
  })
export const twins = twinsWith(byCustomer)

export const customerInfo = (customer: Customer, { user }: Call, visit?: Visit) => ({
  cusId: customer.aivoiceId,
  cusName: customer.name,
  cusGender: customer.gender === 2 ? '女' : '男',
  cusPhone: phoneFor(customer, user),
  cusHead: faceOf(customer),
  cusStatus: visit && visitStatusEnum[Math.min(visit.ordinal, 5)],
})

export function visitInfo({ review, customer }: FoundReview, call: Call): PankeVisitInfo {
  const { world } = call
  const visit = world.visits.find(review.visitId)!
  return {
    cusInfo: customerInfo(customer, call, visit),
    majorUserName: world.people.find(visit.userId)?.name ?? '',
    visitId: visit.id,
    visitAudioIds: visit.recordingIds,
    beginTime: 0,
    visitTime: toMinute(visit.startTime),
    duration: `${Math.round(world.visits.duration(visit) / 60_000)}分钟`,
  }
}
