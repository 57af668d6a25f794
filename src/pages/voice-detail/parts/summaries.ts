import type { SummaryTemplate } from '@/api/template-api'
import { lateView } from '@/components/page/lateView'
import { definePart } from '../context'
import SummarySkeleton from '@/components/recording/summaries/SummarySkeleton.vue'

/** What the page asks of the summary tabs. */
export interface SummariesView {
  loadTabsData(wanted?: { id?: unknown; templateId?: unknown }): Promise<void>
  checkTemplate(templates: SummaryTemplate | SummaryTemplate[]): Promise<void>
  deleteCurrentTab(): Promise<void>
  getCurrentTabData(): SummaryTemplate[]
}

export default definePart(detail => {
  const tab = lateView<SummariesView>(() => import('../components/SummariesTab.vue'), SummarySkeleton)
  detail.add('tabs', { id: 'summaries', tab: 1, order: 90, view: tab.view })
  detail.offer({
    shownSummaries: tab.shown,
    inSummaries(act) {
      detail.currentTabIndex = 1
      tab.use(act)
    },
  })
})

declare module '../commands' {
  interface Commands {
    shownSummaries(): SummariesView | null
    /** Goes to the summaries first: they may never have been looked at. */
    inSummaries(act: (view: SummariesView) => void): void
  }
}
