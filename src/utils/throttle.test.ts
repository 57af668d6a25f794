/*
 * Drives `throttle` and `debounce` on a fake clock, which moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { debounce, throttle } from './throttle'

// `throttle` reads a last run of 0 as none yet, so the clock has to start much later than any
// window.
beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

it('guards taps: the first runs, those within the window are dropped', () => {
  const tap = vi.fn()
  const guarded = throttle(tap, 800, { trailing: false })
  // The taps come at 0, 500 and 900 ms; only the second lies within 800 ms of the last run.
  for (const pause of [0, 500, 400]) {
    vi.advanceTimersByTime(pause)
    guarded(pause)
  }
  expect(tap.mock.calls).toEqual([[0], [400]])
})

it('runs the latest call when the window ends', () => {
  const save = vi.fn()
  const throttled = throttle(save, 300)
  for (const text of ['a', 'ab', 'abc']) throttled(text)
  vi.advanceTimersByTime(300)
  expect(save.mock.calls).toEqual([['a'], ['abc']])
})

it('debounces at either end, and can be cancelled', () => {
  const late = vi.fn()
  const early = vi.fn()
  const [waiting, immediate] = [debounce(late, 100), debounce(early, 100, true)]
  // Calls at 0, 60 and 120 ms each restart the wait, so the late one runs at 220.
  for (const call of [1, 2, 3]) {
    waiting(call)
    immediate(call)
    vi.advanceTimersByTime(60)
  }
  expect(late).not.toHaveBeenCalled()
  vi.advanceTimersByTime(100)
  expect([late.mock.calls, early.mock.calls]).toEqual([[[3]], [[1]]])
  waiting(4)
  waiting.cancel()
  vi.advanceTimersByTime(200)
  expect(late).toHaveBeenCalledTimes(1)
})
