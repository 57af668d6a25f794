import { watch } from 'vue'
import { onPullDownRefresh } from '@/platform/pages'
import type { DataOf } from '@/qv-base/http/dataOf'
import { type LoadOptions, useLoad } from './useLoad'

/**
 * Loads a block of figures whenever the content of `query` changes, and on pull-down. A change drops the old
 * figures and any response still on its way. While `query` returns nothing, nothing is sent and the state stays
 * "loading".
 */
export function useStatistic<Q, R>(
  query: () => Q | undefined | false,
  request: (query: Q) => Promise<R>,
  options?: LoadOptions<NonNullable<DataOf<R>>>,
) {
  const state = useLoad(
    (current: Q | undefined | false): Promise<R> => (current ? request(current) : new Promise(() => {})),
    options,
  )
  watch(
    () => JSON.stringify(query()),
    () => void state.load(query()),
    { immediate: true },
  )
  onPullDownRefresh(() => query() && state.refresh())
  return state
}
