import { answerEvent, events } from '@/platform/events'
import { queryText, usePage } from '@/platform/pages'

/** Answers the opener over its channel or, without one, on the app bus under the query's `eventKey`. */
export function useAnswer<T>(name: string) {
  const { opener, entry } = usePage()
  const eventKey = queryText(entry.query, 'eventKey')
  return (payload: T) =>
    opener ? opener.emit(name, payload) : eventKey && events.emit(answerEvent(eventKey), payload)
}
