/*
 * Pins the clock to one morning, so that the stretches stretchBefore derives from the current time
 * come out the same on every run.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { msOf, stamp, stretchBefore } from './time'

beforeEach(() => void vi.useFakeTimers({ now: msOf('2025-12-24 10:30:00') }))
afterEach(() => void vi.useRealTimers())

// The month's 24 days reach back to 7 November; 23 days and 10:30 hours of it have passed, hence
// the end on 30 November.
it.each([
  ['the running day', '2025-12-24', '2025-12-25', '2025-12-23 00:00:00 to 2025-12-23 10:30:00'],
  ['a finished day', '2025-12-22', '2025-12-23', '2025-12-21 00:00:00 to 2025-12-22 00:00:00'],
  ['the running month', '2025-12-01', '2025-12-25', '2025-11-07 00:00:00 to 2025-11-30 10:30:00'],
  ['a year, before which there is no history', '2025-01-01', '2025-12-25', undefined],
])('finds what to compare %s with', (_, start, end, expected) => {
  const before = stretchBefore(msOf(`${start} 00:00:00`), msOf(`${end} 00:00:00`))
  expect(before && `${stamp(before.from)} to ${stamp(before.to)}`).toBe(expected)
})
