import { getCurrentScope, nextTick, onScopeDispose } from 'vue'

/**
 * Only the newest response counts:
 *   const isLatest = begin()          before the request
 *   if (!isLatest()) return           after the response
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
    /** Marks all pending requests as stale. */
    invalidate() {
      newest++
    },
  }
}

/**
 * Loads again, unless the page does so by itself as it shows. Waits for the newest load, also when it begins meanwhile,
 * and returns its outcome.
 */
export async function loadAgain(newest: () => Promise<boolean>, reload: () => unknown): Promise<boolean> {
  const before = newest()
  // The page's own watchers may be queued only after this call.
  await Promise.resolve()
  await nextTick()
  if (newest() === before) void reload()
  for (;;) {
    const load = newest()
    const outcome = await load
    if (load === newest()) return outcome
  }
}
