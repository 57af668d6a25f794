import { isUnanswered } from './failure'

/** Some clients resolve with the failure, or with an answer that holds it. */
const gotNoAnswer = (response: unknown) =>
  isUnanswered((response as { error?: unknown } | undefined)?.error ?? response)

/**
 * For a request that the server must not carry out twice. When one got no answer, the next call first asks `wasDone`
 * whether it was carried out all the same. What that returns then stands for the answer; a falsy value sends again, and
 * so does a refusal, as the user may not be allowed to see the entry.
 * `before` is what `look` returned ahead of the first sending, such as the entries that were there already.
 */
export function sentOnce<A extends unknown[], R, D, B = undefined>(
  send: (...args: A) => Promise<R>,
  wasDone: (before: B, ...args: A) => Promise<D | undefined | false>,
  look?: () => B,
): (...args: A) => Promise<R | D> {
  let unanswered: { before: B } | undefined
  return async (...args) => {
    if (unanswered) {
      const done = await wasDone(unanswered.before, ...args).catch(thrown => {
        if (isUnanswered(thrown)) throw thrown
      })
      if (done) {
        unanswered = undefined
        return done
      }
    }
    const sending = unanswered ?? { before: look?.() as B }
    unanswered = sending
    try {
      const response = await send(...args)
      if (!gotNoAnswer(response)) unanswered = undefined
      return response
    } catch (thrown) {
      if (!isUnanswered(thrown)) unanswered = undefined
      throw thrown
    }
  }
}
