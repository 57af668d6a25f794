/*
 * Checks the editing of one field without rendering a popup. `entryOf` turns a stored field into
 * an entry, the test alters it as a user would, and `entryProblem` or `editedValue` judges the
 * result. Tree answers go through `treeValue` instead, and half-typed numbers through two plain
 * string helpers.
 */
import { describe, expect, it } from 'vitest'
import {
  editedValue,
  entryOf,
  entryProblem,
  isNumberSoFar,
  structsText,
  tidyNumber,
  treeValue,
} from './fieldEdit'
import type { PankeField } from './pankeField'

const field = (bizValueType: number, more: Partial<PankeField> = {}): PankeField => ({
  fieldId: '1',
  title: '首付',
  bizValueType,
  ...more,
})
const options = [
  { valueId: 'A1', value: '自住' },
  { valueId: 'OTHER', value: '其他' },
]

describe('what a field refuses', () => {
  const required = 1
  it.each([
    ['text', 3, { required }, { text: ' ' }, '输入内容不能为空'],
    ['text that may be empty', 3, {}, { text: '' }, ''],
    ['letters for a number', 7, {}, { text: '80万' }, '请输入正整数或两位小数'],
    ['a number that ends in its point', 7, {}, { text: '80.' }, '请输入正整数或两位小数'],
    ['an emptied number', 7, {}, { text: '' }, ''],
    ['no choice', 1, { required, options }, {}, '至少选择一个选项'],
    ['no time', 5, { required }, { time: '' }, '请选择时间'],
  ])('%s', (_, type, more, typed, problem) => {
    // The typed part is laid over the entry of the stored field, so a row names only what the user
    // changed.
    const one = field(type, more)
    expect(entryProblem(one, { ...entryOf(one), ...typed })).toBe(problem)
  })

  it('the other choice without its text, whatever the case of its id', () => {
    // Stored as `other` but offered as `OTHER`: the two must match for the option to be ticked,
    // and only a ticked one is refused for lacking text.
    const one = field(2, { options, valueId: 'other' })
    expect(entryProblem(one, entryOf(one))).toBe('请输入其他的内容')
  })
})

it('keeps what was typed for the other choice, stored without structures, when another option is ticked', () => {
  const one = field(2, { options, value: '自住,给父母', valueId: 'A1,OTHER' })
  // `optionsToEdit` puts the other choice after the field's own options, which this destructuring
  // relies on.
  const [first, other] = entryOf(one).options
  const entry = { ...entryOf(one), options: [{ ...first, checked: false }, other] }
  expect(editedValue(one, entry)).toMatchObject({ value: '给父母', valueId: 'other' })
})

it('hands on the other choice by its text', () => {
  const one = field(2, {
    options,
    valueId: 'a1,other',
    valueStructs: [{ valueId: '', value: '给父母', isOther: 1 }],
  })
  const edited = editedValue(one, entryOf(one))
  // `a1` comes back as `A1`, since a ticked option hands on the id it is offered with. The other
  // choice goes out as `other`.
  expect(edited).toMatchObject({ value: '自住,给父母', valueId: 'A1,other' })
  expect(structsText(edited.valueStructs)).toBe('自住,其他-给父母')
})

it('hands on what the field does not offer', () => {
  const valueStructs = [
    { valueId: 'B7', value: '改善', isOther: 0 as const },
    { valueId: '', value: '云栖府、江南里', isOther: 1 as const },
  ]
  // Only 自住 is offered, so B7 gets a ticked option of its own, and the stored text alone brings up
  // the other choice.
  const one = field(2, { options: options.slice(0, 1), valueId: 'B7,other', valueStructs })
  expect(editedValue(one, entryOf(one))).toMatchObject({ value: '改善,云栖府、江南里', valueId: 'B7,other' })
})

it('names a leaf by the ids above it, and one that the tree lacks by none', () => {
  const selectors = [{ id: 1 }, { id: 2, parentId: 1 }, { id: 3, parentId: 2 }]
  const leaves = [3, 9].map(id => ({ id, value: `v${id}` }))
  // Leaf 3 climbs over 2 to 1. Leaf 9 is neither in the tree nor in a stored answer, so its id is
  // empty and the join ends in a comma; its text falls back to `v9`.
  expect(treeValue(field(9, { selectors }), leaves, ['三'])).toMatchObject({
    valueId: '1/2/3,',
    value: '三,v9',
  })
  // Type 8 takes one leaf, so the second is dropped.
  expect(treeValue(field(8, { selectors }), leaves)).toMatchObject({ valueId: '1/2/3', value: 'v3' })
  // Without selectors there is nothing to climb, and the ids stay as they are.
  expect(treeValue(field(9), leaves).valueId).toBe('3,9')
})

it('tidies a number while it is typed', () => {
  expect(['', '0', '12', '12.', '12.5', '012', '-1', '1.234'].map(isNumberSoFar)).toEqual([
    ...[true, true, true, true, true],
    ...[false, false, false],
  ])
  // The sign goes first, then the decimals are cut, not rounded: `1.239` would give `1.23` too.
  expect(tidyNumber('-1.234')).toBe('1.23')
})
