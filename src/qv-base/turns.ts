let last: Promise<unknown> = Promise.resolve()

/**
 * Whole changes of tenant, project or session take turns: a second one starts when the first has ended. The requests
 * inside an operation must not ask for a turn of their own, or the queue waits for itself.
 */
export function takeTurn<T>(work: () => Promise<T>): Promise<T> {
  const answer = last.then(work)
  last = answer.catch(() => undefined)
  return answer
}

/** Resolves when the changes that are under way by now have ended. */
export const turnsEnded = () => last
