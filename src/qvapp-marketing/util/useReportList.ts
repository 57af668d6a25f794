/*
 * Loads the reports of one query type page by page and keeps them current. Reaching the bottom of
 * the page loads more, while "customerRefresh" and a successful repeated report renew what is
 * shown.
 */
import { useEvent } from '@/platform/events'
import { onReachBottom } from '@/platform/pages'
import { useVrzList } from '@/vorenza/qv-base/composables/useVrzList'
import { marketingApi } from './api'
import type { AgentCustomerReport } from './records'
import { useReReport } from './useReReport'

/** A paged list of reports that follows "customerRefresh"; a single changed report is replaced in place. */
export function useReportList(queryType: () => number) {
  const reports = useVrzList<AgentCustomerReport, Record<string, unknown>>(marketingApi.getReports, {
    key: 'repId',
    params: () => ({ queryType: queryType() }),
    showCompletedIfLimitCount: 0,
  })

  useEvent('customerRefresh', async ({ repIds }) => {
    if (repIds.length !== 1) return reports.rebuild()
    const [repId] = repIds
    // A failed request becomes undefined, so the old row stays, just as it does when the response
    // has no data.
    const response = await marketingApi.getReportRow({ queryType: queryType(), repId }).catch(() => undefined)
    const report = response?.data
    if (report) reports.replace(repId, () => report)
  })
  // An empty list has no next page to ask for.
  onReachBottom(() => reports.list.length && reports.loadMore())

  return { reports, reReport: useReReport(() => reports.rebuild()).submit }
}
