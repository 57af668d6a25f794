/*
 * Checks how mentions are marked in a text, including overlapping names and broken JSON, and how
 * pictures are scaled to their box.
 */
import { expect, it } from 'vitest'
import { mentionSegments, pictureBox } from './bubbles'

it.each([
  ['@甲 和 @乙，@甲', '{"a":{"nick":"甲"},"b":{"nick":"乙"}}', '[ @甲 ] 和 [ @乙 ]，@甲'],
  ['@王芳芳 @王芳', '{"a":{"nick":"王芳"},"b":{"nick":"王芳芳"}}', '[ @王芳芳 ] [ @王芳 ]'],
  ['@甲', '{', '@甲'],
  ['没有提到', '{"a":{"nick":"甲"},"b":null}', '没有提到'],
])('marks the first mention of each member in %s', (text, cloudCustomData, marked) => {
  const segments = mentionSegments({ payload: { text }, cloudCustomData })
  expect(segments.map(one => (one.active ? `[${one.text}]` : one.text)).join('')).toBe(marked)
})

it.each([
  [1080, 720, 270, 180],
  [720, 1080, 180, 270],
  [400, 300, 200, 150],
  [0, 0, 270, 270],
])('fits a picture of %i × %i', (width, height, boxWidth, boxHeight) => {
  // 1080 × 720 is scaled by 540 / 1080 / 2 = 0.25 to 270 × 180; unknown sides count as 540.
  expect(pictureBox({ width, height })).toEqual({ width: boxWidth, height: boxHeight })
})
