/*
 * Checks the scroll position for outer, middle and distant tabs.
 */
import { expect, it } from 'vitest'
import { scrollToSelectedTab } from './tabPlace'

/**
 * Ten tabs are 100 wide each; tab 5 starts at 500, so centring gives 500 - 150 = 350.
 */
const strip = { scrollLeft: 0, visibleWidth: 300, contentWidth: 1000 }

it.each([
  ['the second tab', 1, 10, { ...strip, scrollLeft: 200 }, 0],
  ['the third from the end', 7, 10, strip, 700],
  ['a tab in the middle half', 2, 10, strip, 0],
  ['a tab beyond it', 5, 10, strip, 350],
  ['a tab a little beyond it', 4, 10, { ...strip, scrollLeft: 180 }, 180],
  ['the last of three', 2, 3, { ...strip, contentWidth: 420 }, 120],
])('places %s', (_, index, count, at, left) => expect(scrollToSelectedTab(index, count, at)).toBe(left))
