import { postCustomerComment, type CommentRecord, type NewComment } from '@/api/customerCommentApi'
import type { Loader } from '@/composables/useLoad'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { safeCustomReport } from '@/qv-base/utils/logs'

export type CommentLoader = Pick<Loader<CommentRecord[]>, 'data' | 'refresh'>

/** Posts comments. The list beside the field tells whether one that got no response was stored all the same. */
export function useCommentPost(
  target: () => Omit<NewComment, 'comments'>,
  list: () => CommentLoader | null | undefined,
) {
  const post = sentOnce(
    postCustomerComment,
    async (before, { targetId, comments }) => {
      const shown = list()
      if (!before.ids || before.targetId !== targetId || !(await shown?.refresh())) return false
      return shown!.data?.some(one => one.comments === comments && !before.ids!.includes(one.commentId))
    },
    () => ({ targetId: target().targetId, ids: list()?.data?.map(({ commentId }) => commentId) }),
  )
  return async (comments: string) => {
    await post({ ...target(), comments })
    safeCustomReport({ eventType: 'button_click' }, { button_title: '客户详情-提交评论' })
  }
}
