// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { chats } from '#backend/world/chats'
import visits from '../customer/visits'
import approvals from './approvals'

const { ask, as } = backendOf(approvals, visits)
const estateId = '1102'
/**
 * Reads the newest message from the assistant in this user's chat. The card is JSON text inside
 * the payload, and a chat without messages makes this throw.
 */
const lastCard = (userId: string) =>
  JSON.parse(chats.messagesOf(`im_${userId}`, 'C2C', 'im_assistant').at(-1)!.payload.data)

it('sends a special visit to the managers, takes one decision, and tells the consultant', async () => {
  const visit = world.visits
    .ofEstate(estateId)
    .find(one => one.userId === '9032' && one.state === 'NO_AUDIO' && !one.special)!
  const review = () => world.reviews.find(visit.id)!
  // Set to 0 first, so that the 1 expected at the end must come from the approval.
  review().status = 0
  const request = { visitId: visit.id, visitSpecial: 1, visitType: '1', specialReason: '老客户' }
  expect(await ask('POST /ai-voice/visit/special', request, as('9032', estateId))).toMatchObject({ data: 1 })
  // The request alone doesn't mark the visit; that waits for the decision.
  expect(visit.special).toBe(0)

  // The approval id is read from the manager's card, so this also shows that 9035 was told.
  const { approvalId } = lastCard('9035').footer[0].target.p
  const decide = (decision: string) =>
    ask(`GET /ai-voice/approval/${decision}?approvalId=${approvalId}`, undefined, as('9035', estateId))
  expect(await decide('ok')).toMatchObject({ code: '0' })
  // The first decision is final: a contrary one on the same approval is refused.
  expect(await decide('no')).toMatchObject({ code: '400', msg: '该审批已被处理' })
  expect(lastCard('9032').title).toBe('特殊来访审批已通过')
  // A special visit needs no review.
  expect([visit.special, review().status, review().remark]).toEqual([1, 1, '老客户'])
})
