/*
 * Checks the default limit of five minutes with fake timers, which must be in place before the
 * timer starts.
 */
import { effectScope, nextTick, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { usePatience } from './usePatience'

it('gives up after some minutes, and waits anew when something begins again', async () => {
  vi.useFakeTimers()
  const isWaiting = ref(true)
  // Gives the watcher and timer an owner outside a component, so they can be stopped.
  const scope = effectScope()
  const isOverdue = scope.run(() => usePatience(() => isWaiting.value))!
  vi.advanceTimersByTime(4 * 60_000)
  expect(isOverdue.value).toBe(false)
  vi.advanceTimersByTime(60_000)
  expect(isOverdue.value).toBe(true)
  isWaiting.value = false
  // The watcher runs only on the next tick, so each change needs its own wait to be noticed.
  await nextTick()
  isWaiting.value = true
  await nextTick()
  expect(isOverdue.value).toBe(false)
  scope.stop()
  vi.useRealTimers()
})
