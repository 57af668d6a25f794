import { computed, watch } from 'vue'
import type { TaskPage } from '@/api/follow-task-api'
import { usePagedList } from '@/composables/usePagedList'
import { onPullDownRefresh, onReachBottom } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'

/**
 * One of several lists on a task page; it follows the page's scrolling and pulling while it is active.
 * Any failure empties it, and the retry starts again at page 1, unless it keeps its rows.
 */
export function useTaskList<Raw, Row>(
  load: (query: { page: number; size: number }) => Promise<TaskPage<Raw> | null | undefined>,
  options: { toRow(raw: Raw): Row; isActive(): boolean; key?: string; keepsRows?: boolean },
) {
  const record = usePagedList<Row, object>(
    async ({ page, size }) => {
      const answer = await load({ page, size })
      return { content: listOf(answer?.content).map(options.toRow), total: answer?.total ?? 0 }
    },
    { size: 20, key: options.key, showCompletedIfLimitCount: 0 },
  )
  watch(
    () => record.error,
    error => error && !options.keepsRows && Object.assign(record, { list: [], total: 0 }),
    { flush: 'sync' },
  )
  onReachBottom(() => void (options.isActive() && (options.keepsRows || !record.error) && record.loadMore()))
  onPullDownRefresh(() => options.isActive() && record.refresh())

  const isLoaded = computed(() => record.list.length > 0 || (record.isCompleted && !record.error))
  const footer = computed(() => ({
    ...record,
    retry: options.keepsRows ? record.retry : () => record.reset(),
  }))
  return { record, footer, isLoaded }
}
