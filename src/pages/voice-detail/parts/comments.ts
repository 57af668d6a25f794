import { watch } from 'vue'
import { lateView } from '../lateView'
import { definePart } from '../places'

/** Comments on the recording and its sentences. `onComment` opens them. */
export default definePart(detail => {
  const sheet = lateView(() => import('../components/CommentSheet.vue'))
  detail.add('popups', { id: 'comments', view: sheet.view, when: sheet.isWanted })
  watch(() => detail.showRemark, sheet.want)
})
