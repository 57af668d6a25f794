import { watch } from 'vue'
import { type LoadOptions, useLoad } from '@/composables/useLoad'
import { onPullDownRefresh } from '@/platform/pages'
import type { DataOf } from '@/qv-base/http/dataOf'

/**
 * Loads a block of figures whenever the content of `query` changes, and on pull-down. While `query` returns
 * nothing, nothing is sent. Only the newest response counts.
 */
export function useStatistic<Q, R>(
  query: () => Q | undefined | false,
  request: (query: Q) => Promise<R>,
  options?: LoadOptions<NonNullable<DataOf<R>>>,
) {
  const state = useLoad(request, options)
  function load() {
    const current = query()
    if (current) void state.load(current)
  }
  watch(() => JSON.stringify(query()), load, { immediate: true })
  onPullDownRefresh(() => query() && state.refresh())
  return state
}
