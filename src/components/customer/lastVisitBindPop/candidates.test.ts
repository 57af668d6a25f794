/*
 * Pins the three-day window of candidate recordings, with and without a visit time, against a
 * fixed clock.
 */
import { expect, it } from 'vitest'
import { candidateWindow } from './candidates'

it.each([
  ['2025-03-15 14:00:00', '2025-03-14 00:00:00', '2025-03-16 23:59:59'],
  [undefined, '2025-03-30 00:00:00', '2025-04-01 23:59:59'],
])('offers the recordings around a visit at %s', (visitTime, startTime, endTime) => {
  // Month 3 is April, so the middle day without a visit is 31 March.
  expect(candidateWindow(visitTime, new Date(2025, 3, 1, 9).getTime())).toEqual({ startTime, endTime })
})
