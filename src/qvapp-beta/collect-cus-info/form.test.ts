import { expect, it } from 'vitest'
import type { PankeField } from '../utils/pankeField'
import { formProblem, groupFields } from './form'

const field = (fieldId: string, more: Partial<PankeField> = {}): PankeField => ({
  fieldId,
  title: fieldId,
  bizValueType: 3,
  ...more,
})

it.each([
  [false, ['tree'], ['unknown', 'must', 'may']],
  [true, [], ['unknown', 'tree', 'must', 'may']],
])(
  'sorts unfilled proposals, then required fields, to the front of the blank group (centre: %s)',
  (isCentre, check, blank) => {
    const unknown = field('unknown', {
      bizValueType: 1,
      options: [],
      valueStructs: [{ valueId: '9', value: '别墅', isOther: 0 }],
    })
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
  const list = [
    field('hidden', { required: 1 }),
    field('预算', { required: 1 }),
    field('关注点', { supportOther: 1, valueId: '1,OTHER', value: '学区,' }),
  ]
  expect(formProblem([{ id: 'g', title: '', list }], shown)).toEqual(problem)
})
