import { getCurrentScope, onScopeDispose } from 'vue'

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

/** Waits for the newest load, also when it begins meanwhile, and returns its outcome. */
export async function newestOutcome(newest: () => Promise<boolean>): Promise<boolean> {
  for (;;) {
    const load = newest()
    const outcome = await load
    if (load === newest()) return outcome
  }
}
