/*
 * Pins how two conditions of one field become one, and the form in which conditions are stored.
 * What a merge keeps depends on the format.
 */
import { describe, expect, it } from 'vitest'
import { mergeTempConditions, normalizeTempConditions } from './temp-condition'

describe('merging conditions', () => {
  // The two conditions spell their key differently, so each merge here also needs `fieldCodeOf` to
  // find the same code under both.
  const merge = (format: number | string, first: object, later: object) =>
    mergeTempConditions([
      { fieldCode: 'A', fieldFormat: format, ...first },
      { filedCode: 'A', fieldFormat: format, ...later },
    ])

  // Formats 1 and 5 take the later values, 2 joins both lists without repeating "y", and 4 and 6
  // have no case in `mergeInto`, so the first condition stays as it is. The text '2' must count as
  // the number.
  it.each([
    [1, ['y']],
    ['2', ['x', 'y', 'z']],
    [4, ['x', 'y']],
    [5, ['y']],
    [6, ['x', 'y']],
  ])('of format %j', (format, values) => {
    const later = format === '2' ? ['y', 'z'] : ['y']
    expect(merge(format, { values: ['x', 'y'] }, { values: later }).map(one => one.values)).toEqual([values])
  })

  it('takes the later operator of a text condition', () => {
    const [merged] = merge(3, { values: ['x'], operator: 'contains' }, { values: [], operator: 'is_empty' })
    expect(merged).toMatchObject({ values: [], operator: 'is_empty' })
  })

  // For format 2 the texts are split at "|" before they are joined, so "复访" isn't repeated. A
  // missing text on one side leaves none.
  it.each([
    [1, '首访', '复访', '复访'],
    [2, '首访', '复访', '首访|复访'],
    [2, '首访|复访', '复访', '首访|复访'],
    [2, '首访', undefined, undefined],
    [3, '包含“林”', '为空', '为空'],
    [6, '1 ~ 2', '3 ~ 4', '1 ~ 2'],
  ])('says what the merged condition of format %i holds: %s, %s', (format, first, later, text) => {
    const [merged] = merge(format, { descVal: first }, { descVal: later })
    expect(merged.descVal).toBe(text)
  })

  it('keeps the order, drops what has no code and shares nothing with its input', () => {
    const input = [
      { fieldCode: 'B', values: ['1'] },
      { values: ['2'] },
      null,
      { filedCode: 'A', values: ['3'] },
    ]
    const merged = mergeTempConditions(input)
    // The merge works on a JSON copy, so a change to its result must not reach `input`.
    merged[0].values!.push('new')
    expect(merged.map(one => one.fieldCode ?? one.filedCode)).toEqual(['B', 'A'])
    expect(input[0]!.values).toEqual(['1'])
    expect(mergeTempConditions('no list')).toEqual([])
  })
})

// The name comes from `filed` here, since `fieldName` is absent, and the format "6" becomes a
// number.
it('writes both spellings and keeps the other fields', () => {
  const stored = [{ filedCode: 'age', filed: '年龄', fieldFormat: '6', values: [20, 30], isChange: true }]
  expect(normalizeTempConditions(stored)).toEqual([
    {
      filedCode: 'age',
      fieldCode: 'age',
      filed: '年龄',
      field: '年龄',
      fieldName: '年龄',
      fieldFormat: 6,
      values: [20, 30],
      isChange: true,
    },
  ])
})
