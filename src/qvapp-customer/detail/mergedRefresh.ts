export interface RefreshOptions {
  /** The journey goes to the newest visit. */
  selectNewVisit?: boolean
}

/**
 * One refresh at a time. However many are asked for while one runs, one further pass serves them all; while the
 * page is hidden they wait for `refresh` on its next show. No wish for the newest visit is lost.
 */
export function mergedRefresh({
  isShown,
  pass,
  failed,
}: {
  isShown(): boolean
  /** Returns false when the page was hidden before the pass was through. */
  pass(options: Required<RefreshOptions>): Promise<boolean>
  failed(error: unknown): void
}) {
  let pending = false
  let newestVisit = false
  let running: Promise<void> | undefined

  async function loop() {
    while (pending && isShown()) {
      const selectNewVisit = newestVisit
      pending = newestVisit = false
      if (await pass({ selectNewVisit })) continue
      pending = true
      newestVisit ||= selectNewVisit
      return
    }
  }

  function refresh({ selectNewVisit = false }: RefreshOptions = {}): Promise<void> {
    pending = true
    newestVisit ||= selectNewVisit
    if (!isShown()) return Promise.resolve()
    running ??= Promise.resolve()
      .then(loop)
      .catch(failed)
      .then(() => {
        running = undefined
        if (pending && isShown()) return refresh()
      })
    return running
  }
  return { refresh, drop: () => void (pending = false) }
}
