import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Only the newest answer counts:
 *   const isLatest = begin()          before the request
 *   if (!isLatest()) return           when its answer comes
 */
export function useLatest() {
  let newest = 0
  let ended = false
  if (getCurrentScope()) onScopeDispose(() => (ended = true))
  return {
    begin() {
      const own = ++newest
      return () => !ended && own === newest
    },
    /** Makes every request under way outdated. */
    invalidate() {
      newest++
    },
  }
}
