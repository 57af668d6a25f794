/*
 * Loads an AI explanation for one field value and lets the user regenerate it, copy it or post it
 * as a customer comment. Comment and copy both work on the text that is loaded at the time of the
 * call.
 */
import { postCustomerComment } from '@/api/customerCommentApi'
import { pankeSopApi } from '@/api/pankeApi'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { textOf } from '@/utils/looseFields'
import { copyWithToast } from '../utils/actions'
import type { PankeField } from '../utils/pankeField'

/** The AI's explanation of a field's value. */
export function useDeepMining(source: { info: PankeField; sopId: string; vorId: string }) {
  // The loader reads this when it runs, so load and regenerate have to set it before they start a
  // request.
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
  const { submit: comment } = useSubmit(async () => {
    // The field is read at the time of posting, so a changed source is respected. A null value
    // leaves the name as the title and a colon.
    const { fieldId, title, value } = source.info
    await postCustomerComment({
      vorId: source.vorId,
      comments: textOf(result.data),
      targetId: fieldId,
      targetName: `${title}: ${value ?? ''}`,
    })
    showToast('评论成功')
  })
  return { result, load, regenerate, comment, copy: () => copyWithToast(textOf(result.data)) }
}
