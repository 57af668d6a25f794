/*
 * Loads a report's head and interpretations once the page's query is known, and provides the
 * context that the cards inject. The page handler fills the shared reactive object first, then
 * starts both loads, which read the id from it.
 */
import { computed, provide, reactive } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { onPageLoad, queryText } from '@/platform/pages'
import { getReportBaseInfo, getReportInterpretations } from './api/weeklyReportApi'
import { reportContextKey } from './reportContext'

/** What the manager's and the operator's page share: the report's head and its interpretations. */
export function useWeeklyReport(page: 'manager' | 'operator') {
  // The computed refers to interpretations before its declaration, which works because it is
  // evaluated only when read.
  const report = reactive({
    reportId: '',
    shareType: true,
    jump: false,
    reportsBatches: page === 'manager',
    areRemarksSettled: computed((): boolean => interpretations.status !== 'loading'),
  })
  provide(reportContextKey, report)
  const baseInfo = useLoad(() => getReportBaseInfo(report.reportId))
  const interpretations = useLoad(
    async () => ((await getReportInterpretations(report.reportId)).data ?? []).filter(Boolean),
    { isEmpty: () => false },
  )
  onPageLoad(query => {
    report.reportId = queryText(query, 'reportId')
    // Only the manager's page with type "outside" counts as shared from outside; the operator's
    // page keeps its controls but gets no jumps.
    report.shareType = page === 'operator' || query.type !== 'outside'
    report.jump = page === 'manager' && report.shareType
    void baseInfo.load()
    void interpretations.load()
  })
  /** By card number; of several the last one counts. */
  const remarks = computed<Record<number, string | undefined>>(() =>
    Object.fromEntries((interpretations.data ?? []).map(({ reportType, remark }) => [reportType, remark])),
  )
  const week = computed(() =>
    [baseInfo.data?.startTimeStr, baseInfo.data?.endTimeStr].filter(Boolean).join(' - '),
  )
  return { report, baseInfo, interpretations, remarks, week }
}
