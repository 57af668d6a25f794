/*
 * Covers the pure functions behind the review form without mounting a page. Fields are built by a
 * small factory, grouped by groupFields, and then checked by formProblem or encoded by
 * encodeField. Two of the tests run for both the ordinary and the centre variant, since grouping
 * and encoding differ there.
 */
import { expect, it } from 'vitest'
import type { PankeField } from '../utils/pankeField'
import { encodeField, formProblem, groupFields } from './form'

/**
 * An editable field by default, whose title equals its id, so the expected messages can be read
 * from the id.
 */
const field = (fieldId: string, more: Partial<PankeField> = {}): PankeField => ({
  fieldId,
  title: fieldId,
  bizValueType: 3,
  manualModify: 1,
  ...more,
})

it.each([
  [false, ['tree'], ['unknown', 'must', 'may']],
  [true, [], ['unknown', 'tree', 'must', 'may']],
])(
  'sorts unfilled proposals, then required fields, to the front of the blank group (centre: %s)',
  (isCentre, check, blank) => {
    // The proposed id 9 matches none of the options, so the field counts as unanswered in both
    // variants.
    const unknown = field('unknown', {
      bizValueType: 1,
      options: [],
      valueStructs: [{ valueId: '9', value: '别墅', isOther: 0 }],
    })
    // The tree has a value, yet the centre variant still lists it as blank. "must" overtakes "may"
    // because it is required, and the null list has to become an empty group.
    const table = {
      checkList: [unknown, field('tree', { bizValueType: 8, value: '西湖区' })],
      emptyList: [field('may'), field('must', { required: 1 })],
      completeList: null,
    }
    expect(groupFields(table, isCentre).map(({ list }) => list.map(({ fieldId }) => fieldId))).toEqual([
      check,
      blank,
      [],
    ])
  },
)

it.each([
  [['预算', '关注点'], { rowId: 'g-item-1', text: '其他选项内容不能为空' }],
  [['预算'], { rowId: 'g-item-0', text: '预算不能为空' }],
  [[], undefined],
])('with %j shown names the first problem by its visible row', (shown, problem) => {
  // With both names shown, the hidden field takes no row number, so 预算 is row 0 and 关注点 row 1. The
  // value "学区," has nothing after the comma for OTHER, and this blank text is reported before the
  // missing 预算 although it stands lower.
  const list = [
    field('hidden', { required: 1 }),
    field('预算', { required: 1 }),
    field('关注点', { bizValueType: 2, supportOther: 1, valueId: '1,OTHER', value: '学区,' }),
  ]
  expect(formProblem([{ id: 'g', title: '', list }], shown)).toEqual(problem)
})

it.each([false, true])(
  'sends the choices that the AI has proposed, confirmed untouched (centre: %s)',
  isCentre => {
    const options = [{ valueId: 'b', value: '地铁' }]
    const aiRecall = 1
    // One proposal is a known option and the other the AI's own text; no edit is applied to either
    // before encoding.
    const proposed = { valueId: 'b', value: '地铁', isOther: 0 as const, aiRecall }
    const typed = { valueId: 'OTHER', value: '安静', isOther: 1 as const, aiRecall }
    const checkList = [
      field('several', { bizValueType: 2, options, valueStructs: [proposed, typed] }),
      field('one', { bizValueType: 1, options, valueStructs: [proposed] }),
    ]
    const sent = groupFields({ checkList }, isCentre)[0].list.map(one => encodeField(one, isCentre))
    // The own text goes out with an empty id instead of "OTHER", and aiRecall is gone from both
    // structures.
    const ownText = { valueId: '', value: '安静', isOther: 1 }
    const known = { valueId: 'b', value: '地铁', isOther: 0 }
    expect(sent.map(({ value, valueId, valueStructs }) => ({ value, valueId, valueStructs }))).toEqual([
      { value: '地铁,安静', valueId: 'b', valueStructs: [known, ownText] },
      { value: '地铁', valueId: 'b', valueStructs: [known] },
    ])
  },
)

it('asks for nothing that nobody can fill', () => {
  // Each field would be a problem if it could be edited: two are required and empty, the third has
  // chosen "OTHER" without a text.
  const list = [
    field('户籍', { required: 1, manualModify: 0 }),
    field('链接', { required: 1, bizValueType: 6 }),
    field('关注点', { bizValueType: 2, supportOther: 1, valueId: 'OTHER', manualModify: 0 }),
  ]
  const shown = list.map(({ fieldId }) => fieldId)
  expect(formProblem([{ id: 'g', title: '', list }], shown)).toBeUndefined()
})
