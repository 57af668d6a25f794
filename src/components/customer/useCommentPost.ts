/*
 * Wraps the comment request in `createdOnce`, which gets the list to recognise a comment that was
 * stored although its answer was lost, and reports the click after a successful post.
 */
import { postCustomerComment, type CommentRecord, type NewComment } from '@/api/customerCommentApi'
import type { Loader } from '@/composables/useLoad'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'

/** Posts comments. `list` is the one beside the field. */
export function useCommentPost(
  target: () => Omit<NewComment, 'comments'>,
  list: () => Pick<Loader<CommentRecord[]>, 'data' | 'refresh'> | null | undefined,
) {
  const post = createdOnce({
    send: postCustomerComment,
    list,
    key: 'commentId',
    mayRepeat: true,
    // Another field's comments may be on show by now.
    isOwn: (one: CommentRecord, { comments, targetId }) =>
      target().targetId === targetId &&
      one.comments === comments &&
      sameId(one.commentatorId, getUserInfoSync().id),
  })
  // The target is read at each call, so the field may change between two comments. A rejected post
  // skips the report and reaches the caller.
  return async (comments: string) => {
    await post({ ...target(), comments })
    safeCustomReport({ eventType: 'button_click' }, { button_title: '客户详情-提交评论' })
  }
}
