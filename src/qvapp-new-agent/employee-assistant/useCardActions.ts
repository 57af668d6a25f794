/*
 * Carries out the actions of assistant cards: switching or comparing scopes, publishing a comment
 * draft, cancelling, or resuming a paused reply. Card buttons enter through handleComponentAction,
 * typed text through handleAgentMessageBeforeSend, and both share one path for publishing. A
 * submission holds its key in a shared set while it runs and writes its status into the card by
 * event id.
 */
import { createStaffComment } from '@/api/staff-comment-api'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { failureText } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { answerPausedReply, type ChatHandle } from '../chat/chatHandle'
import { cardTypes } from '../protocol'
import {
  cardFields,
  cardOptions,
  cardStatus,
  withCardFields,
  withCardStatus,
  type AgentComponent,
  type CardStatus,
  type ComponentAction,
} from '../utils/cards'
import { commentPublishErrorText, commentTargetId } from '../utils/comment'
import { scopeKey, type ScopeOption } from '../utils/scope'
import { employeesChangedText, scopeChangedText, type ScopeState } from './useScope'

const confirmationWords = [
  '确认',
  '确定',
  '发布',
  '确认发布',
  '确定发布',
  '发布吧',
  '同意发布',
  '好的发布',
  '可以发布',
]

/**
 * The whole text has to match: '好的，发布！' loses its comma and final mark and becomes '好的发布', while a
 * longer sentence containing '发布' stays a question.
 */
const isConfirmation = (text: string) =>
  confirmationWords.includes(text.replace(/[，,、\s]/g, '').replace(/[。.!！?？]+$/, ''))

/** Carries out what the cards ask for and writes the outcome back into them. */
export function useCardActions(scope: ScopeState, chat: () => ChatHandle | null | undefined) {
  /** Event ids and idempotency keys of the cards being submitted. */
  const submitting = new Set<string>()

  // The change is applied to the card as the chat holds it now, not to the copy the action brought
  // along. Without a chat nothing happens.
  const mark = (card: AgentComponent, status: CardStatus, error = '') =>
    chat()?.updateCard(card.event_id, current => withCardStatus(current, status, error))

  async function submitChoice(card: AgentComponent, work: () => Promise<void>, fallback: string) {
    // A second tap while the first is running is ignored.
    if (submitting.has(card.event_id)) return
    submitting.add(card.event_id)
    mark(card, 'submitting')
    // Both outcomes are handled here, so a failed request still reaches the delete below and the
    // card can be tried again.
    await work().then(
      () => mark(card, 'completed'),
      error => mark(card, 'error', failureText(error, fallback)),
    )
    submitting.delete(card.event_id)
  }

  function confirmComparison(card: AgentComponent, options: ScopeOption[]) {
    const keys = options.map(scopeKey)
    // The card's own options are passed on, in the card's order; a choice that is not on the card
    // drops out.
    const chosen = cardOptions(card).filter(option => keys.includes(scopeKey(option)))
    // Counted after the match, so two choices of which one is unknown to the card are not enough.
    if (chosen.length < 2) return mark(card, 'error', '请至少选择两名员工。')
    return submitChoice(card, () => scope.compare(chosen), employeesChangedText)
  }

  async function confirmEmployeeComment(card: AgentComponent, payload: unknown) {
    const eventId = firstText(card, 'event_id')
    // The same key blocks a double tap here and goes out with the request, so another try from
    // this card repeats it.
    const key = card.action?.idempotency_key || eventId
    if (!eventId || submitting.has(key)) return
    const target = commentTargetId(card, payload)
    // A draft in the payload goes before the one stored in the card.
    const content = firstText(payload, 'draft') || firstText(cardFields(card), 'draft')
    // Leaves before the key is taken and the status changes, so the card stays as it was.
    if (!target || !content) return showToast('评论草稿信息不完整')

    submitting.add(key)
    mark(card, 'submitting')
    try {
      const rootCommentId = firstText(payload, 'root_comment_id') || '0'
      const replyToUserId = firstText(payload, 'reply_to_user_id') || '0'
      const { data: comment } = await createStaffComment(
        target,
        { content, rootCommentId, replyToUserId },
        key,
      )
      // An answer without an id counts as a failure: the throw leads to the catch below, and no
      // event is emitted.
      if (!comment?.id) throw new Error('评论创建结果格式异常')
      // The text that the server stored wins over the one that was sent.
      const draft = comment.content || content
      chat()?.updateCard(card.event_id, current => ({
        ...withCardStatus(withCardFields(current, { draft }), 'completed'),
        ...{ draft, comment, published: true },
      }))
      events.emit('staffReviewCommented', target)
      showToast('评论已发布')
    } catch (error) {
      const text = commentPublishErrorText(error)
      mark(card, 'error', text)
      showToast({ title: text, unlessOnPage: true })
    } finally {
      // Released after success and failure alike; a key left behind would block the card for good.
      submitting.delete(key)
    }
  }

  function handleComponentAction(action: ComponentAction): unknown {
    const { type, component: card, option } = action
    // These first two types need no card, so they come before the check for one.
    if (type === 'resume_agent_interrupt') return chat()?.resumeAgentInterrupt(action)
    if (type === 'select_employee_assistant_scope') return option && scope.confirmScope(option)
    if (!card) return
    switch (type) {
      case 'confirm_employee_assistant_scope_switch':
        return option && submitChoice(card, () => scope.switchTo(option), scopeChangedText)
      case 'confirm_employee_assistant_comparison':
        return confirmComparison(card, action.options ?? [])
      case 'cancel_employee_assistant_scope_switch':
      case 'cancel_employee_assistant_comparison':
        return mark(card, 'cancelled')
      case 'confirm_employee_comment':
        return confirmEmployeeComment(card, action.payload)
    }
  }

  /** Returns true when the text answered a paused reply or confirmed a comment, and is no question. */
  function handleAgentMessageBeforeSend(text: string, handle: ChatHandle): boolean {
    // A paused reply goes first, so a '确定' meant for it does not publish a draft.
    if (answerPausedReply(text, handle)) return true
    // After a later reply the word answers that one; an older draft is published by its own button.
    const pending = handle.messages
      .at(-1)
      ?.components.filter(
        card => card.component_type === cardTypes.comment && card.streamStatus !== 'incomplete',
      )
      .filter(card => cardStatus(card) === 'pending_confirmation')
      .at(-1)
    // Returning false lets the text go out as an ordinary question.
    if (!pending || !isConfirmation(text)) return false
    // Not awaited: the caller learns at once that the text is taken, and the outcome shows in the
    // card and a toast. A failure is caught inside.
    void confirmEmployeeComment(pending, pending.action?.payload ?? cardFields(pending))
    return true
  }

  return { handleComponentAction, handleAgentMessageBeforeSend }
}
