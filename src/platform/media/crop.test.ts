/*
 * Checks the geometry of the cropper with a picture of 400 by 200 behind a frame of 100 by 100. At
 * scale 0.5 the picture just covers the frame, which then shows 200 by 200 of it.
 */
import { expect, it } from 'vitest'
import { coverScale, cutOut, keepCovered, zoomAt } from './crop'

const picture = { width: 400, height: 200 }
const frame = { width: 100, height: 100 }

it.each([
  ['begins in the middle', { x: 0, y: 0, scale: 0.5 }, { left: 100, top: 0, width: 200, height: 200 }],
  ['stops at the right edge', { x: -900, y: 40, scale: 0.5 }, { left: 200, top: 0, width: 200, height: 200 }],
  [
    'never shows beside the picture',
    { x: 0, y: 0, scale: 0.1 },
    { left: 100, top: 0, width: 200, height: 200 },
  ],
  ['goes near, but not endlessly', { x: 0, y: 0, scale: 90 }, { left: 180, top: 80, width: 40, height: 40 }],
])('%s', (_, placed, part) => {
  // Scale 90 is held at 2.5, since 100 / 2.5 gives the expected 40.
  expect(cutOut(keepCovered(placed, picture, frame), picture, frame)).toEqual(part)
})

it('zooms round the fingers', () => {
  const scale = coverScale(picture, frame)
  const at = { x: 30, y: -20 }
  const before = { x: 10, y: 5, scale }
  const after = zoomAt(before, 2, at)
  // The picture point below the fingers, here (30 - 10) / 0.5 = 40 across and (-20 - 5) / 0.5 =
  // -50 down.
  const under = (placed: typeof before) => [
    (at.x - placed.x) / placed.scale,
    (at.y - placed.y) / placed.scale,
  ]
  expect(under(after)).toEqual(under(before))
})
