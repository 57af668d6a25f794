/*
 * Lists, adds and deletes comments about a staff member. Stored comments hold only user ids;
 * record looks up names, avatars and reply counts each time one is sent out.
 */
import type { StaffComment } from '@/api/staff-comment-api'
import { cursorPage, detailPath, requireStaff } from '#backend/records/staff/access'
import { addComment, repliesOf, staffComments, type StoredComment } from '#backend/records/staff/comments'
import { type Call, defineService, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'

const path = `${detailPath}/comments`

/**
 * A person who is not found leaves the name and avatar undefined instead of failing the list.
 */
const record = ({
  id,
  staffId,
  content,
  authorUserId,
  rootCommentId,
  createTime,
  replyToUserId,
}: StoredComment): StaffComment & { createTime: string } => ({
  id,
  content,
  authorUserId,
  rootCommentId,
  createTime,
  authorName: people.find(authorUserId)?.name,
  authorAvatar: people.find(authorUserId)?.avatar,
  replyToUserName: people.find(replyToUserId)?.name,
  replyCount: repliesOf(staffId, id).length,
})
const page = (comments: StoredComment[], { query }: Call) =>
  cursorPage(comments.map(record), query, comment => comment.createTime)

export default defineService({
  [`GET ${path}` as const]: (call: Call) => page(repliesOf(requireStaff(call).id).reverse(), call),
  [`GET ${path}/:id/replies` as const]: (call: Call) =>
    page(repliesOf(requireStaff(call).id, call.params.id), call),
  [`POST ${path}` as const]: (call: Call) => {
    const { content, rootCommentId, replyToUserId } = call.body
    // A missing header becomes undefined, so addComment gets no key.
    const key = call.request.headers.get('Idempotency-Key') ?? undefined
    if (!content?.trim()) refuse('400', '评论内容不能为空')
    // A rootCommentId that is absent or 0 means a new top-level comment and skips this check.
    if (Number(rootCommentId) && !repliesOf(call.params.userId).some(({ id }) => id === rootCommentId))
      refuse('400', '该评论已被删除')
    return record(addComment(call, requireStaff(call).id, { content, rootCommentId, replyToUserId }, key))
  },
  [`DELETE ${path}/:id` as const]: ({ params, user }: Call) => {
    // Both id and author must match, so an unknown comment and someone else's are refused alike.
    const index = staffComments.findIndex(
      comment => comment.id === params.id && comment.authorUserId === user.id,
    )
    if (index < 0) refuse('403', '只能删除自己的评论')
    // Removed in place, because an imported array cannot be reassigned.
    staffComments.splice(index, 1)
  },
})
