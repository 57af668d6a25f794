import { ref } from 'vue'
import type { SendRecordQuery } from '@/api/super-info-api'
import { usePagedList, type ListAnswer } from '@/composables/usePagedList'
import { showToast } from '@/platform/dialogs'
import { onReachBottom } from '@/platform/pages'
import { buildQueryParams, noFilters } from './utils/sendRecordQuery'

/** A list of sent messages with a keyword and filters. The rows stay when a load fails. */
export function useSendRecords<T>(
  load: (query: SendRecordQuery, keyword?: string) => Promise<ListAnswer<T>>,
) {
  const keyword = ref('')
  const filters = ref(noFilters())
  const record = usePagedList<T, object>(({ page, size }) =>
    load({ page, size, ...buildQueryParams(filters.value) }, keyword.value.trim() || undefined),
  )
  const report = (ok: boolean) => void (!ok && record.error && showToast('数据加载失败'))

  const reload = () => record.refresh().then(report)
  // After a failed search the rows are the earlier ones, so the search is repeated and nothing appended.
  onReachBottom(() => void (record.error ? record.retry() : record.loadMore()).then(report))

  function search(text = '') {
    keyword.value = text
    return reload()
  }
  return { record, filters, reload, search }
}
