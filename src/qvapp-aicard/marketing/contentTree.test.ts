/*
 * Checks the pure helpers for folding, reading position, scroll tracking, first-screen size and
 * the study trend with plain arrays, without a DOM.
 */
import { expect, it } from 'vitest'
import { ancestorsOf, countToFill, hiddenIds, isScrollTracked, readUpTo } from './contentTree'
import { withUpdates } from './studyTrend'

/**
 * Each id spells its own path, so the parent is the id without its last letter: 'abc' lies under
 * 'ab', while 'a' and 'f' are roots.
 */
const nodes = ['a', 'ab', 'abc', 'abcd', 'ae', 'f'].map(id => ({ id, rhetoricParentId: id.slice(0, -1) }))

it.each([
  [['a'], ['ab', 'abc', 'abcd', 'ae']],
  [['ab'], ['abc', 'abcd']],
  [['f'], []],
])('folding %j hides %j', (folded, hidden) => expect([...hiddenIds(nodes, new Set(folded))]).toEqual(hidden))

it('finds the branches to unfold for a node', () => expect(ancestorsOf(nodes, 3)).toEqual(['abc', 'ab', 'a']))

it.each([
  [[100, 200], 0],
  [[-50, 76, 77], 1],
  [[-50, 20], -1],
])('tops %j are read up to %i', (tops, index) => expect(readUpTo(tops, 76)).toBe(index))

// Moving down adds 122: 877 gives 999 and passes, 878 gives 1000 and does not. 999 after 1000
// moves up, so nothing is added.
it.each([
  [-1, 0, false],
  [877, 0, true],
  [878, 0, false],
  [999, 1000, true],
  [1000, 1000, false],
])('offset %i after %i is tracked: %s', (offset, last, tracked) =>
  expect(isScrollTracked(offset, last, 1000)).toBe(tracked),
)

it.each([
  [100, 0, 19],
  [100, 130, 5],
  [3, 0, 3],
])('of %i nodes with %i characters, %i fill the first screen', (length, characters, count) => {
  const set = Array.from({ length }, (_, at) => ({ id: `${at}`, rhetoricContext: '字'.repeat(characters) }))
  // An empty node counts 44, and 19 of them make 836, the first total past 812. With 130
  // characters a node counts 44 + 5 × 24 = 164, and five make 820.
  expect(countToFill(set, 812)).toBe(count)
})

it('attaches updates to their calendar day', () => {
  const updates = [{ createTime: '2025-03-05 23:30:00' }, { createTime: '2025-03-06 00:10:00' }, {}]
  const details = [{ date: '2025-03-05' }, null, { date: null }, { date: '2025-03-06 23:59:59' }]
  const days = withUpdates(details as { date: string }[], updates)
  expect(days.map(day => day.updateInfo)).toEqual([[updates[0]], [updates[1]]])
})
