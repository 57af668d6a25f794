/*
 * Tells who dealt with a customer in visits, follow-ups and reviews, and lets the staff of a visit
 * be changed. Read requests check access to the customer, then turn staff ids into display data
 * through one shared function. Changes go through a stricter check on the visit itself and keep
 * its main seller out of its helpers.
 */
import type { ReceptionRecord } from '@/qvapp-customer/detail/exportSheet'
import type {
  CommunicationGroup,
  CommunicationInfo,
  CommunicationUser,
} from '../../../src/api/communicationApi'
import { type Call, defineService, refuse } from '#backend/server/service'
import { follows } from '#backend/world/follows'
import { reviews } from '#backend/world/reviews'
import { sops } from '#backend/world/sops'
import type { Visit } from '#backend/world/visits'
import { staffRow } from '../account/directory'
import { requireCustomer } from './customers'
import { toMinute } from '#backend/world/time'

/** Who talked with a customer, and who may be changed. */

function userOf(call: Call, userId: string, helperIds: readonly string[] = []): CommunicationUser {
  // Someone who can't be found still gets an entry with a placeholder name, so old contacts stay
  // listed. Helpers are looked up without helpers of their own, which ends the recursion after one
  // level.
  const person = call.world.people.find(userId)
  const row = person && staffRow(person, call)
  return {
    userId,
    userName: row?.userName ?? '已离职同事',
    roleName: row?.roleName ?? '',
    avatar: row?.avatarFileId.url ?? '',
    minors: helperIds.map(id => userOf(call, id)),
  }
}

function visitOf(call: Call, id: unknown): Visit {
  const visit = call.world.visits.find(id) ?? refuse('400', '来访单不存在')
  // Called for its check alone: a visit is open to those who may see its customer.
  requireCustomer(call, visit.vorId)
  return visit
}
/**
 * Changing a visit takes more than seeing it: the user must be its main seller or manage its
 * estate.
 */
function ownVisit(call: Call): Visit {
  const visit = visitOf(call, call.body.visitId)
  if (visit.userId !== call.user.id && !call.world.people.manages(call.user, visit.estateId))
    refuse('403', '暂无权限修改该来访单')
  return visit
}
/**
 * Limits a new choice to consultants of the session's estate. Ids are compared as text, so a
 * number will do.
 */
const colleague = ({ world, session }: Call, id: unknown) =>
  world.people.consultants(session.estateId).find(person => person.id === String(id)) ??
  refuse('400', '该销售已离职，请重新选择')

export default defineService({
  'GET /customer/customer/detail/communication-sale': (call): CommunicationGroup[] => {
    const customer = requireCustomer(call, call.query.vorId)
    // The first two visits count as reception, the third and later ones as negotiation.
    const interviews = call.world.visits.ofCustomer(customer.vorId).map((visit): CommunicationInfo => ({
      time: visit.startTime,
      level1Type: 'interview',
      level2Type: [visit.ordinal > 2 ? 'negotiation' : 'reception'],
      userInfo: userOf(call, visit.userId, visit.helperIds),
    }))
    const calls = follows.ofCustomer(customer).map((follow): CommunicationInfo => ({
      time: follow.time,
      level1Type: 'follow',
      level2Type: [follow.type ? '' : 'maintain'],
      userInfo: userOf(call, follow.userId),
    }))
    // A review takes its time and person from its visit, so the visit must still exist when this
    // runs.
    const written = reviews.ofCustomer(customer).map((review): CommunicationInfo => {
      const visit = call.world.visits.find(review.visitId)!
      return { time: visit.endTime, level1Type: 'review', userInfo: userOf(call, visit.userId) }
    })
    // The first group joins the other three kind by kind and isn't sorted by time.
    return [
      { bizType: 'all', infos: [...interviews, ...calls, ...written] },
      { bizType: 'interview', infos: interviews },
      { bizType: 'follow', infos: calls },
      { bizType: 'review', infos: written },
    ]
  },
  'GET /customer/customer/detail/track-user-info': call => {
    // The id may belong to a follow-up, a sop or a visit, and they are tried in that order.
    const contact = follows.find(call.query.id) ?? sops.find(call.query.id)
    if (!contact) {
      const visit = visitOf(call, call.query.id)
      return userOf(call, visit.userId, visit.helperIds)
    }
    const { consultantId } = requireCustomer(call, contact.vorId)
    // A contact without a user of its own is credited to the customer's consultant.
    return userOf(call, String(contact.userId ?? consultantId))
  },
  'GET /customer/customer/detail/all-sale-info': call => {
    const customer = requireCustomer(call, call.query.vorId)
    const ids = [
      ...call.world.visits
        .ofCustomer(customer.vorId)
        .flatMap(({ userId, helperIds }) => [userId, ...helperIds]),
      ...follows.ofCustomer(customer).map(({ userId }) => userId),
    ]
    // The set keeps the first occurrence: visits by 3 with helper 4 and a follow-up by 3 give 3,
    // then 4.
    return [...new Set(ids)].map(id => userOf(call, id))
  },
  'GET /customer/visit/:vorId': call =>
    call.world.visits
      .ofCustomer(requireCustomer(call, call.params.vorId).vorId)
      .map((visit): ReceptionRecord => ({
        id: visit.id,
        visitStartTime: toMinute(visit.startTime),
        visitCount: Math.min(visit.ordinal, 5),
        specialVisit: visit.special,
        duration: visit.endTime ? call.world.visits.durationText(visit) : '接待中',
        specialReason: visit.specialReason,
      })),
  'PUT /ai-voice/visit/major-sale': call => {
    const visit = ownVisit(call)
    visit.userId = colleague(call, call.body.majorSaleUserId).id
    // Uses the seller just set, so a helper who is promoted leaves the helpers.
    visit.helperIds = visit.helperIds.filter(id => id !== visit.userId)
  },
  'PUT /ai-voice/visit/minor-sales': call => {
    const visit = ownVisit(call)
    // Without a list, the visit ends up with no helpers.
    const ids: unknown[] = call.body.minorUserIds ?? []
    // Those who helped stay so after leaving.
    const helper = (id: string) => (visit.helperIds.includes(id) ? id : colleague(call, id).id)
    // The main seller is dropped and repeats are merged below: with main seller 3, the ids 3, 4
    // and 4 leave 4. A refused id stops the request before the visit changes.
    const helperIds = ids.map(id => helper(String(id))).filter(id => id !== visit.userId)
    visit.helperIds = [...new Set(helperIds)]
  },
})
