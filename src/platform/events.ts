import { onScopeDispose } from 'vue'

/** Names and payloads of the app's events. Each feature adds its own beside the code that sends them. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Events {}
type Name = keyof Events | (string & {})
type Payload<N> = N extends keyof Events ? Events[N] : any
type Listener = { hear: (payload: any) => void; once: boolean }

const listeners = new Map<Name, Listener[]>()

function add(name: Name, hear: (payload: any) => void, once: boolean) {
  const listener = { hear, once }
  listeners.set(name, [...(listeners.get(name) ?? []), listener])
  return () => remove(name, other => other === listener)
}

function remove(name: Name, gone: (listener: Listener) => boolean) {
  const left = (listeners.get(name) ?? []).filter(listener => !gone(listener))
  if (left.length) listeners.set(name, left)
  else listeners.delete(name)
}

/** One bus for the whole app: delivered at once, in the order of listening. */
export const events = {
  on<N extends Name>(name: N, hear: (payload: Payload<N>) => void): () => void {
    return add(name, hear, false)
  },
  once<N extends Name>(name: N, hear: (payload: Payload<N>) => void): () => void {
    return add(name, hear, true)
  },
  /** Without `hear`: all listeners of the name, those of other pages too. */
  off(name: Name, hear?: (payload: any) => void): void {
    remove(name, listener => !hear || listener.hear === hear)
  },
  emit<N extends Name>(name: N, payload?: Payload<N>): void {
    for (const listener of listeners.get(name) ?? []) {
      // An earlier listener may have taken this one away.
      if (!listeners.get(name)?.includes(listener)) continue
      if (listener.once) remove(name, other => other === listener)
      try {
        listener.hear(payload)
      } catch (thrown) {
        console.error(`A listener of "${String(name)}" failed:`, thrown)
      }
    }
  },
}

/** Listens from now until the page or component that is being set up is gone. */
export function useEvent<N extends Name>(name: N, hear: (payload: Payload<N>) => void): void {
  onScopeDispose(events.on(name, hear))
}
