/*
 * Brings employee comment cards into one consistent form and words the errors of publishing them.
 * `withCommentTarget` fills in a missing name and then passes the card through
 * `normalizeEmployeeCommentComponent`, which settles draft and status.
 */
import { isForUsers } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { cardFields, normalizeCardStatus, withCardFields, type AgentComponent } from './cards'

export function commentPublishErrorText(error: unknown): string {
  const code = Number(
    firstText(error, 'statusCode', 'status', 'data.statusCode', 'data.code', 'raw.statusCode', 'code'),
  )
  const message = firstText(error, 'msg', 'devMsg', 'data.msg', 'data.message', 'message', 'raw.message')
  // The message is tested as well as the code, since an error may carry "403" only in its text.
  // The word boundaries keep a number such as 1403 from matching.
  if (code === 401 || code === 403 || /\b40[13]\b|无权|权限不足|权限已变化|forbidden/i.test(message))
    return '当前权限已变化，暂时不能发布该评论，请刷新权限后重试。'
  if (/duplicate|幂等|already exists|已经发布/i.test(message)) return '评论可能已经发布，请刷新评论列表确认。'
  // Other messages are shown only when they are meant for users and at most 80 characters long.
  return isForUsers(message) && message.length <= 80 ? message : '评论发布失败，请稍后重试。'
}

export const commentTargetName = (card: AgentComponent) =>
  firstText(card, 'props.target_employee_name', 'data.target_employee_name', 'target_employee_name')

/** The employee that a confirmation sends the comment to. */
export const commentTargetId = (card: AgentComponent, payload: unknown = card.action?.payload) =>
  firstText(payload, 'target_employee_id') || firstText(cardFields(card), 'target_employee_id')

/** Makes the draft and the status agree wherever the card carries them. */
export function normalizeEmployeeCommentComponent(card: AgentComponent): AgentComponent {
  const fields = cardFields(card)
  const draft = firstText(fields, 'draft') || firstText(card, 'draft', 'action.payload.draft')
  const isPublished =
    firstText(card, 'comment.id', 'result.id') ||
    firstText(fields, 'comment_id', 'commentId') ||
    fields.published === true
  // The order decides: the page's own status, then signs of publication, then the stored statuses.
  // A card with a `comment_id` and the status "pending_confirmation" thus becomes "completed",
  // unless `clientStatus` says otherwise.
  const status = normalizeCardStatus(
    firstText(card, 'clientStatus') ||
      (isPublished && 'completed') ||
      firstText(card, 'comment.status') ||
      (card.published === true && 'completed') ||
      firstText(fields, 'comment_status', 'status', 'clientStatus') ||
      firstText(card, 'status'),
  )
  // An empty draft adds no field, so it overwrites nothing. `requires_confirmation` is changed
  // only for a completed card.
  return {
    ...withCardFields(card, { ...(draft && { draft }), status }),
    ...(draft && { draft }),
    clientStatus: status,
    ...(status === 'completed' && { published: true, requires_confirmation: false }),
  }
}

/** A comment card that names no employee takes the name from the conversation's context. */
export function withCommentTarget(card: AgentComponent, contextName: string): AgentComponent {
  // The card's own name wins. If the context has none either, the card is normalized without a
  // target.
  const name = commentTargetName(card) || contextName.trim()
  const target = { target_employee_name: name }
  return normalizeEmployeeCommentComponent(name ? { ...withCardFields(card, target), ...target } : card)
}
