import { computed, ref } from 'vue'
import type { SendRecordQuery } from '@/api/super-info-api'
import { usePagedList, type ListPage } from '@/composables/usePagedList'
import { showToast } from '@/platform/dialogs'
import { onReachBottom, usePage } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import type { ServiceAnswer } from '@/qv-base/http/serviceRequest'
import { buildQueryParams, isFilterActive, noFilters } from './utils/sendRecordQuery'

/** A list of sent messages with a keyword and filters. The rows stay when a load fails. */
export function useSendRecords<T>(
  load: (query: SendRecordQuery, keyword?: string) => Promise<ServiceAnswer<ListPage<T>>>,
) {
  const keyword = ref('')
  const filters = ref(noFilters())
  const record = usePagedList<T, object>(async ({ page, size }) => {
    const query = { page, size, ...buildQueryParams(filters.value) }
    const { error, data } = await load(query, keyword.value.trim() || undefined)
    if (error || !data) throw failureText(error, '数据加载失败')
    return data
  })
  const report = (ok: boolean) =>
    void (!ok && record.error && showToast({ title: record.error, unlessOnPage: true }))

  const { scrollTo } = usePage()
  async function reload() {
    const isLoaded = await record.refresh()
    if (isLoaded) scrollTo({ top: 0, duration: 0 })
    report(isLoaded)
  }
  // After a failed search the rows are the earlier ones, so the search is repeated and nothing appended.
  onReachBottom(() => void (record.error ? record.retry() : record.loadMore()).then(report))

  function search(text = '') {
    keyword.value = text
    return reload()
  }
  const isNarrowed = computed(() => !!keyword.value.trim() || isFilterActive(filters.value))
  return { record, filters, isNarrowed, reload, search }
}
