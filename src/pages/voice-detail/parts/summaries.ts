/*
 * Adds the summaries tab, whose component is loaded lazily, and offers commands that read its view
 * or act on it.
 */
import { lateView } from '@/components/page/lateView'
import type { SummariesView } from '../commands'
import { definePart } from '../context'
import SummarySkeleton from '@/components/recording/summaries/SummarySkeleton.vue'

export default definePart(detail => {
  const tab = lateView<SummariesView>(() => import('../components/SummariesTab.vue'), SummarySkeleton)
  detail.add('tabs', { id: 'summaries', tab: 1, order: 90, view: tab.view })
  return {
    shownSummaries: tab.shown,
    inSummaries(act) {
      // Turns to tab 1, where this view lives, before `act` is passed on.
      detail.currentTabIndex = 1
      tab.use(act)
    },
  }
})
