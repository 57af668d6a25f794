/*
 * Shows a model change request to its approver and records the decision. All three routes load the
 * request through requireApproval, which also checks that the user manages the estate concerned.
 * Agreeing runs the change attached to the request; rejecting only sets the status.
 */
import type { ModelApproval } from '@/qvapp-aicard/messagepage/api'
import { type Call, defineService, refuse } from '#backend/server/service'
import { modelApprovals } from '#backend/world/modelApprovals'
import { models } from '#backend/world/models'
import { estateOf } from '#backend/world/organisation'
import { people } from '#backend/world/people'
import { toMinute } from '#backend/world/time'

/**
 * The id comes from the query or else the body, which may be absent.
 */
function requireApproval({ query, body, user }: Call) {
  const approval = modelApprovals.find(query.id ?? body?.id) ?? refuse('404', '审批单不存在')
  if (!people.manages(user, approval.estateId)) refuse('403', '您不是该审批的审批人')
  return approval
}

/**
 * Builds the handler for one outcome, 2 for agreed and 3 for rejected.
 */
const decide = (status: 2 | 3) => (call: Call) => {
  const approval = requireApproval(call)
  // Only status 1 is still open. As the status changes before apply runs, a second decision is
  // refused and the change is applied once.
  if (approval.status !== 1) refuse('400', '该审批已处理')
  approval.status = status
  if (status === 2) approval.apply?.()
}

export default defineService({
  'GET /ai-voice/app/model/approval/detail': (call): ModelApproval => {
    const { applicantId, modelId, estateId, changes, createTime, status } = requireApproval(call)
    const { id, name, avatar } = people.get(applicantId)
    // The model must still exist, since its name is read without a fallback.
    const { modelName, modelCategory } = models.find(model => model.id === modelId)!
    return {
      approvalSourceUser: { id, name, avatar },
      modelName,
      modelCategory,
      estateName: estateOf(estateId)?.name,
      createTime: toMinute(createTime),
      operateContents: changes.map(operateContent => ({ operateContent })),
      status,
    }
  },
  'POST /ai-voice/app/model/approval/agree': decide(2),
  'POST /ai-voice/app/model/approval/reject': decide(3),
})
