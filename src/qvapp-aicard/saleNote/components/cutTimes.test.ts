/*
 * Changes one end at a time of a recording from 10:00:37 to 10:30:12: an empty or reversed range
 * is refused, and a start moved to 10:05 keeps its 37 seconds.
 */
import { expect, it } from 'vitest'
import { cutRequestOf } from './cutTimes'

const whole = {
  startTime: '2026/03/01 10:00',
  endTime: '2026/03/01 10:30',
  startTimeBefore: '2026/03/01 10:00:37',
  endTimeBefore: '2026/03/01 10:30:12',
}

it.each([
  [{}, 'same'],
  [{ endTime: '2026/03/01 10:00' }, 'wrong'],
  [{ startTime: '2026/03/01 10:31' }, 'wrong'],
  [
    { startTime: '2026/03/01 10:05' },
    { id: '7', startTime: '2026-03-01 10:05:37', endTime: '2026-03-01 10:30:12' },
  ],
])('turns %j into %j', (change, request) =>
  expect(cutRequestOf('7', { ...whole, ...change })).toEqual(request),
)
