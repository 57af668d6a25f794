import { getFieldComments, postCustomerComment } from '@/api/customerCommentApi'
import { pankeSopApi } from '@/api/pankeApi'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { textOf } from '@/utils/looseFields'
import { copyWithToast } from '../utils/actions'
import type { PankeField } from '../utils/pankeField'

/** The AI's explanation of a field's value. */
export function useDeepMining(source: { info: PankeField; sopId: string; vorId: string }) {
  let reset = false
  const result = useLoad(
    () =>
      pankeSopApi.deeplyExplore({
        sopId: source.sopId,
        tagName: source.info.title,
        tagValue: source.info.value,
        reset,
      }),
    { isEmpty: text => !textOf(text) },
  )
  function load() {
    reset = false
    void result.load()
  }
  function regenerate() {
    reset = true
    void result.refresh()
  }
  const post = sentOnce(postCustomerComment, async (_, { vorId, targetId = '', comments }) => {
    const { id } = getUserInfoSync()
    const { data } = await getFieldComments(vorId, targetId)
    return listOf(data).some(one => one.comments === comments && sameId(one.commentatorId, id))
  })
  const { submit: comment } = useSubmit(async () => {
    const { fieldId, title, value } = source.info
    await post({
      vorId: source.vorId,
      comments: textOf(result.data),
      targetId: fieldId,
      targetName: `${title}: ${value ?? ''}`,
    })
    showToast('评论成功')
  })
  return { result, load, regenerate, comment, copy: () => copyWithToast(textOf(result.data)) }
}
