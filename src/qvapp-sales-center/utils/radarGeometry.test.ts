/*
 * Pins the radar chart helpers: which dimension counts give a geometry, how labels shrink as axes
 * multiply, where a point reveals the full text, and how values become ratios.
 */
import { expect, it } from 'vitest'
import { labelAt, layOutLabels, radarGeometry, seriesRatios } from './radarGeometry'

const dimensionsOf = (length: number) =>
  Array.from({ length }, (_, axis) => ({ key: String(axis), label: '需求挖掘能力', maxValue: 10 }))

it('needs a whole number of dimensions', () => {
  expect([0, 2.5, NaN].map(count => radarGeometry(count))).toEqual([null, null, null])
  expect(radarGeometry(1)).toMatchObject({ center: { x: 151.5, y: 142 }, radius: 96 })
})

it.each([
  [6, ['需求挖掘', '能力'], ''],
  [7, ['需求挖掘', '…'], '需求挖掘能力'],
  [13, ['需求…'], '需求挖掘能力'],
])('fits %i labels into the chart and reveals shortened ones', (count, lines, revealed) => {
  const labels = layOutLabels(dimensionsOf(count))
  const [{ left, centerY: y }] = labels
  expect(labels[0].lines).toEqual(lines)
  // The chart is 303 wide, so 2 and 301 leave a margin of 2 on both sides.
  expect(labels.every(label => label.left >= 2 && label.left + label.width <= 301)).toBe(true)
  // A point 9 px outside the left edge is within the 10 px tolerance; one at 11 px is not.
  expect(labelAt([labels[0]], { x: left - 9, y })).toBe(revealed)
  expect(labelAt([labels[0]], { x: left - 11, y })).toBe('')
})

it('clamps values and leaves out those without data', () => {
  const values = [15, 0, null].map(value => ({ value, hasData: true }))
  const series = { key: 'staff', values: [...values, { value: 5, hasData: false }] }
  expect(seriesRatios(series, dimensionsOf(4))).toEqual([1, 0, null, null])
})
