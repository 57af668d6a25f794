/*
 * Checks that a windowed list corrects its scroll position when rows move to the start or the end,
 * so that what the user looks at stays put. Positions are counted in rows of 72 pixels.
 */
import { expect, it } from 'vitest'
import { h, nextTick, shallowRef } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import WindowedRows from './WindowedRows.vue'

it.each([
  ['start', 'from further down: the rows on show stay', 10, [30], 11],
  ['start', 'from further down, three at once', 10, [30, 31, 32], 13],
  ['start', 'together with the first two on show', 10, [10, 11, 30], 11],
  ['start', 'from further up', 10, [3], 10],
  ['start', 'that was the first on show', 10, [10], 10],
  ['start', 'that was the second on show', 10, [11], 10],
  ['start', 'while the start is on show', 0.5, [30], 0.5],
  ['end', 'that was the first on show', 10, [10], 9],
  ['end', 'from further up', 10, [3], 9],
])('a row moves to the %s %s', async (to, _, scrolled, moved, expected) => {
  const rows = shallowRef(Array.from({ length: 40 }, (_, at) => `${at}`))
  // `h` can't take the types of a generic component.
  const list = WindowedRows as any
  const { page } = mount(() =>
    h(
      list,
      { rows: rows.value, itemSize: 72, keyOf: String },
      { default: ({ key }: any) => h('p', { key }) },
    ),
  )
  const area = document.createElement('div')
  // The list scrolls within the page's scroller, so a plain element stands there, and its
  // `scrollTop` can be set and read.
  page.scroller.value = area
  await nextTick()
  area.scrollTop = scrolled * 72
  const isMoved = (row: string) => moved.includes(Number(row))
  // With row 30 moved to the start, rows 0 to 29 slip down by one, so 10 has to become 11. With
  // row 3 moved to the end, those after it slip up, and 10 becomes 9.
  const parts = [rows.value.filter(isMoved), rows.value.filter(row => !isMoved(row))]
  rows.value = (to === 'start' ? parts : parts.reverse()).flat()
  await nextTick()
  expect(area.scrollTop / 72).toBe(expected)
})
