import { expect, it } from 'vitest'
import { pageEnds } from './capture'

it('ends a page before the line that it would cut', () => {
  const lines = Array.from({ length: 13 }, (_, index) => ({ top: index * 30, bottom: index * 30 + 20 }))
  expect(pageEnds(400, 100, lines)).toEqual([90, 180, 270, 360, 400])
  expect(pageEnds(80, 100, lines)).toEqual([80])
  // Something taller than a page has to be cut.
  expect(pageEnds(250, 100, [{ top: 0, bottom: 250 }])).toEqual([100, 200, 250])
})
