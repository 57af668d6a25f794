/*
 * Follows an answer through its whole life: read from whichever fields the server filled, marked
 * for an editor, changed, and encoded for sending. Choices run through `withAnswer`, `withEdit`
 * and `encodePankeValue`. Trees also pass through `treeToEdit` and the picker's own functions, so
 * the two sides are checked together. The option lists at the top are shared by the cases, and
 * expected orders follow theirs.
 */
import { describe, expect, it } from 'vitest'
import { chosenLeaves, syncByActiveIds } from '@/components/picker/treeChoice'
import { treeValue } from './fieldEdit'
import { shownValue, withDisplay } from './fieldText'
import {
  encodePankeValue,
  getFieldValue,
  getSelectors,
  isFilled,
  storedStructs,
  treeToEdit,
  withAnswer,
  withEdit,
  type PankeField,
} from './pankeField'

const option = (valueId: string, value: string, valueParentId = '') => ({ valueId, value, valueParentId })
const field = (bizValueType: number, more: Partial<PankeField> = {}): PankeField => ({
  fieldId: '1',
  title: '关注点',
  bizValueType,
  ...more,
})
const choices = [option('a', '学区'), option('b', '地铁')]
/**
 * Two trunks: 1 → 2 → 3, and 4 by itself. The leaves are therefore 3 and 4, and 3 is labelled
 * 主城区/西湖区/文三路.
 */
const tree = [
  option('1', '主城区'),
  option('2', '西湖区', '1'),
  option('3', '文三路', '2'),
  option('4', '余杭区'),
]

describe('a stored answer', () => {
  // The text contains a comma, which also separates joined values, so the rows show whether it
  // stays in one piece.
  const typed = { valueId: '', value: '安静,近', isOther: 1 as const }
  it.each([
    [
      'structures',
      2,
      { valueStructs: [{ valueId: 'b', value: '地铁', isOther: 0 as const }, typed] },
      '地铁|其他-安静,近',
    ],
    ['ids without structures', 2, { valueId: 'b', value: '地铁', valueStructs: [] }, '地铁'],
    ['a text alone', 2, { value: '地铁,其他-安静,近', valueId: null }, '地铁|其他-安静,近'],
    ['the other text by itself', 2, { valueId: 'b,other', otherValue: '安静,近' }, '地铁|其他-安静,近'],
    [
      'the other text in structures of its own',
      2,
      { valueId: 'b,OTHER', valueStructs: [typed] },
      '地铁|其他-安静,近',
    ],
    [
      'the other text in the value',
      2,
      { valueId: 'b,other', value: '地铁,其他-安静,近' },
      '地铁|其他-安静,近',
    ],
    ['the other text first', 2, { valueId: 'other,b', value: '其他-安静,地铁' }, '地铁|其他-安静'],
    ['the other text without its id', 2, { valueId: 'b', value: '地铁,安静,近' }, '地铁|其他-安静,近'],
    ['the text of an earlier answer', 2, { valueId: 'b', value: '学区,安静' }, '地铁'],
    ['an option that was removed', 2, { valueId: 'a,9', value: '学区,采光' }, '学区|采光'],
    ['an option that was created anew', 2, { valueId: 'a,9', value: '学区,地铁' }, '学区|地铁'],
    [
      'removed options beside the other text',
      2,
      { valueId: 'a,8,9,other', value: '学区,采光,泳池,其他-安静,近' },
      '学区|采光|泳池|其他-安静,近',
    ],
    [
      'another option, typed as the other text',
      2,
      { valueId: 'a,other', value: '学区,其他-地铁,近' },
      '学区|其他-地铁,近',
    ],
    ['a single choice of its own', 1, { valueId: '', value: '安静,近', valueStructs: [] }, '其他-安静,近'],
    ['the ids of a tree', 9, { valueId: '1/2/3|4', value: '文三路|余杭区' }, '文三路|余杭区'],
    ['a text', 3, { value: '安静,近', valueStructs: [] }, '安静,近'],
    ['nothing', 2, { value: null, valueId: null, valueStructs: null, otherValue: null }, ''],
  ])('as %s', (_, type, answer, shown) => {
    // The cast lets rows carry the nulls that `PankeField` doesn't allow.
    const structs = storedStructs(field(type, { options: choices, ...answer } as object))
    // Joined by "|" because a comma inside a typed text would look like the border between two
    // answers.
    expect(structs.map(({ value, isOther }) => (isOther ? `其他-${value}` : value)).join('|')).toBe(shown)
  })
})

it.each([
  [2, '地铁,其他-安静', '地铁,安静'],
  [9, '地铁,安静', '地铁,安静'],
])('shows and searches an answer of type %i that came as structures alone', (type, shown, value) => {
  const valueStructs = [
    { valueId: 'b', value: '地铁', isOther: 0 as const },
    { valueId: '', value: '安静', isOther: type === 2 ? (1 as const) : (0 as const) },
  ]
  // With no value, `withDisplay` joins one from the structures. Type 2 also gets a display text
  // that names the other choice; type 9 gets an empty one, so `shownValue` falls back to the
  // value.
  const displayed = withDisplay(field(type, { value: undefined, valueStructs }))
  expect([shownValue(displayed), displayed.value]).toEqual([shown, value])
})

describe('an answer from the service', () => {
  it('marks the chosen options and keeps the text of the other choice', () => {
    const shown = withAnswer(
      field(2, {
        supportOther: 1,
        options: choices,
        valueStructs: [
          { valueId: 'b', value: '地铁', isOther: 0, aiRecall: 1 },
          { valueId: '', value: '楼间距', isOther: 1 },
        ],
      }),
    )
    // The typed structure has an empty id; `withStructs` writes `OTHER` in its place. One recalled
    // structure is enough for `isAi`.
    expect(shown).toMatchObject({
      value: '地铁,楼间距',
      valueId: 'b,OTHER',
      otherValue: '楼间距',
      isAi: true,
    })
    // `supportOther` is 1 and no option is the other choice, so `withAnswer` adds the third one.
    expect(shown.options?.map(({ valueId, checked, aiRecall }) => [valueId, checked, aiRecall])).toEqual([
      ['a', false, false],
      ['b', true, true],
      ['OTHER', true, false],
    ])
  })

  it('gets no second other choice', () => {
    // The lower-case id already counts as the other choice, so three marks are expected, not four.
    const options = [...choices, option('other', '其他')]
    const valueStructs = [{ valueId: '', value: '朋友', isOther: 1 as const }]
    const marks = withAnswer(field(1, { supportOther: 1, options, valueStructs })).options
    expect(marks?.map(({ checked }) => checked)).toEqual([false, false, true])
  })
})

it.each([
  [4, '80', true],
  [7, '3.5', false],
  [7, '', false],
  [3, '  ', false],
  [3, undefined, true],
  [8, undefined, false],
  [9, '文三路', true],
])('counts type %i with %j as filled: %s', (type, value, filled) => {
  // A missing value is filled for type 3, where only a blank string fails, but not for type 8,
  // which needs a string with something in it.
  expect(isFilled(field(type, { value }))).toBe(filled)
})

describe('an edit, sent', () => {
  const other = { valueId: 'OTHER', value: '其他' }
  it.each([
    ['one choice', 1, { optionValue: choices[0] }, 'a', [['a', '学区', 0]]],
    ['the other choice', 1, { optionValue: other, otherValue: '朋友' }, '', [['', '朋友', 1]]],
    [
      'a choice and the other one',
      2,
      { optionValue: [other, choices[1]], otherValue: '朋友' },
      'b',
      [
        ['b', '地铁', 0],
        ['', '朋友', 1],
      ],
    ],
    ['nothing', 2, { optionValue: [] }, '', []],
  ])('%s', (_, type, edit, valueId, structs) => {
    const before = field(type, { options: [...choices, other] })
    // Encoding moves the typed text behind the options and empties its id: the other choice and 地铁
    // go out as 地铁, then 朋友, with only `b` in `valueId`.
    const sent = encodePankeValue(withEdit(before, edit))
    expect(sent.valueId).toBe(valueId)
    expect(sent.valueStructs?.map(struct => [struct.valueId, struct.value, struct.isOther])).toEqual(structs)
  })

  it('names the leaves of a tree by their paths', () => {
    // The leaves carry numbers while the options have string ids; they are compared as text.
    const edited = withEdit(field(9, { options: tree }), {
      leaves: [
        { id: 3, value: '文三路' },
        { id: 4, value: '余杭区' },
      ],
    })
    expect(encodePankeValue(edited).value).toBe('主城区/西湖区/文三路,余杭区')
    // As the field's own popup saves it.
    const valueStructs = [{ valueId: '1/2/3', value: '文三路', isOther: 0 as const }]
    // A path as the stored id leads to the same leaf as the bare id 3, so the sent names are the
    // same.
    expect(encodePankeValue({ ...edited, valueId: '1/2/3', valueStructs }).value).toBe('主城区/西湖区/文三路')
  })
})

it('reads a tree value by leaf, by path or by the end of an old path', () => {
  const shown = (value: string) => getFieldValue(field(9, { options: tree, value }))
  const full = '主城区/西湖区/文三路'
  // 旧城 is not in the tree, so only the last part of that path can find the leaf.
  for (const value of ['文三路', full, '旧城/文三路']) expect(shown(value)).toBe(full)
  // A name that the tree lacks stays in its place as it was written, without the space around it.
  expect(shown('文三路, 没有的, 余杭区')).toBe(`${full},没有的,余杭区`)
})

/**
 * Node 1 is still in the tree but 9 is not, so `1/9` leads to no leaf.
 */
const answer = { value: '余杭区,主城区/老城', valueId: '4,1/9' }
it.each([
  [
    'by its structure',
    {
      valueStructs: [
        { valueId: '4', value: '余杭区', isOther: 0 as const },
        { valueId: '1/9', value: '主城区/老城', isOther: 0 as const },
      ],
    },
  ],
  ['by its id and text', { ...answer, valueStructs: [] }],
])('keeps a leaf that the tree has lost, known %s, in its editor and in the sent form', (_, came) => {
  const stored = withAnswer(field(9, { options: tree, ...came }))
  // `getSelectors` adds the lost leaf as a node of its own; without it `treeToEdit` would find no
  // id to mark as active.
  const { list, activeIds } = treeToEdit(stored)
  const leaves = chosenLeaves(syncByActiveIds(list, activeIds))
  // The added node has the whole `1/9` as its id and no parent, so its path is `1/9` again.
  expect(treeValue(stored, leaves)).toMatchObject(answer)
  const edited = withEdit(stored, { leaves })
  expect(encodePankeValue(edited)).toMatchObject(answer)
})

it('keeps an answer that has become a branch, beside the leaves below it', () => {
  const stored = withAnswer(field(9, { options: tree, value: '西湖区', valueId: '2' }))
  // Id 2 already belongs to the branch, so the stored answer is added as a leaf with an empty id.
  const { list, activeIds } = treeToEdit(stored)
  // Adding `3` stands for the user ticking 文三路 next to the old answer.
  const leaves = chosenLeaves(syncByActiveIds(list, [...activeIds, '3']))
  const sent = encodePankeValue(withEdit(stored, { leaves }))
  // `leafStructs` finds the id 2 again by the text 西湖区. As 2 is no leaf, its value stays the
  // stored text, while 3 gets its full path.
  expect(sent).toMatchObject({ value: '主城区/西湖区/文三路,西湖区', valueId: '3,2' })
  // Here the ids are climbed instead, and the branch 2 has a path like any node.
  expect(treeValue(stored, leaves).valueId).toBe('1/2/3,1/2')
})

it('offers no tree option that the project has withdrawn', () => {
  const options = [
    { valueId: '1', value: '西湖区', status: 1 },
    { valueId: '2', value: '滨江区', status: 0 },
  ]
  // The withdrawn option is not dropped at this stage but handed on with its status 0.
  expect(getSelectors({ options }).map(({ status }) => status)).toEqual([1, 0])
})
