/*
 * Keeps the recorder's listeners by event name and calls them in turn. The on and off methods are
 * generated from one list of names and share a map with `emit` and `clear`.
 */
import { reportError } from '@/platform/log'
import type { RecorderEvents } from './types'

type Name = keyof RecorderEvents
type Listening = {
  [E in Name as E | `off${E extends `on${infer Rest}` ? Rest : never}`]: (
    hear: (about: RecorderEvents[E]) => void,
  ) => void
}

const names: Name[] = [
  'onStart',
  'onStop',
  'onPause',
  'onResume',
  'onError',
  'onFrameRecorded',
  'onInterrupt',
  'onLateFile',
]

/** `onStart` to `offLateFile`: a function added twice is called twice, and taken off at once. */
export function createListeners() {
  const callbacks = new Map<Name, ((about: any) => void)[]>()
  const listening = {} as Listening
  for (const name of names) {
    const heard = () => callbacks.get(name) ?? []
    Object.assign(listening, {
      [name](hear: unknown) {
        if (typeof hear === 'function') callbacks.set(name, [...heard(), hear as () => void])
      },
      // "onStart" becomes "offStart". The filter builds a new array, so a listener that takes
      // itself off during `emit` does not make the running loop skip the next one.
      [name.replace('on', 'off')](hear: unknown) {
        callbacks.set(
          name,
          heard().filter(one => one !== hear),
        )
      },
    })
  }
  return {
    ...listening,
    clear: () => callbacks.clear(),
    /** To those who listen now, in their order. */
    emit(name: Name, about?: unknown) {
      for (const hear of callbacks.get(name) ?? []) {
        // Caught per listener, so one that throws does not keep the later ones from hearing the
        // event.
        try {
          hear(about)
        } catch (thrown) {
          reportError('recorder listener', thrown, name)
        }
      }
    },
  }
}
