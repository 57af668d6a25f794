import { answerEvent, events, useEvent } from '@/platform/events'
import { openPage, pageUrl, queryText, usePage } from '@/platform/pages'

/** Answers that nobody has taken yet: after a reload the opener is set up later than its answer is sent. */
const waiting = new Map<string, unknown>()

/** Returns a function that opens a page which answers with `useAnswer(name)`, also after a reload. */
export function usePageAnswer<T>(name: string, hear: (answer: T) => void, key = 'eventKey') {
  // A reload closes the channel between two pages, but keeps their ids.
  const eventKey = `${name}:${usePage().entry.id}`
  function take() {
    if (!waiting.has(eventKey)) return
    const answer = waiting.get(eventKey) as T
    waiting.delete(eventKey)
    hear(answer)
  }
  useEvent(answerEvent(eventKey), take)
  take()
  return async (route: string, query: Record<string, unknown> = {}) => {
    const moved = await openPage(pageUrl(route, { [key]: eventKey, ...query }), { on: { [name]: hear } })
    return moved.ok ? moved.channel : undefined
  }
}

/** Answers the opener over its channel or, without one, by the event that the address names. */
export function useAnswer<T = void>(name: string, key = 'eventKey') {
  const { opener, entry } = usePage()
  const eventKey = queryText(entry.query, key)
  return (answer: T) => {
    if (opener) return opener.emit(name, answer)
    if (!eventKey) return
    waiting.set(eventKey, answer)
    events.emit(answerEvent(eventKey))
  }
}
