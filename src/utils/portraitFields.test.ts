/*
 * Checks how stored tags become answers in form fields and how those answers are read back,
 * checked, combined and turned into tags again. Fields are built with `normalizeField`, filled
 * from tags, and then compared by value, by text or by problem message. The constants at the top
 * are shared by several tests, which works because filling and tapping return new fields and leave
 * their input as it was.
 */
import { expect, test } from 'vitest'
import {
  applyCustomerTagsToPortrait,
  buildTags,
  buildTreeOptions,
  changedTags,
  getFieldValue,
  normalizeField,
  selectOption,
  validatePortraitFields,
  withEntered,
  type FieldConfig,
} from './portraitFields'

/**
 * Ids are the positions, so 学 is 0, 房 is 1 and 车 is 2; the fields hold them as texts, and the zero
 * id has to count as a choice.
 */
const selectors = (names: string) => [...names].map((name, index) => ({ id: index, value: `v${name}`, name }))
/**
 * `parentId` is a text once and a number elsewhere, since parents are matched as text. No option
 * has id 9, which makes 丁 an orphan.
 */
const tree = [
  { id: 1, name: '甲', value: 'a' },
  { id: 2, parentId: '1', name: '乙', value: 'b', status: 0 },
  { id: 3, parentId: 2, name: '丙', value: 'c' },
  { id: 4, parentId: 9, name: '丁', value: 'd' },
]
const field = (fieldFormat: number, more: FieldConfig = {}) =>
  normalizeField({ fieldName: '关注点', fieldFormat, selectors: selectors('学房车'), ...more })
/**
 * The blanks and the full-width colon rule out an exact match with 关注点, so the tag is found only
 * by its simplified name.
 */
const withTag = (fieldFormat: number, tagValue: string, more?: FieldConfig) =>
  applyCustomerTagsToPortrait([field(fieldFormat, more)], [{ tagName: ' 关注 点：', tagValue }])[0]

test('an option tree keeps orphans as roots and loses nobody to a circle', () => {
  const roots = buildTreeOptions(tree, true)
  expect(roots.map(node => node.value)).toEqual(['a', 'd', 'other'])
  expect([roots[0].status, roots[0].children[0].status]).toEqual([1, 0])
  const leaves = field(9, { selectors: tree, supportOther: 1 }).options
  expect(leaves.map(leaf => leaf.label)).toEqual(['甲/乙/丙', '丁', '其他'])
  // Each names the other as parent. Neither gets one, so both end up as roots and stay selectable
  // as leaves.
  const circle = [
    { id: 1, parentId: 2, name: '甲' },
    { id: 2, parentId: 1, name: '乙' },
  ]
  expect(field(8, { selectors: circle }).options).toHaveLength(2)
})

// Each row holds the format, the stored text, the expected value, the text read back and extra
// configuration. Without `supportOther`, an unknown text becomes an option whose id is the text
// itself; with it, the text goes to `other`.
test.each<[number, string, unknown, string, FieldConfig?]>([
  [1, '房', '1', '房'],
  [1, '别墅', '别墅', '别墅'],
  [1, '其他-云栖府、其他-江南里', 'other', '云栖府、江南里', { supportOther: true }],
  [1, '别墅', 'other', '别墅', { supportOther: true }],
  [2, '学, 车', ['0', '2'], '学,车'],
  [2, 'v学、房、学', ['0', '1'], '学,房'],
  [2, '学,安静,其他-近', ['0', 'other'], '学,安静,近', { supportOther: '1' }],
  [2, '学、云栖府、江南里', ['0', '云栖府、江南里'], '学,云栖府、江南里'],
  [2, '学,云栖府；江南里', ['0', '云栖府；江南里'], '学,云栖府；江南里'],
  [2, '学，车', ['0', '2'], '学,车', { supportOther: true }],
  [2, '学,安静，车', ['0', 'other'], '学,安静，车', { supportOther: true }],
  [2, '学、其他-安静、车', ['0', 'other'], '学,安静、车', { supportOther: true }],
  [2, '房、车', ['1'], '房、车', { selectors: [{ id: 1, name: '房、车', value: 'x' }] }],
  [2, '其他-外地', ['1'], '其他-外地', { selectors: [{ id: 1, name: '其他-外地' }], supportOther: true }],
  [3, ' 三口之家 ', '三口之家', '三口之家'],
  [4, '0', '0', '0'],
  [6, '80～120', ['80', '120'], '80~120'],
  [6, '~120', ['', '120'], '~120'],
  [8, '甲/乙/丙', '3', '甲/乙/丙', { selectors: tree }],
  [9, '丙,戊', ['3', '戊'], '甲/乙/丙,戊', { selectors: tree }],
  [9, '丙,丁', ['3', '4'], '甲/乙/丙,丁', { selectors: tree }],
  [9, '丁,甲/乙/丙', ['4', '3'], '丁,甲/乙/丙', { selectors: tree }],
  [9, '丁，甲/乙/丙', ['4', '3'], '丁,甲/乙/丙', { selectors: tree }],
  [9, '旧名/丙,甲/丁', ['3', '甲/丁'], '甲/乙/丙,甲/丁', { selectors: tree }],
])('format %i takes "%s"', (format, tag, value, text, more) => {
  const filled = withTag(format, tag, more)
  expect(filled.value).toEqual(value)
  expect(getFieldValue(filled)).toBe(text)
  expect(validatePortraitFields([filled])).toBeUndefined()
})

test('gives each of two fields that differ in a colon its own tag', () => {
  const fields = ['备注', '备注：'].map(fieldName => field(3, { fieldName }))
  const valuesOf = (...tags: string[]) =>
    applyCustomerTagsToPortrait(
      fields,
      tags.map(tagName => ({ tagName, tagValue: `${tagName}的内容` })),
    ).map(getFieldValue)
  expect(valuesOf('备注', '备注：')).toEqual(['备注的内容', '备注：的内容'])
  // 备注 is the exact name of the first field, so the second may not borrow that tag although both
  // names simplify to the same key.
  expect(valuesOf('备注')).toEqual(['备注的内容', ''])
})

test('taps choose, clear, and take the other text with them', () => {
  const tap = (from: ReturnType<typeof field>, id: string) => ({
    ...from,
    ...selectOption(from, id),
  })
  const one = tap(field(1, { supportOther: 1 }), 'other')
  expect(one).toMatchObject({ value: 'other', showOtherInput: true })
  // The field isn't required, yet a chosen 其他 without text is still a problem.
  expect(validatePortraitFields([one])?.message).toBe('请填写关注点的其他内容')
  expect(tap({ ...one, otherValue: '安静' }, '0')).toMatchObject({
    value: '0',
    otherValue: '',
    showOtherInput: false,
  })
  // The second tap on a chosen single option clears it, leaving an empty text.
  expect(tap(tap(one, '0'), '0').value).toBe('')

  const many = { ...tap(tap(field(2, { supportOther: 1 }), '2'), 'other'), otherValue: '近' }
  expect(getFieldValue(many)).toBe('车,近')
  expect(tap(many, '2')).toMatchObject({ value: ['other'], otherValue: '近' })
  expect(tap(many, 'other')).toMatchObject({ value: ['2'], otherValue: '', showOtherInput: false })
})

test('a typed text that is stored already is added once', () => {
  const typed = (text: string) => withTag(2, text, { supportOther: 1 })
  // 近江 is in both typed texts and appears once; typed text comes after the labels, whatever order
  // the ids were united in.
  expect(getFieldValue(withEntered(typed('学,近江'), typed('房,近江,安静')))).toBe('学,房,近江,安静')
})

test('required fields are asked for, a range with both ends', () => {
  const required = (format: number, value?: unknown) => {
    // `normalizeField` overwrites `required` from the configuration with its own default of 0, so
    // it is set on the finished field.
    const asked = { ...field(format), required: 1 }
    return validatePortraitFields([value === undefined ? asked : { ...asked, value }])?.message
  }
  // The half range reads as "80~", which isn't empty, so it passes the first check and fails the
  // one for both ends. A number 0 counts as an answer.
  expect([required(2), required(6), required(6, ['80', '']), required(4, 0)]).toEqual([
    '关注点为必填项',
    '关注点为必填项',
    '请完善关注点范围',
    undefined,
  ])
})

test('only what was changed counts as changed, an emptied field with an empty text', () => {
  const fields = ['甲', '乙', '丙', '丁'].map(fieldName => field(2, { fieldName }))
  const loaded = [
    { tagName: '甲', tagValue: '学、房' },
    { tagName: '乙', tagValue: '车' },
    { tagName: '丁', tagValue: '不再提供的选项' },
  ]
  const [first, second, third, fourth] = applyCustomerTagsToPortrait(fields, loaded)
  const now = [first, { ...second, value: [] }, { ...third, value: ['0'] }, fourth]
  // 甲 is absent because "学、房" is read the same way on both sides before comparing, and 丁 because
  // its removed option keeps its text.
  expect(changedTags(now, loaded)).toEqual([
    { tagName: '乙', tagValue: '' },
    { tagName: '丙', tagValue: '学' },
  ])
  // For a new customer the emptied 乙 is left out instead of being sent with an empty text.
  expect(buildTags(now).map(tag => tag.tagName)).toEqual(['甲', '丙', '丁'])
})
