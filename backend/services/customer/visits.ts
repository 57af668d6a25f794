/*
 * Handles what the customer's page does with visits: checking for a running reception, matching a
 * recording again, listing audio ids and marking a visit as special. Marking runs through visitOf
 * for the caller's right, then either edits the visit at once or, in the projects listed in
 * withApproval, opens an approval and sends cards to the managers through askManagers. The numeric
 * answer tells the page which of the two happened.
 */
import type { StartReception } from '@/api/virtualVisit'
import { authorityOf } from '#backend/records/customerRecords'
import { requireReception } from '#backend/records/virtualVisitRecords'
import { sendCard } from '#backend/server/news'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { visitApprovals } from '#backend/world/visitApprovals'
import type { Visit } from '#backend/world/visits'

/** Visits and recordings of one customer, as the customer's page asks for them. */

const visitOf = ({ world, user }: Call, visit: Visit | undefined) => {
  // The visit's own user passes, and so does anyone who manages its project. Others get 403.
  if (!visit) refuse('400', '来访单不存在')
  if (visit.userId !== user.id && !world.people.manages(user, visit.estateId))
    refuse('403', '暂无权限操作该来访单')
  return visit
}

/** Sends the request to everyone who may decide on it. */
function askManagers({ user, world }: Call, { vorId, estateId }: Visit, approvalId: string) {
  const facts = { 申请人: user.name, 客户: world.customers.find(vorId)?.name ?? '' }
  // The applicant is skipped even when managing the project, so nobody is asked by card to decide
  // on their own request.
  for (const person of world.people.ofEstate(estateId))
    if (person !== user && world.people.manages(person, estateId))
      sendCard(person.id, {
        title: '特殊来访审批',
        facts,
        button: '去审批',
        url: '/qvapp-aicard/visit-approval/index',
        p: { approvalId },
        tenantId: world.estateOf(estateId)!.tenantId,
        estateId,
      })
}

/** Projects where a special visit waits for an approval. */
const withApproval = new Set(['1102'])

export default defineService({
  'GET /ai-voice/app/virtually/visit/start/reception/check': ({
    query,
    world,
    user,
    session,
  }): StartReception => {
    const customer = world.customers.byAivoice(query.customerId)
    // The last visit in the list stands for the current one. It is undefined for an unknown
    // customer or one without visits.
    const visit = customer && world.visits.ofCustomer(customer.vorId).at(-1)
    const own = world.virtualVisits.running(user.id, session.estateId)
    // True when the caller has a running reception in this project that isn't this customer's last
    // visit. With no visit found, any running reception counts.
    const hasReceptionOther = Boolean(own && own !== visit)
    // Covers an unknown customer, a customer without visits and a last visit that isn't in
    // service.
    if (!customer || visit?.state !== 'IN_SERVICE')
      return { hasReception: false, hasReceptionOther, hasMyself: false }
    // Runs before the answer is built, so the fields below are read from the visit after the
    // renewal.
    world.receptions.renew(visit)
    return {
      title: `${world.people.find(visit.userId)?.name ?? ''}正在接待${customer.name}`,
      hasReception: true,
      hasReceptionOther,
      hasMyself: visit.userId === user.id || visit.helperIds.includes(user.id),
      startVisitTime: visit.startTime,
      visitId: visit.id,
      virtuallyVisitId: visit.receptionId,
      receptionTime: visit.startTime,
    }
  },
  'GET /ai-voice/app/virtually/visit/re-match-virtually-visit': call => {
    const reception = requireReception(call, call.query.id)
    // Refused before anything changes, so the reason NO_OPEN stays on the reception. Otherwise a
    // finished reception loses its reason, and the sync is finished in whatever state it is.
    if (reception.noAudioReason === 'NO_OPEN') refuse('400', '没有找到该时段的录音')
    if (reception.state === 'DONE') reception.noAudioReason = ''
    call.world.virtualVisits.finishSync(reception.receptionId)
  },
  'GET /ai-voice/customer/audios': ({ query, world, user }) => {
    const customer = query.vorId
      ? world.customers.find(query.vorId)
      : world.customers.byOpp(query.thirdCustomerId)
    // An unknown or hidden customer yields an empty list instead of an error. The ids come with
    // the last visit first, while the order inside a visit is kept.
    const isSeen = customer && authorityOf({ user }, customer) !== 'NONE'
    const visits = isSeen ? world.visits.ofCustomer(customer.vorId) : []
    return { audioIds: visits.toReversed().flatMap(visit => visit.recordingIds) }
  },
  'POST /ai-voice/visit/special': call => {
    const { visitId, visitSpecial, visitType, specialReason } = call.body
    const visit = visitOf(call, call.world.visits.find(visitId))
    // Only setting the mark needs approval. Removing it is applied directly, even in project 1102.
    if (visitSpecial && withApproval.has(visit.estateId)) {
      // One request at a time for a visit, so the managers don't get a second set of cards for it.
      if (visitApprovals.isWaiting(visit)) refuse('APPROVAL-100000', '特殊来访正在审批中')
      const { id } = visitApprovals.start({
        visit,
        applicantId: call.user.id,
        reason: specialReason ?? '',
        visitType,
      })
      askManagers(call, visit, id)
      // 1 means the request is waiting and the visit itself is still unedited, while 0 below means
      // the edit has been applied.
      return 1
    }
    applyEdit(visit, { special: visitSpecial ? 1 : 0, visitType, specialReason })
    return 0
  },
})
