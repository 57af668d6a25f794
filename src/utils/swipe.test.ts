/*
 * Checks `swipeStep` on both sides of its length and slope limits.
 */
import { expect, it } from 'vitest'
import { swipeStep } from './swipe'

it.each([
  [-49, 0, 0],
  [-50, 10, 1],
  [80, 0, -1],
  [-60, 60, 0],
])('a move of %s by %s px steps %s', (dx, dy, step) => expect(swipeStep(dx, dy)).toBe(step))

// A drift of 34 px needs 40.8 px across, one of 33 px needs 39.6.
it.each([
  [-28, 0, 1],
  [-27, 0, 0],
  [40, 34, 0],
  [40, 33, -1],
])('a short move of %s by %s px that must be flat steps %s', (dx, dy, step) =>
  expect(swipeStep(dx, dy, { least: 28, slope: 1.2 })).toBe(step),
)
