import { watch } from 'vue'
import { isOnline } from './state'

function either(...signals: AbortSignal[]): AbortSignal {
  // A listener of our own would keep every finished request on the signal that lasts.
  // eslint-disable-next-line app/phones -- older browsers use the listeners below
  if ('any' in AbortSignal) return AbortSignal.any(signals)
  const joined = new AbortController()
  for (const signal of signals) {
    if (signal.aborted) joined.abort(signal.reason)
    signal.addEventListener('abort', () => joined.abort(signal.reason), { signal: joined.signal })
  }
  return joined.signal
}

/** Event streams and whatever else asks without `http` lose the network too, also while they run. */
export function cutFetch() {
  const reallyFetch = window.fetch.bind(window)
  let cut = new AbortController()
  watch(isOnline, online => {
    if (online) return
    cut.abort(new TypeError('network error'))
    cut = new AbortController()
  })
  window.fetch = (input, init) => {
    const address = input instanceof Request ? input.url : String(input)
    // The simulated devices have their files from there, over a radio of their own.
    if (address.includes('/local-backend/')) return reallyFetch(input, init)
    if (!isOnline()) return Promise.reject(new TypeError('Failed to fetch'))
    const own = init?.signal ?? (input instanceof Request ? input.signal : undefined)
    return reallyFetch(input, { ...init, signal: own ? either(own, cut.signal) : cut.signal })
  }
}
