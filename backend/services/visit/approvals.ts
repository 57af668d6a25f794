/*
 * Shows a special-visit request to a manager of the visit's estate and records the decision on it.
 * Each of the routes starts from requireApproval, so reading and deciding share one lookup and one
 * rights check. A decision is stored on the approval, carried over to its visit when it is
 * positive, and then reported to the applicant by a card.
 */
import type { VisitApproval } from '@/qvapp-aicard/visit-approval/api'
import { phoneFor } from '#backend/records/customerRecords'
import { saleUser } from '#backend/records/visitDetailRecords'
import { sendCard } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import { estateOf } from '#backend/world/organisation'
import { visitApprovals } from '#backend/world/visitApprovals'
import { toMinute } from '#backend/world/time'

function requireApproval({ query, user, world }: Call) {
  const approval = visitApprovals.find(query.approvalId) ?? refuse('404', '审批单不存在')
  if (!world.people.manages(user, approval.visit.estateId)) refuse('403', '您不是该审批的审批人')
  return approval
}

/**
 * Builds the handler for one outcome: 10 approves and 20 rejects. Both are truthy, so a decided
 * approval refuses a second decision, whichever came first.
 */
const decide = (state: 10 | 20) => (call: Call) => {
  const approval = requireApproval(call)
  if (approval.state) refuse('400', '该审批已被处理')
  approval.state = state
  // Only an approval changes the visit; after a rejection its type and reason stay as they were.
  if (state === 10)
    Object.assign(approval.visit, {
      special: 1,
      visitType: approval.visitType,
      specialReason: approval.reason,
    })
  const { id: visitId, estateId, vorId } = approval.visit
  sendCard(approval.applicantId, {
    title: state === 10 ? '特殊来访审批已通过' : '特殊来访审批已驳回',
    facts: { 客户: call.world.customers.find(vorId)?.name ?? '' },
    button: '查看来访',
    url: '/qvapp-aicard/visitorDetail/customer',
    p: { id: visitId },
    tenantId: estateOf(estateId)!.tenantId,
    estateId,
  })
}

export default defineService({
  'GET /ai-voice/approval/approval-info': (call): VisitApproval => {
    const { visit, applicantId, reason, state } = requireApproval(call)
    const customer = call.world.customers.find(visit.vorId)!
    const { name, avatar } = saleUser(applicantId)
    return {
      approvedId: applicantId,
      approvedName: name,
      approvedAvatar: avatar,
      cusName: customer.name,
      cusPhone: phoneFor(customer, call.user),
      saleNames: [visit.userId, ...visit.helperIds].map(id => saleUser(id).name).join('、'),
      visitTime: toMinute(visit.startTime),
      estateName: estateOf(visit.estateId)?.name,
      reason,
      approvesState: state,
      btnDisabled: Boolean(state),
    }
  },
  'GET /ai-voice/approval/ok': decide(10),
  'GET /ai-voice/approval/no': decide(20),
})
