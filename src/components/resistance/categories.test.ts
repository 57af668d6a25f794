/*
 * Checks the category tabs, the rows behind each and the scroll offset of their strip. A row's
 * className is its index, so '03' means that rows 0 and 3 fall under the tab.
 */
import { expect, it } from 'vitest'
import { buildCategoriesFromList, filterListByCategory, tabOffset } from './categories'

it.each([
  [['A', 'B', ' ', ' A '], { 全部: '0123', A: '03', B: '1', 其他因素: '2' }],
  [['A', '其他因素', null], { 全部: '012', A: '0', 其他因素: '12' }],
  [['', null], { 全部: '01' }],
])('sorts the categories %j into tabs', (categories, expected) => {
  const rows = categories.map((category, index) => ({ category, className: `${index}` }))
  const tabs = buildCategoriesFromList(rows).map(({ label, value }) => [
    label,
    filterListByCategory(rows, value)
      .map(row => row.className)
      .join(''),
  ])
  // Comparing the entries checks the order of the tabs as well.
  expect(tabs).toEqual(Object.entries(expected))
})

// Tab 2 starts at 2 * 700 / 7 = 200, and less half of the visible 300 that leaves 50.
it.each([
  [1, 700, 0],
  [2, 700, 50],
  [4, 700, 400],
  [5, 200, 0],
])('scrolls to tab %i of seven in a row of %i px', (index, contentWidth, offset) =>
  expect(tabOffset(index, 7, 300, contentWidth)).toBe(offset),
)
