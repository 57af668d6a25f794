import { reportError } from '../log'

/** A line between the page that opens and the page that it opened. */
export interface Channel {
  emit(name: string, payload?: unknown): void
  on(name: string, hear: (payload: any) => void): () => void
  once(name: string, hear: (payload: any) => void): () => void
}

type Listener = { name: string; hear: (payload: any) => void; once: boolean }

class End implements Channel {
  private listeners: Listener[] = []
  /** What came before anybody listened. */
  private early: { name: string; payload: unknown }[] = []
  other!: End

  emit(name: string, payload?: unknown): void {
    this.other.receive(name, payload)
  }

  on(name: string, hear: (payload: any) => void): () => void {
    return this.add({ name, hear, once: false })
  }

  once(name: string, hear: (payload: any) => void): () => void {
    return this.add({ name, hear, once: true })
  }

  private add(listener: Listener): () => void {
    this.listeners.push(listener)
    const mine = this.early.filter(event => event.name === listener.name)
    this.early = this.early.filter(event => event.name !== listener.name)
    for (const { name, payload } of mine) this.receive(name, payload)
    return () => this.remove(listener)
  }

  private remove(listener: Listener): void {
    this.listeners = this.listeners.filter(other => other !== listener)
  }

  private receive(name: string, payload: unknown): void {
    const hearers = this.listeners.filter(listener => listener.name === name)
    if (!hearers.length) this.early.push({ name, payload })
    for (const listener of hearers) {
      if (listener.once) this.remove(listener)
      try {
        listener.hear(payload)
      } catch (thrown) {
        reportError('listener between two pages', thrown, name)
      }
    }
  }
}

/** The opener's end and the opened page's end. */
export function makeChannel(on: Record<string, (payload: any) => void>): [Channel, Channel] {
  const [opener, opened] = [new End(), new End()]
  opener.other = opened
  opened.other = opener
  for (const [name, hear] of Object.entries(on)) opener.on(name, hear)
  return [opener, opened]
}
