import { postCustomerComment, type CommentRecord, type NewComment } from '@/api/customerCommentApi'
import type { Loader } from '@/composables/useLoad'
import { offlineText } from '@/qv-base/http/failure'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'

type CommentLoader = Pick<Loader<CommentRecord[]>, 'data' | 'error' | 'refresh'>

/** Posts comments. The list beside the field tells whether one that got no response was stored all the same. */
export function useCommentPost(
  target: () => Omit<NewComment, 'comments'>,
  list: () => CommentLoader | null | undefined,
) {
  const post = sentOnce(
    postCustomerComment,
    async (idsBefore, { comments }) => {
      const shown = list()
      if (!idsBefore || !shown) return false
      const isLoaded = await shown.refresh()
      // `refresh` never rejects, but without an answer the comment must not be sent again.
      if (shown.error === offlineText) throw { code: '-88' }
      const { id } = getUserInfoSync()
      const isOwn = (one: CommentRecord) => one.comments === comments && sameId(one.commentatorId, id)
      return isLoaded && shown.data?.some(one => isOwn(one) && !idsBefore.includes(one.commentId))
    },
    () => list()?.data?.map(({ commentId }) => commentId),
  )
  return async (comments: string) => {
    await post({ ...target(), comments })
    safeCustomReport({ eventType: 'button_click' }, { button_title: '客户详情-提交评论' })
  }
}
