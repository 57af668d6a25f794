import { isUnanswered } from './failure'

/** Some clients resolve with the failure, or with an answer that holds it. */
const gotNoAnswer = (response: unknown) =>
  isUnanswered((response as { error?: unknown } | undefined)?.error ?? response)

/**
 * For a request that the server must not carry out twice. When one got no answer, a call with the same arguments first
 * asks `wasDone` whether it was carried out all the same. What that returns then stands for the answer; a falsy value
 * sends again, and so does a refusal, as the user may not be allowed to see the entry. Other calls are sent at once.
 * `before` is what `look` returned ahead of the sending without an answer, such as the entries that were there already,
 * or what was sent.
 * `key` is for arguments that may change without the user: it returns what makes it the same request.
 */
export function sentOnce<A extends unknown[], R, D, B = undefined>(
  send: (...args: A) => Promise<R>,
  wasDone: (before: B, ...args: A) => Promise<D | undefined | false>,
  look?: (...args: A) => B,
  key: (...args: A) => unknown = (...args) => args,
): (...args: A) => Promise<R | Exclude<D, undefined | false>> {
  const unanswered = new Map<string, B>()
  return async (...args) => {
    const request = JSON.stringify(key(...args))
    if (unanswered.has(request)) {
      const done = await wasDone(unanswered.get(request) as B, ...args).catch(thrown => {
        if (isUnanswered(thrown)) throw thrown
      })
      if (done) {
        unanswered.delete(request)
        return done as Exclude<D, undefined | false>
      }
    }
    unanswered.set(request, look?.(...args) as B)
    try {
      const response = await send(...args)
      if (!gotNoAnswer(response)) unanswered.delete(request)
      return response
    } catch (thrown) {
      if (!isUnanswered(thrown)) unanswered.delete(request)
      throw thrown
    }
  }
}

/**
 * `sentOnce` for a form that creates one record: after a lost answer `wasDone` is asked also when the form has changed,
 * because the next save must find that record instead of creating a second one.
 */
export const createdOnce: typeof sentOnce = (send, wasDone, look) =>
  sentOnce(send, wasDone, look, () => 'the record')
