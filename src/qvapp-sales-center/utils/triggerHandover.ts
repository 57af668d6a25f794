/** Passes a trigger reference to the detail page in memory, so that it never appears in an address. */
import { answerEvent, events } from '@/platform/events'
import { openPage, type Channel } from '@/platform/pages'
import { type Raw, textOrNull } from './checks'
import { oneOffId, staffRoute } from './display'
import { referenceOf, type TriggerReference } from './triggerChecks'

export type HandedReference = TriggerReference & {
  reason: string | null
  reasonStatus: 'AVAILABLE' | 'UNAVAILABLE'
}

const eventName = 'authorizedTriggerReference'
const pending = new Map<string, { context: unknown; timer: ReturnType<typeof setTimeout> }>()

/**
 * Keeps the context in this module's memory and puts only the one-off id in the route. The entry
 * goes after 30 seconds, or as soon as a receiver with the same id is disposed.
 */
export function openTriggerDetail(targetUserId: string, context: unknown) {
  const handoverId = oneOffId()
  const key = `${eventName}:${handoverId}`
  pending.set(key, { context, timer: setTimeout(() => pending.delete(key), 30_000) })
  return openPage(staffRoute('analysis-trigger-detail', { targetUserId, handoverId }))
}

export function receiveTriggerReference(options: {
  channel?: Channel
  handoverId: string
  timeout?: number
  onReference(reference: HandedReference): void
  onInvalid(): void
  onTimeout(): void
}) {
  const { channel, timeout = 3000 } = options
  const id = options.handoverId.trim()
  const key = `${eventName}:${id}`
  const cleanUps: (() => void)[] = []
  let isConsumed = false
  let isClosed = false

  // Can run repeatedly: splice(0) empties the list, so no clean-up runs twice. Removing the
  // pending entry means that a handover is read by one receiver only.
  function dispose() {
    isClosed = true
    cleanUps.splice(0).forEach(cleanUp => cleanUp())
    clearTimeout(pending.get(key)?.timer)
    pending.delete(key)
  }
  // The first outcome wins. Disposal comes before delivery, so the timer and listeners are gone
  // when the callback runs.
  function consume(deliver: () => void) {
    if (isClosed) return
    isConsumed = true
    dispose()
    deliver()
  }
  function receive(payload: Raw) {
    const reference = referenceOf(payload)
    // An unusable payload is ignored and the wait goes on, so a later event can still deliver
    // before the timeout.
    if (!reference) return
    const reason = typeof payload.reason === 'string' ? textOrNull(payload.reason) : null
    consume(() =>
      options.onReference({
        ...reference,
        reason,
        reasonStatus: reason && payload.reasonStatus === 'AVAILABLE' ? 'AVAILABLE' : 'UNAVAILABLE',
      }),
    )
  }

  // An id such as '17_a9' passes; a timeout of 0, NaN or Infinity ends in onInvalid, which runs
  // before the caller has the returned handle.
  if (!/^\d+_[a-z\d]+$/.test(id) || !(Number.isFinite(timeout) && timeout > 0)) consume(options.onInvalid)
  else {
    const timer = setTimeout(() => consume(options.onTimeout), timeout)
    cleanUps.push(() => clearTimeout(timer), events.on(answerEvent(key), receive))
    if (channel) cleanUps.push(channel.on(eventName, receive))
    receive(pending.get(key)?.context)
    // If a listener delivers while it is being registered, dispose runs before its clean-up is in
    // the list. This second call releases what was added afterwards.
    if (isClosed) dispose()
  }
  return { dispose, isConsumed: () => isConsumed }
}
