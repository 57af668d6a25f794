import { onScopeDispose } from 'vue'
import { reportError } from './log'

/** Names and payloads of the app's events. Each feature adds its own beside the code that sends them. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Events {}
/**
 * An event that a page has named itself, so that the page it opens can answer. The name travels in an address, which
 * anybody can write, so the prefix keeps it apart from the app's own events.
 */
export type AnswerEvent = string & { readonly isAnswer: true }
export const answerEvent = (name: string) => `answer:${name}` as AnswerEvent
export type EventName = keyof Events | AnswerEvent
export type Payload<N> = N extends keyof Events ? Events[N] : any
type Listener = { hear: (payload: any) => void; once: boolean }

const listeners = new Map<EventName, Listener[]>()

function add(name: EventName, hear: (payload: any) => void, once: boolean) {
  const listener = { hear, once }
  listeners.set(name, [...(listeners.get(name) ?? []), listener])
  return () => remove(name, other => other === listener)
}

function remove(name: EventName, gone: (listener: Listener) => boolean) {
  const left = (listeners.get(name) ?? []).filter(listener => !gone(listener))
  if (left.length) listeners.set(name, left)
  else listeners.delete(name)
}

/** One bus for the whole app: delivered at once, in the order of listening. */
export const events = {
  on<N extends EventName>(name: N, hear: (payload: Payload<N>) => void): () => void {
    return add(name, hear, false)
  },
  once<N extends EventName>(name: N, hear: (payload: Payload<N>) => void): () => void {
    return add(name, hear, true)
  },
  /** Without `hear`: all listeners of the name, those of other pages too. */
  off(name: EventName, hear?: (payload: any) => void): void {
    remove(name, listener => !hear || listener.hear === hear)
  },
  emit<N extends EventName>(
    name: N,
    ...[payload]: undefined extends Payload<N> ? [Payload<N>?] : [Payload<N>]
  ): void {
    for (const listener of listeners.get(name) ?? []) {
      // An earlier listener may have taken this one away.
      if (!listeners.get(name)?.includes(listener)) continue
      if (listener.once) remove(name, other => other === listener)
      try {
        listener.hear(payload)
      } catch (thrown) {
        reportError('event listener', thrown, name)
      }
    }
  },
}

/** Listens from now until the page or component that is being set up is gone. */
export function useEvent<N extends EventName>(name: N, hear: (payload: Payload<N>) => void): void {
  onScopeDispose(events.on(name, hear))
}
