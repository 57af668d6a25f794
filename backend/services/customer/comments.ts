/*
 * Lists, adds and deletes the comments on a customer. The three list routes share `rows`, which
 * checks access to the customer before it filters and shapes anything. A new comment is stored
 * first, and then the customer's consultant gets a card with a link to the customer, unless they
 * wrote it themselves.
 */
import type { CommentRecord } from '../../../src/api/customerCommentApi'
import { sendCard } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import { comments, type Comment } from '#backend/world/comments'
import { requireCustomer } from './customers'

const row = ({ world }: Call, comment: Comment): CommentRecord => {
  // The author may no longer be found; the comment still shows, under a general name and without
  // an avatar.
  const person = world.people.find(comment.userId)
  return {
    commentId: comment.id,
    commentatorId: comment.userId,
    commentatorName: person?.name ?? '已离职同事',
    avatar: person?.avatar,
    comments: comment.text,
    commentField: comment.targetName,
    commentTime: comment.time,
  }
}
const rows = (call: Call, test: (comment: Comment) => boolean = () => true) =>
  comments
    .ofCustomer(requireCustomer(call, call.query.vorId))
    .filter(test)
    .map(comment => row(call, comment))

export default defineService({
  'GET /customer/comment/list': call => rows(call),
  'GET /customer/comment/field-list': call => rows(call, comment => comment.targetId === call.query.fieldId),
  'GET /panke/panke/new/sop/two/stage/field/list': call =>
    rows(call, comment => comment.targetId === call.query.fieldId),
  'POST /customer/comment': call => {
    const { vorId, comments: text = '', targetId = '', targetName = '' } = call.body
    // Trimming serves the check alone. The text is stored with its outer spaces and cut to 1000
    // characters, and the card quotes the first 50.
    if (!text.trim()) refuse('400', '评论内容不能为空')
    const customer = requireCustomer(call, vorId)
    comments.add(customer, { userId: call.user.id, text: text.slice(0, 1000), targetId, targetName })
    const { tenantId, estateId } = call.session
    if (customer.consultantId !== call.user.id)
      sendCard(customer.consultantId, {
        title: `${call.user.name}评论了你的客户`,
        facts: { 客户: customer.name, 评论: text.slice(0, 50) },
        button: '查看客户',
        url: '/qvapp-customer/detail/index',
        p: { id: vorId },
        tenantId,
        estateId,
      })
  },
  'DELETE /customer/comment/:commentId': ({ params, user }) => {
    const comment = comments.find(params.commentId) ?? refuse('400', '评论已被删除')
    // Being the customer's consultant is not enough here; the comment has to be the user's own.
    if (comment.userId !== user.id) refuse('400', '只能删除自己的评论')
    comments.remove(comment)
  },
})
