import { watch } from 'vue'
import { addPopup } from '@/components/page/addPopup'
import { definePart } from '../context'

/** Comments on the recording and its sentences. `onComment` opens them. */
export default definePart(detail => {
  const sheet = addPopup(detail, { id: 'comments', load: () => import('../components/CommentSheet.vue') })
  watch(() => detail.showRemark, sheet.want)
  return {}
})
