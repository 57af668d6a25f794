import { watch } from 'vue'
import { onPullDownRefresh } from '@/platform/pages'
import type { DataOf } from '@/qv-base/http/dataOf'
import { today } from '@/utils/today'
import { type LoadOptions, useLoad } from './useLoad'

/**
 * Loads a block of figures whenever the content of `query` changes, and on pull-down. A change drops the old
 * figures and any response still on its way; only where a new day has moved the dates, the figures stay until the new
 * ones arrive. While `query` returns nothing, nothing is sent and the state stays "loading".
 */
export function useStatistic<Q, R>(
  query: () => Q | undefined | false,
  request: (query: Q) => Promise<R>,
  options?: LoadOptions<NonNullable<DataOf<R>>>,
) {
  let day: number | undefined
  const state = useLoad((): Promise<R> => {
    day = today()
    const current = query()
    return current ? request(current) : new Promise(() => {})
  }, options)
  watch(
    () => JSON.stringify(query()),
    () => void (day === today() ? state.load() : state.refresh()),
    { immediate: true },
  )
  onPullDownRefresh(() => query() && state.refresh())
  return state
}
