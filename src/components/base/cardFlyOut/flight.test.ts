/*
 * Checks the direction and landing point of a dragged card, and the conversion between a slider's
 * offsets and its parts.
 */
import { expect, it } from 'vitest'
import { offsetOfPart, partOfOffset } from '@/components/recording/slider/parts'
import { directionOf, landingOf } from './flight'

const room = { width: 400, height: 800 }

// The limit has to be passed, not just reached: 0.3 of 400 is 120, so 121 goes. Equal distances
// count as vertical, and 200 stays below 240.
it.each([
  [120, 0, undefined],
  [121, 0, 'right'],
  [-121, 100, 'left'],
  [300, 300, 'down'],
  [200, 200, undefined],
  [0, -241, 'up'],
])('a card dragged by %i, %i goes %s', (x, y, direction) => {
  expect(directionOf({ x, y }, room, 0.3)).toBe(direction)
})

// The card lands 1.2 widths away: 450 across, and 30/120 of that down, 112.5.
it('flies on along the line of the drag', () => {
  expect(landingOf('right', { x: 120, y: 30 }, { width: 375, height: 812 })).toEqual({ x: 450, y: 112.5 })
  expect(landingOf('up', { x: 0, y: -300 }, room)).toEqual({ x: 0, y: -960 })
})

it.each([
  [138, 276, 100, 50],
  [276, 276, 100, 100],
  [900, 276, 100, 100],
  [0, 0, 100, 0],
  [10, 276, 0, undefined],
])('%i px of a track of %i px in %i parts is part %s', (offset, track, count, part) => {
  expect(partOfOffset(offset, track, count)).toBe(part)
})

// The uneven track width brings in fractions that rounding has to absorb.
it('finds every part again at its own offset', () => {
  for (const count of [3, 7, 10, 100])
    for (let part = 0; part <= count; part++)
      expect(partOfOffset(offsetOfPart(part, 276.3, count), 276.3, count)).toBe(part)
  expect([offsetOfPart(150, 276, 100), offsetOfPart('abc', 276, 100)]).toEqual([276, 0])
})
