import { expect, test } from 'vitest'
import { credencePercent, predictTabs, tabScroll } from './predictTabs'

test.each([
  ['改善置换型', false, ['feature', 'strategy', 'speech']],
  ['暂无明确类型', true, ['speech', 'portrait']],
])('tabs of %s', (name, canView, keys) =>
  expect(predictTabs(name, canView, []).map(({ key }) => key)).toEqual(keys),
)

test.each([
  [1, 5, 0],
  [3, 5, 700],
  [2, 10, 100],
  [5, 10, 350],
])('tab %s of %s scrolls to %s', (index, count, left) =>
  expect(tabScroll(index, count, { scrollLeft: 100, visibleWidth: 300, contentWidth: 1000 })).toBe(left),
)

test('credence is rounded down', () => expect([0.999, 0.29].map(credencePercent)).toEqual([99, 29]))
