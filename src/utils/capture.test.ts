/*
 * Pins down where page breaks fall, using plain coordinates so that no DOM is needed.
 */
import { expect, it } from 'vitest'
import { pageEnds, withHeadings } from './capture'

it('ends a page before the line that it would cut', () => {
  const lines = Array.from({ length: 13 }, (_, index) => ({ top: index * 30, bottom: index * 30 + 20 }))
  // The limit of 100 cuts the line from 90 to 110, so the page ends at 90 and the next limit is
  // 190, not 200.
  expect(pageEnds(400, 100, lines)).toEqual([90, 180, 270, 360, 400])
  expect(pageEnds(80, 100, lines)).toEqual([80])
  // Something taller than a page has to be cut.
  expect(pageEnds(250, 100, [{ top: 0, bottom: 250 }])).toEqual([100, 200, 250])
})

it.each([
  ['a title with its subtitle and text', [0, 0, 0, 0, 3, 4, 0], 120],
  ['the last of several titles without text', [3, 3, 3, 3, 3, 3, 3], 150],
])('moves %s to the next page', (_, levels, end) => {
  const lines = levels.map((level, at) => ({ top: at * 30, bottom: at * 30 + 20, level }))
  expect(pageEnds(210, 190, withHeadings(lines))).toEqual([end, 210])
})

// The note starts at 104, above the title's bottom of 122, so the title takes over its reach to
// 200 and the break falls at 100.
it('moves a title together with the smaller note beside it', () => {
  const title = { top: 100, bottom: 122, level: 2 }
  const note = { top: 104, bottom: 120, level: 2 }
  const box = { top: 130, bottom: 200, level: 0 }
  expect(pageEnds(200, 150, withHeadings([title, note, box]))).toEqual([100, 200])
})
