/*
 * Answers what the review pages show about one customer: the history, the counts, the completion
 * by AI and the time spent. These routes come in pairs, one addressed by record and one by
 * customer, and both pass the customer and review they found to the same answer function. Access
 * is checked during that lookup. By customer the review may be absent, so the answers have to cope
 * without one. The score route takes many ids and checks the estate itself.
 */
import type { PankeEventRecord } from '../../../src/qvapp-beta/api/table'
import { aiRate, completionRate } from '#backend/records/reviewFields'
import { type Call, defineService } from '#backend/server/service'
import { comments } from '#backend/world/comments'
import type { Customer } from '#backend/world/customers'
import { reviews } from '#backend/world/reviews'
import { sops } from '#backend/world/sops'
import { customerInfo, findByCustomer, twinsWith, type FoundCustomer } from './access'

/**
 * Contains the method as well as the path, since the route keys need both.
 */
const app = 'GET /panke/app/panke'
/**
 * 125 seconds become 2分5秒; seconds are not padded, and a full minute ends in 0秒.
 */
const spoken = (seconds: number) => `${Math.floor(seconds / 60)}分${seconds % 60}秒`
/**
 * Adds up sessions of every type, in seconds; a customer without sessions gives 0.
 */
const sopSeconds = ({ vorId }: Customer) =>
  sops.ofCustomer(vorId).reduce((sum, { duration }) => sum + duration, 0)
/**
 * Tables whose status is 0 are not counted, whereas sessions and comments count regardless of
 * state.
 */
const counts = ({ customer }: FoundCustomer) => ({
  panKeLookCount: reviews.ofCustomer(customer).filter(({ status }) => status).length,
  sopLookCount: sops.ofCustomer(customer.vorId).length,
  cusCommentCount: comments.ofCustomer(customer).length,
})

function detail({ customer, review }: FoundCustomer, call: Call) {
  const { world } = call
  // Tables are entries of type 1, dated by the end of their visit. A remark overrides the table's
  // own status with -1.
  const tables = reviews
    .ofCustomer(customer)
    .map(({ eventRecordId, visitId, status, remark }): PankeEventRecord => {
      const visit = world.visits.find(visitId)!
      return {
        type: 1,
        eventRecordId,
        status: remark ? -1 : status,
        remark,
        name: `第${visit.ordinal}次到访盘客表`,
        avatar: world.people.find(visit.userId)?.avatar,
        createTime: visit.endTime,
      }
    })
  // Saved sessions are entries of type 2 and carry bizId instead of eventRecordId.
  const sessions = sops
    .ofCustomer(customer.vorId)
    .map(({ id, type, duration, createTime }): PankeEventRecord => ({
      type: 2,
      sopType: type,
      bizId: id,
      name: type === 3 ? '语音盘客' : '普通盘客',
      createTime,
      durationMsg: spoken(duration),
    }))
  // Without a review there is no visit either: the name then falls back to the customer's
  // consultant, and cusStatus stays undefined. With a visit, its own user is named, who may be
  // someone other than the consultant.
  const visit = world.visits.find(review?.visitId)
  // Both kinds are merged and sorted newest first. The times are compared as text, so they must
  // share one format that sorts by date.
  return {
    cusVisitInfo: {
      ...customerInfo(customer, call, visit),
      majorUserName: world.people.find(visit?.userId ?? customer.consultantId)?.name,
      vorId: customer.vorId,
      dealStatus: customer.dealStatus,
    },
    eventRecordInfos: [...tables, ...sessions].sort((a, b) => b.createTime!.localeCompare(a.createTime!)),
  }
}

/**
 * Unlike the twins exported by the access module, these do not refuse a customer who has no review
 * yet.
 */
const twins = twinsWith(findByCustomer)

/**
 * Object.entries turns the keys into strings, so status 0 is offered as '0', the form in which the
 * list search compares it. Without names the field has no fixed choices.
 */
const choices = (
  fieldFormat: number,
  fieldCode: string,
  fieldName: string,
  names: Record<string, string> = {},
) => ({
  fieldFormat,
  fieldCode,
  fieldName,
  values: Object.entries(names).map(([value, name]) => ({ name, value })),
})

export default defineService({
  ...twins(`${app}/v2/detail`, `${app}/vor/v2/detail`, detail),
  ...twins(
    `${app}/manage/collaborate/cusCountDetail`,
    `${app}/vor/manage/collaborate/cusCountDetail`,
    counts,
  ),
  ...twins(`${app}/manage/collaborate/cus-count`, `${app}/vor/manage/collaborate/cus-count`, found => ({
    count: Object.values(counts(found)).reduce((sum, count) => sum + count),
  })),
  ...twins(`${app}/ai-rate`, `${app}/vor/ai-rate`, ({ customer, review }) => ({
    rate: review ? aiRate(customer, review) : 0,
  })),
  ...twins(`${app}/v2/pan-duration`, `${app}/vor/pan-duration`, ({ customer }) => ({
    duration: sopSeconds(customer),
  })),
  ...twins(`${app}/pankeDurationDetail`, `${app}/vor/pankeDurationDetail`, ({ customer }) => ({
    sopDuration: spoken(sopSeconds(customer)),
  })),
  'GET /panke/permission': () => ['*'],
  'POST /panke/app/panke/page/score': call =>
    Object.fromEntries(
      (call.body.eventRecordIds ?? []).flatMap((id: string) => {
        // An id that is unknown or belongs to another estate is left out of the answer, so one
        // such id does not fail the scores of the others.
        const review = reviews.find(id)
        const customer = call.world.customers.find(review?.vorId)
        return review && customer?.estateId === call.session.estateId
          ? [[id, completionRate(customer, review)]]
          : []
      }),
    ),
  'GET /panke/common/searchCondition': () => [
    {
      conditions: [
        choices(5, 'base_time', '日期'),
        choices(2, 'user_id', '销售顾问'),
        choices(2, 'complete_status', '盘客表状态', { 0: '未完善', 1: '已完善' }),
        choices(1, 'intent_level', '意向等级', { A: 'A级', B: 'B级', C: 'C级', D: 'D级' }),
      ],
    },
  ],
})
