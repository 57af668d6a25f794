import { onScopeDispose } from 'vue'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'

const shown = new Map<string, unknown>()

/**
 * Returns what a block showed when its page closed, for this user and project, so that a tab that opens again can draw
 * it until the new responses arrive. `now` is asked on closing; undefined keeps the earlier value.
 */
export function useLastShown<T>(block: string, now: () => T | undefined): T | undefined {
  const key = [block, getLoginInfoSync().userinfo?.id, getEstateInfoSync().id].join()
  onScopeDispose(() => {
    const value = now()
    if (value !== undefined) shown.set(key, value)
  })
  return shown.get(key) as T | undefined
}
