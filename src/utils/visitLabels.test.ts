/*
 * Checks that counts, stage ids, numeric text and unusable values each resolve to their label or
 * empty text.
 */
import { expect, it } from 'vitest'
import { resolveVisitStatus } from './visitLabels'

it.each([
  [3, '三访'],
  [33, '三访'],
  ['7', '五访及以上'],
  [40, '五访及以上'],
  [0, ''],
  ['abc', ''],
  [-1, ''],
  [null, ''],
  [false, ''],
  ['toString', ''],
])('labels the visit %j', (value, label) => {
  expect(resolveVisitStatus(value)).toBe(label)
})
