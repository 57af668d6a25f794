import { onScopeDispose } from 'vue'
import { answerEvent, events } from '@/platform/events'
import { openPage, pageUrl, type OpenOptions } from '@/platform/pages'

/** Opens a page that answers through the global event named by its `eventKey`, or on its channel. */
export function usePageAnswer<T>(keyPrefix: string, hear: (answer: T) => void, channelEvent?: string) {
  let stop = () => {}
  onScopeDispose(() => stop())
  function answered(answer: T) {
    stop()
    hear(answer)
  }
  async function open(route: string, query: Record<string, unknown> = {}) {
    stop()
    const eventKey = answerEvent(keyPrefix + Date.now())
    stop = events.once(eventKey, answered)
    const options: OpenOptions = channelEvent ? { on: { [channelEvent]: answered } } : {}
    const moved = await openPage(pageUrl(route, { eventKey, ...query }), options)
    if (!moved.ok) stop()
    return moved.ok ? moved.channel : undefined
  }
  // Each opening has a key of its own, so a second tap while the page loads would open it twice.
  let opening: ReturnType<typeof open> | undefined
  return (...args: Parameters<typeof open>) =>
    (opening ??= open(...args).finally(() => (opening = undefined)))
}
