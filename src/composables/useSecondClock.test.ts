/*
 * Mounts three clocks under fake timers and spies on setInterval and clearInterval. The spies show
 * that the readers share one timer, and that the timer ends when the last reader has gone.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import { useSecondClock } from './useSecondClock'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

it('beats once for all who look, and rests when nobody does', async () => {
  const start = vi.spyOn(globalThis, 'setInterval')
  const stop = vi.spyOn(globalThis, 'clearInterval')
  const count = ref(3)
  const Clock = {
    setup: () =>
      (
        now => () =>
          h('i', Math.floor(now.value / 1000))
      )(useSecondClock()),
  }
  const root = document.createElement('div')
  const app = createApp({ render: () => Array.from({ length: count.value }, (_, key) => h(Clock, { key })) })
  app.mount(root)
  await vi.advanceTimersByTimeAsync(1000)
  expect(start).toHaveBeenCalledOnce()
  // A Set merges equal texts, so one entry later means that the three clocks agree.
  const shown = () => new Set([...root.querySelectorAll('i')].map(clock => clock.textContent))
  const before = Number([...shown()][0])
  await vi.advanceTimersByTimeAsync(3000)
  expect([...shown()]).toEqual([String(before + 3)])
  // Unmounts the clocks while the app stays, so the third disposal brings the count of readers to
  // 0.
  count.value = 0
  await vi.advanceTimersByTimeAsync(0)
  expect(stop).toHaveBeenCalledExactlyOnceWith(start.mock.results[0].value)
  app.unmount()
})
