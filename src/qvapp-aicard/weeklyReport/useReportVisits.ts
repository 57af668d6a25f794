import { usePagedList } from '@/composables/usePagedList'
import { getReportVisits, type ReportVisit } from './api/weeklyReportApi'
import { useReport } from './reportContext'

export function useReportVisits(path: string) {
  const { reportId } = useReport()
  const record = usePagedList<ReportVisit>(
    async ({ page, size }) => (await getReportVisits(path, { reportId, page, size })).data,
  )
  void record.reset()
  return record
}
