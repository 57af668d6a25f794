/*
 * Supplies a report card with its paged visits and with a title that carries their total.
 */
import { type PagedRecord, usePagedList } from '@/composables/usePagedList'
import { getReportVisits, type ReportVisit } from './api/weeklyReportApi'
import { useReport } from './reportContext'

/** The number is left out until it is known. */
export const countedTitle = (title: string, { list, isCompleted, total }: PagedRecord<ReportVisit>) =>
  list.length || isCompleted ? `${title} ${total}` : title

/**
 * Needs to run during component setup, because the report id comes from an injected context.
 */
export function useReportVisits(path: string) {
  const { reportId } = useReport()
  const record = usePagedList<ReportVisit>(
    async ({ page, size }) => (await getReportVisits(path, { reportId, page, size })).data,
  )
  void record.reset()
  return record
}
