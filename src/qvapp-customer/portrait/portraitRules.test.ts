/*
 * Checks the portrait's rules on plain objects, with no backend or page. They cover how an answer
 * becomes chart data, which cards are shown in which order, how a chosen condition reads, and when
 * a filter has a usable time condition for the data board.
 */
import { expect, test } from 'vitest'
import {
  chosenText,
  getQuantumTimeCondition,
  normalizeGraphData,
  offeredGraphs,
  orderWithout,
} from './portraitRules'

test('the "other" entry is renamed and comes last', () => {
  // The other entry is first here and has the larger count, so neither its place nor its size may
  // decide where it ends up.
  const contentBodyList = [
    { code: 'other', value: 'other', count: 9 },
    { code: 'a', value: '三房', count: 2 },
  ]
  expect(normalizeGraphData({ fieldFormat: 4, contentBodyList })).toMatchObject({
    chartType: 3,
    contentBodyList: [
      { name: '三房', value: 2 },
      { name: '其他', value: 9 },
    ],
  })
})

test('cards follow the stored order; a shared card shows alone, even when hidden', () => {
  const graphs = ['a', 'b', 'c'].map(id => ({ id, fieldCode: id, fieldName: id }))
  const order = [
    { id: 'c', fieldName: '', hasShow: true },
    { id: 'b', fieldName: '', hasShow: false },
  ]
  const ids = (shared?: string) => offeredGraphs(graphs, order, shared).map(({ id }) => id)
  // Hidden b is left out, and a follows c because it has no stored place. An unknown shared code
  // gives no card at all, not the full list.
  expect([ids(), ids('b'), ids('gone')]).toEqual([['c', 'a'], ['b'], []])
})

test.each([
  [['2', '1'], '', '首访|复访'],
  [['2', 'other'], '', '复访|其他'],
  [['other'], '线上看房', '其他-线上看房'],
])('a condition on %j and "%s" reads %s', (codes, otherContent, text) => {
  // Object.entries puts the keys 1 and 2 before other. The text follows this order and not that of
  // the taps, so 2, 1 reads 首访|复访.
  const names = { 1: '首访', 2: '复访', other: '其他' }
  const contentBodyList = Object.entries(names).map(([code, name]) => ({ code, name, value: 1 }))
  expect(chosenText({ contentBodyList }, codes, otherContent)).toBe(text)
})

const time = (fieldCode: string, ...values: string[]) => ({ fieldCode, values })
// Two different time fields are refused, but two conditions on the same field are accepted and
// give the range 3 to 4. A blank end makes a range invalid.
test.each([
  [[time('budget', '1', '2')], { reason: 'missing' }],
  [[time('follow_time', '1', '2'), time('last_event_time', '1', '2')], { reason: 'multiple' }],
  [[time('follow_time', '1', ' ')], { reason: 'invalid' }],
  [[time('follow_time', '1'), time('follow_time', '3', '4')], { valid: true, values: ['3', '4'] }],
  // Saved groups keep a relative time without its days.
  [[{ ...time('follow_time'), dynamicsTime: { timeType: 'LAST', variable: 30 } }], { valid: true }],
])('time condition for the data board %#', (conditions, result) =>
  expect(getQuantumTimeCondition(conditions)).toMatchObject(result),
)

test('a card can be removed before any order was stored', () => {
  const graphs = ['a', 'b', 'c'].map(id => ({ id, fieldCode: id, fieldName: id }))
  // With no stored entry to switch off, orderWithout needs the graphs to build an order in which b
  // is hidden.
  expect(offeredGraphs(graphs, orderWithout(graphs[1], [], graphs)).map(({ id }) => id)).toEqual(['a', 'c'])
})
