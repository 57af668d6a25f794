/** What is under way for the signed-in user: saves, and the requests that they wait for. Neither outlives the session. */
import { claimApp } from '@/platform/oneWindow'
import { PhoneError } from '@/platform/phone'

/** Saves count until their task has ended, also when their page or popup has closed. */
const saves = new Set<object>()
/** Saves that were still running when the session ended. */
let dropped = new Set<object>()
const waiting: (() => void)[] = []

/**
 * Returns the function to call when the save has ended. `useSave` and `saveWithoutForm` do this for their tasks. Call it
 * directly only where the save must count before its request starts: a memo is saved some time after it was typed.
 */
export function noteSave(): () => void {
  const save = {}
  saves.add(save)
  return () => {
    saves.delete(save)
    dropped.delete(save)
    if (saves.size) return
    for (const resolve of waiting.splice(0)) resolve()
  }
}

export const isSaving = () => saves.size > 0

/** While the user can only wait, a request without a time-out ends after a minute. Returns a stop function. */
export function limitRequests(): () => void {
  let before = [...requests]
  const timer = setInterval(() => {
    for (const [reject, hasTimeout] of before)
      if (!hasTimeout) reject(new PhoneError('timeout', 'request:fail timeout'))
    before = [...requests]
  }, 60_000)
  return () => clearInterval(timer)
}

/** Before another project or account is opened: the next request of a save would end up there. */
export const savesEnded = () =>
  new Promise<void>(resolve => {
    if (saves.size) waiting.push(resolve, limitRequests())
    else resolve()
  })

/** Rejects the requests of a session that has ended. */
export class SessionOver extends Error {}

let isOver = false
/** How to reject each request under way, and whether it has a time-out of its own. */
const requests = new Map<(reason: Error) => void, boolean>()

/**
 * Rejects with `SessionOver` as soon as the session ends, and starts nothing more for a save that was left behind. What
 * is already on its way is not taken back; its late answer reaches nobody.
 */
export function inSession<T>(start: () => Promise<T>, { hasTimeout = true } = {}): Promise<T> {
  if (isOver && dropped.size) return Promise.reject(new SessionOver())
  return new Promise<T>((resolve, reject) => {
    requests.set(reject, hasTimeout)
    void start()
      .then(resolve, reject)
      .finally(() => requests.delete(reject))
  })
}

export function beginSession(): void {
  isOver = false
  void claimApp()
}

export function endSession(): void {
  isOver = true
  // Work that is cut off here may try its next request at once, whether or not it counts as a save.
  setTimeout(noteSave())
  dropped = new Set(saves)
  const now = [...requests.keys()]
  requests.clear()
  for (const reject of now) reject(new SessionOver())
}
