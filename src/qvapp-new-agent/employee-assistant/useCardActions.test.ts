/*
 * Runs the card actions with a fake backend and a minimal chat. The first table follows the
 * publish button through to card status, toast and event; the second checks when a typed word
 * counts as that button.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { useBackend } from '@/qv-base/testing/backend'
import { cardTypes } from '../protocol'
import { createMessage } from '../chat/message'
import { useCardActions } from './useCardActions'

it.each([
  [{ data: { id: '7' } }, 'completed', '评论已发布', ['5']],
  [
    { code: '403', msg: 'Access is denied' },
    'error',
    '当前权限已变化，暂时不能发布该评论，请刷新权限后重试。',
    [],
  ],
])('a comment answered with %j ends as %s', async (answer, status, toast, staffIds) => {
  const backend = useBackend({ 'POST /staff/app/sales-center/staff/5/detail/comments': answer })
  const commented = vi.fn()
  const stop = events.on('staffReviewCommented', commented)
  onTestFinished(() => (stop(), backend.end()))
  let card: any = { event_id: 'e1', props: { target_employee_id: '5', draft: '开场很自然' } }
  // Applies each change to the variable, so the card ends in the state the last update left.
  const chat = { updateCard: (_: string, change: (card: any) => any) => void (card = change(card)) }
  const { handleComponentAction } = useCardActions({} as any, () => chat as any)
  // The payload is empty, so the target and the draft have to come from the card.
  await handleComponentAction({ type: 'confirm_employee_comment', component: card, payload: {} } as any)
  expect(card.clientStatus ?? card.status).toBe(status)
  expect(backend.toasts).toEqual([toast])
  // The event carries the employee id and must not fire when publishing fails.
  expect(commented.mock.calls.flat()).toEqual(staffIds)
})

const draft = {
  event_id: 'e1',
  component_type: cardTypes.comment,
  props: { target_employee_id: '5', draft: '开场很自然', status: 'pending_confirmation' },
}
const withDraft = createMessage({ id: '1', components: [draft as any] })

it.each([
  ['publishes the draft of the newest reply', [withDraft], true],
  ['answers a later reply', [withDraft, createMessage({ id: '2', text: '要看上周的吗？' })], false],
])('a typed "确定" %s', (_, messages, isTaken) => {
  const backend = useBackend({
    'POST /staff/app/sales-center/staff/5/detail/comments': { data: { id: '7' } },
  })
  onTestFinished(() => backend.end())
  // Without a chat the card updates do nothing, but the request is still sent.
  const { handleAgentMessageBeforeSend } = useCardActions({} as any, () => null)
  expect(handleAgentMessageBeforeSend('确定', { messages } as any)).toBe(isTaken)
  // Nothing is awaited, so the request has to be recorded by the time the handler returns. Number
  // turns true into 1 and false into 0.
  expect(backend.requests).toHaveLength(Number(isTaken))
})
