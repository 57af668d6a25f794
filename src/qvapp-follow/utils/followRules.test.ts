/*
 * Checks the small rules behind the follow list: permission codes, the way of a filter from page
 * query to conditions and back, quick date ranges, and the texts made from analysis data. The
 * functions run directly, and "today" is passed in where a range depends on it.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { quickRangeDays } from '@/components/picker/quickRanges'
import { formatExecutionRate, stripMarkdownFence, toAnalysisModels } from './followAnalysis'
import {
  chosenConditions,
  conditionsOfFilter,
  editableConditions,
  filterOfConditions,
  filterOfQuery,
  isFilterActive,
} from './followFilter'
import { verifyPermission } from './verifyPermission'

// The wildcard does not reach a code with an "@", and a bare "*" outside a list grants nothing.
it.each([
  [['a'], 'a', true],
  [['b'], 'a', false],
  [['*'], 'a', true],
  [['*'], 'a@b', false],
  [['a@b'], 'a@b', true],
  ['*', 'a', false],
  [['*'], undefined, false],
])('codes %j grant %s: %s', (codes, code, granted) => expect(verifyPermission(codes, code)).toBe(granted))

// Text that is no number gives no method, while "0" gives one. A lone start time stays in the
// filter but makes no condition.
it.each([
  [{ followMethod: 'abc' }, {}, []],
  [{ followMethod: '0' }, { followMethod: [0] }, ['followMethod']],
  [{ startTime: '2024-05-01 08:00:00' }, { startTime: '2024-05-01 08:00:00' }, []],
  [{ userIds: ' 7, ,8' }, { userIds: ['7', '8'] }, ['userIds']],
])('reads the page query %j', (query, filter, stored) => {
  expect(filterOfQuery(query)).toEqual(filter)
  expect(conditionsOfFilter(filterOfQuery(query)).map(({ fieldCode }) => fieldCode)).toEqual(stored)
})

it('carries a preset filter through the filter page, naming the consultants and widening to whole days', () => {
  const preset = {
    startTime: '2024-05-01 08:00:00',
    endTime: '2024-05-31 09:00:00',
    userIds: ['7', '9', '8'],
    followMethod: [0],
  }
  const rows = editableConditions(
    [
      { id: 7, name: '甲' },
      { id: 8, name: '乙' },
    ],
    conditionsOfFilter(preset),
  )
  // "9" is no consultant, so it gets the substitute name and keeps its place between the other
  // two.
  expect(rows.map(({ descVal }) => descVal)).toEqual([
    '2024-05-01 - 2024-05-31',
    '',
    '甲|其他跟进人|乙',
    '电话',
  ])
  expect(filterOfConditions(chosenConditions(rows))).toEqual({
    startTime: '2024-05-01 00:00:00',
    endTime: '2024-05-31 23:59:59',
    userIds: ['7', '9', '8'],
    followMethod: ['0'],
  })
})

it.each([
  [{ followFrequency: 0 }, true],
  [{ followFrequency: '', followType: [''], startTime: '' }, false],
])('filter %j is active: %s', (filter, active) => expect(isFilterActive(filter)).toBe(active))

// A week is seven days with today included, so May 10 goes back to May 4. Days that do not exist
// roll forward: February 31, 2025 becomes March 3, and February 29, 2023 becomes March 1.
it.each([
  ['week', '2024-05-10', '2024-05-04'],
  ['mouth', '2024-05-10', '2024-04-10'],
  ['mouth', '2025-03-31', '2025-03-03'],
  ['mouth', '2025-01-31', '2024-12-31'],
  ['year', '2024-05-10', '2023-05-10'],
  ['year', '2024-02-29', '2023-03-01'],
  ['today', '2024-05-10', '2024-05-10'],
] as const)('the quick range %s on %s starts on %s', (key, today, first) =>
  expect(quickRangeDays(key, dayjs(today))).toEqual([first, today]),
)

// 1 is still a fraction and gives 100%, while 1.5 is already a percentage.
it.each([
  [1, '100%'],
  [0.1234, '12.3%'],
  [1.5, '1.5%'],
  [45, '45%'],
  ['abc', '0%'],
  [null, '0%'],
])('writes the rate %s as %s', (rate, text) => expect(formatExecutionRate(rate)).toBe(text))

it.each([
  [' ```Markdown\n# 总结\n```', '# 总结'],
  ['```markdown\n```', ''],
  [null, ''],
])('unwraps the summary %j', (text, plain) => expect(stripMarkdownFence(text)).toBe(plain))

// A known name that holds null is passed over for the next one that holds a list. A missing status
// reads as 0.
it('finds models under any of the known names', () => {
  expect(
    toAnalysisModels({ speeds: null, items: [{ speedId: '1', name: '销讲', version: 'V1' }, null] }),
  ).toEqual([{ modelKey: '1', modelName: '销讲', modelVersion: 'V1', status: 0 }])
  expect(toAnalysisModels(null)).toEqual([])
})
