/*
 * Holds the comments on staff members in one kept list and tells the people concerned by chat
 * card. `addComment` appends to the list and then notifies, while `repliesOf` reads one level of a
 * thread from it. Threads are tied together by `rootCommentId`, where '0' marks a comment that
 * starts one.
 */
import { keep } from '#backend/server/kept'
import { sendCard } from '#backend/server/news'
import type { Call } from '#backend/server/service'
import { dayAt, stamp } from '#backend/world/time'

export interface StoredComment {
  id: string
  staffId: string
  authorUserId: string
  content: string
  createTime: string
  rootCommentId: string
  replyToUserId?: string
  key?: string
}

export const staffComments = keep<StoredComment[]>('staffComments', () => [
  {
    id: '510001',
    staffId: '9001',
    authorUserId: '9002',
    rootCommentId: '0',
    createTime: dayAt(-3, '18:20'),
    content: '样板间讲得很细，谈价格之前先把预算问清楚会更稳。',
  },
  {
    id: '510002',
    staffId: '9001',
    authorUserId: '9001',
    rootCommentId: '510001',
    replyToUserId: '9002',
    createTime: dayAt(-3, '19:02'),
    content: '收到，下次接待先确认首付和月供。',
  },
  {
    id: '510003',
    staffId: '9001',
    authorUserId: '0',
    rootCommentId: '0',
    createTime: dayAt(-1, '17:40'),
    content: '本次盘销建议：高意向客户在三天内完成复访邀约。',
  },
])

/** Sends a chat card that opens the comment to whom it answers, and to the staff member. */
function notify({ session: { tenantId, estateId } }: Call, comment: StoredComment) {
  const { id, staffId, authorUserId, rootCommentId, replyToUserId = '' } = comment
  const query = new URLSearchParams({ targetUserId: staffId, tab: 'comment', commentId: id, rootCommentId })
  const url = `/qvapp-sales-center/pages/staff/detail/index?${query}`
  // The map yields one card per person: when the staff member is also the one replied to, the
  // later title, about the reply, replaces the first.
  const titles = new Map([
    [staffId, '有人评论了你的员工详情'],
    [replyToUserId, '有人回复了你的评论'],
  ])
  // Nobody gets a card for their own comment, not even on their own page.
  titles.delete(authorUserId)
  for (const [userId, title] of titles)
    sendCard(userId, { title, button: '查看评论', url, tenantId, estateId })
}

/** A repeated key returns the comment that it created. */
export function addComment(
  call: Call,
  staffId: string,
  fields: Pick<StoredComment, 'content'> & Partial<StoredComment>,
  key?: string,
) {
  // The key is looked up across all staff members, so it must be unique over the whole list. A
  // repeat returns here, before anything is stored or sent.
  const known = key && staffComments.find(comment => comment.key === key)
  if (known) return known
  // The id is one above that of the last entry, so after the three samples comes 510004; this
  // relies on new comments being appended at the end. `fields` is spread last, so a caller can
  // replace any default, the author included.
  const comment = {
    id: String(Number(staffComments.at(-1)?.id ?? 510000) + 1),
    staffId,
    createTime: stamp(),
    rootCommentId: '0',
    authorUserId: call.user.id,
    key,
    ...fields,
  }
  staffComments.push(comment)
  notify(call, comment)
  return comment
}

/**
 * Without a root this lists the comments that start threads; with a comment's id, the replies
 * stored under it.
 */
export const repliesOf = (staffId: string, rootId = '0') =>
  staffComments.filter(comment => comment.staffId === staffId && comment.rootCommentId === rootId)
