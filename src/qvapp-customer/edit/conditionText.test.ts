/*
 * Checks the texts that people read for filter conditions: option names, days or relative times,
 * and short descriptions by field format. The last test covers the helpers of `text-filter`, which
 * clean names and settle operators before such texts are made.
 */
import { expect, test } from 'vitest'
import { conditionDescription, conditionOptionLabel, dateConditionLabel } from './conditionText'
import { cleanDisplayText, normalizeOperator } from './text-filter'

/**
 * Sits one level down, so its name is found only if the search goes into children.
 */
const leaf = { value: 'xh', name: '西湖区' }
const fields = [
  {
    filedCode: 'area',
    filedName: '居住区域',
    fieldFormat: 2,
    values: [{ value: 'g', name: '主城区', children: [leaf] }],
  },
]

test('options by their names, whatever is not known as it is', () => {
  // The 9 has no option and shows itself, as a number too.
  expect(conditionOptionLabel('area', ['xh', 'other', 9], fields, '城外')).toBe('西湖区、其他-城外、9')
  expect(conditionOptionLabel('gone', 'xh', fields)).toBe('xh')
})

// The format may be a number or text. A rule wins over stored days, and `descVal` over values, so
// "a" is not shown.
test.each([
  [{ fieldFormat: 6, values: ['1', '3'] }, '1 ~ 3'],
  [{ fieldFormat: '3', operator: 'is_empty', values: [] }, '为空'],
  [{ fieldFormat: 5, values: ['2020-03-01 00:00:00', '2020-03-09 23:59:59'] }, '03/01 - 03/09'],
  [{ fieldFormat: 5, values: ['2020-03-01'], dynamicsTime: { timeType: 'LAST', variable: 7 } }, '过去7天'],
  [{ fieldFormat: 2, values: ['a'], descVal: 'A级|B级' }, 'A级、B级'],
  [{ fieldFormat: 7, values: [92] }, '92'],
])('%j reads %s', (condition, text) => expect(conditionDescription(condition)).toBe(text))

test('days, or the rule that they follow', () => {
  const values = ['2025-03-01 00:00:00', '2025-03-31 23:59:59']
  expect(dateConditionLabel('t', { values }, values)).toBe('2025-03-01 至 2025-03-31')
  expect(dateConditionLabel('t', { values, dynamicsTime: { timeType: 'TODAY' } })).toBe('今天')
})

test('names from other systems, and operators that nobody knows', () => {
  // Encoded twice, with a backslash and an "n" as two characters; these and the space after them
  // end up as one space. "100%" can't be decoded and has to come back unchanged.
  const twice = encodeURIComponent(encodeURIComponent('许诺\\n 一组'))
  expect([twice, '100%', ' a\r\n b ', null].map(cleanDisplayText)).toEqual(['许诺 一组', '100%', 'a b', ''])
  // An unknown operator counts as "contains" if there is a keyword, otherwise as none.
  expect([
    normalizeOperator('like', ['林']),
    normalizeOperator('like', []),
    normalizeOperator('is_empty'),
  ]).toEqual(['contains', '', 'is_empty'])
})
