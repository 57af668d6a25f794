/*
 * Checks what the edit form sends for a customer, either as a plain save or as a merge into
 * another customer. A record is turned into a loaded form and loaded tags, the edited state is
 * laid beside them, and the bodies are built from the difference. The tests vary one part of the
 * shared `edited` object by spreading it, so the object itself must stay unchanged.
 */
import { expect, test } from 'vitest'
import { applyCustomerTagsToPortrait, normalizeField } from '@/utils/portraitFields'
import { baseFormOf, mergeBody, ownerNameOf, tagsOf, updateBody } from './editRecord'

/**
 * The untidy values are intended: the name has spaces, the level is in lower case, and the time of
 * stage 2 stands only among the tags, from where `baseFormOf` takes it by its label.
 */
const record = {
  vorId: '1',
  cusName: ' 林晓 ',
  intentLevel: 'a',
  dealStatus: 2,
  reserveTime: '2025-03-01 10:00:00',
  tagClassList: [
    { name: '', tags: [{ fieldId: '1', tagName: '关注点', tagValue: '学区、三房' }] },
    { name: '', tags: [{ fieldId: '2', tagName: '认购时间', tagValue: '2025-03-08 10:00:00' }] },
  ],
}
/**
 * The ids are the positions, so a field value of ['1'] means 三房.
 */
const options = ['学区', '三房'].map((name, id) => ({ id, name, value: name }))
const field = (fieldName: string, value: string[]) => ({
  ...normalizeField({ fieldName, fieldFormat: 2, selectors: options }),
  value,
})
const loadedForm = baseFormOf(record)
/**
 * The three fields cover the three outcomes: 关注点 was loaded with a value and is empty now, 户型 was
 * not loaded and has one now, and 预算 is empty before and after, so it is left out.
 */
const edited = {
  vorId: '1',
  newPhone: '13812346620',
  internationalAreaCode: '0086',
  form: loadedForm,
  loadedForm,
  fields: [field('关注点', []), field('户型', ['1']), field('预算', [])],
  loadedTags: tagsOf(record),
}

test('a save sends what is set and what was emptied, nothing else', () => {
  // `signTime` is empty because stage 3 lies above the deal status 2 and the loaded form has no
  // time for it.
  expect(updateBody(edited)).toEqual({
    vorId: '1',
    newPhone: '13812346620',
    internationalAreaCode: '0086',
    cusName: '林晓',
    intentLevel: 'A',
    dealStatus: '2',
    reserveTime: '2025-03-01 10:00:00',
    subscribeTime: '2025-03-08 10:00:00',
    signTime: '',
    tags: [
      { tagName: '关注点', tagValue: '' },
      { tagName: '户型', tagValue: '三房' },
    ],
  })
})

test('a field that nobody touched is saved whole where the form can show only a part of it', () => {
  const config = [
    { fieldName: '关注点', fieldFormat: 2, selectors: options },
    { fieldName: '户型', fieldFormat: 2, selectors: options },
    { fieldName: '预算', fieldFormat: 6 },
    { fieldName: '面积', fieldFormat: 6 },
  ]
  const loadedTags = [
    { tagName: '关注点', tagValue: '学区、不再提供的选项' },
    { tagName: '户型', tagValue: '学区、三房' },
    { tagName: '预算', tagValue: '300-400' },
    { tagName: '面积', tagValue: '80～120' },
  ]
  const fields = applyCustomerTagsToPortrait(
    config.map(one => normalizeField(one)),
    loadedTags,
  )
  // An option that is no longer offered survives as long as the field is untouched. Choices go out
  // joined by commas, whereas ranges keep the separator with which they were loaded.
  expect(updateBody({ ...edited, fields, loadedTags }).tags).toEqual([
    { tagName: '关注点', tagValue: '学区,不再提供的选项' },
    { tagName: '户型', tagValue: '学区,三房' },
    { tagName: '预算', tagValue: '300-400' },
    { tagName: '面积', tagValue: '80～120' },
  ])
  // Once the choice differs from the loaded one, only what is chosen now counts, and the option no
  // longer offered is dropped.
  const [touched] = updateBody({ ...edited, fields: [{ ...fields[0], value: ['1'] }], loadedTags }).tags
  expect(touched).toEqual({ tagName: '关注点', tagValue: '三房' })
})

test('a stage that is taken back takes its time along', () => {
  // The status falls from 2 to 1. As it differs from the loaded one, times of stages above 1 are
  // emptied, while the time of stage 1 itself stays.
  const { reserveTime, subscribeTime } = updateBody({ ...edited, form: { ...loadedForm, dealStatus: '1' } })
  expect([reserveTime, subscribeTime]).toEqual(['2025-03-01 10:00:00', ''])
})

test('a time of a stage that was chosen and taken back stays as it was', () => {
  const signTime = '2025-04-01 10:00:00'
  // The status is 2 before and after, so the time of stage 3 comes from the loaded form: a date
  // that stands only in the form is discarded, a loaded one is kept.
  expect(updateBody({ ...edited, form: { ...loadedForm, signTime } }).signTime).toBe('')
  const stored = { ...loadedForm, signTime }
  expect(updateBody({ ...edited, form: stored, loadedForm: stored }).signTime).toBe(signTime)
})

test('a merge keeps the data of the other customer and brings only what was changed', () => {
  // Status 0 has reached no stage, so even the stored `signTime` of this target is sent empty.
  const target = { vorId: '2', cusName: '陈屿', dealStatus: 0, signTime: '2025-01-01 00:00:00' }
  expect(mergeBody({ ...edited, form: { ...loadedForm, cusName: '改名' } }, target)).toMatchObject({
    vorId: '2',
    delVorId: '1',
    cusName: '陈屿',
    dealStatus: '0',
    signTime: '',
    newPhone: '13812346620',
    tags: [
      { tagName: '关注点', tagValue: '' },
      { tagName: '户型', tagValue: '三房' },
    ],
  })
  // Only a target without a name takes over the name of the customer that is merged into it.
  expect(mergeBody(edited, { vorId: '2' }).cusName).toBe('林晓')
})

// `loaded` and `entered` are this customer's value before and after editing, `theirs` is the value
// of the other one. An empty `sent` means that the field is left out, [''] that it goes out empty.
// Formats with several choices append: 学区、三房 and an added 交付时间 give 学区,三房,交付时间, without a second
// 三房. Formats with a single value replace theirs, but emptying a field here does not clear what
// the other customer has.
test.each<
  [kind: string, format: number, loaded: string, entered: string, theirs: string | null, sent: string[]]
>([
  ['several choices', 2, '三房', '三房,交付时间', '学区、三房', ['学区,三房,交付时间']],
  ['removed options', 2, '旧楼', '旧楼,交付时间', '学区、老盘', ['学区,老盘,旧楼,交付时间']],
  ['emptied choices', 2, '三房', '', '学区、三房', []],
  ['choices emptied on both sides', 2, '三房', '', null, ['']],
  ['choices taken back again', 2, '三房', '三房', '学区', []],
  ['several leaves', 9, '', '近郊/余杭', '主城/西湖', ['主城/西湖,近郊/余杭']],
  ['one choice', 1, '三房', '学区', '交付时间', ['学区']],
  ['an emptied leaf', 8, '近郊/余杭', '', '主城/西湖', []],
  ['a text', 3, '', '周末来', '喜欢安静', ['周末来']],
  ['an emptied text', 3, '周末来', '', '喜欢安静', []],
  ['a range', 6, '80~120', '80~140', '100～200', ['80~140']],
  ['an emptied range', 6, '80~120', '', '100～200', []],
])('a merge adds to what the other customer has: %s', (_, fieldFormat, loaded, entered, theirs, sent) => {
  const tags = (tagValue: string | null) => [{ fieldId: '1', tagName: '关注点', tagValue }]
  const flat = ['学区', '三房', '交付时间'].map((name, id) => ({ id, name }))
  // Two parents with one child each: 西湖 has the id 01 under 主城, 余杭 the id 11 under 近郊. Tags name a
  // leaf by its path, such as 近郊/余杭.
  const leaves = ['主城', '近郊'].flatMap((name, id) => [
    { id, name },
    { id: `${id}1`, parentId: id, name: ['西湖', '余杭'][id] },
  ])
  const selectors = fieldFormat < 8 ? flat : leaves
  const field = normalizeField({ fieldName: '关注点', fieldFormat, selectors })
  // The entered value is applied as if it had been loaded, which puts the field into its edited
  // state; the real starting point goes in as `loadedTags` below.
  const fields = applyCustomerTagsToPortrait([field], tags(entered))
  const target = { vorId: '2', tagClassList: [{ name: '', tags: tags(theirs) }] }
  const sentTags = mergeBody({ ...edited, fields, loadedTags: tags(loaded) }, target).tags
  expect(sentTags.map(({ tagValue }) => tagValue)).toEqual(sent)
})

test('the owner stands under many names', () => {
  // Names on the record itself are tried before those under `customer`, and a record without any
  // gets the fallback text.
  const owners = [{ ownerName: '许诺' }, { customer: { consultant: { userName: '沈岚' } } }, {}]
  expect(owners.map(ownerNameOf)).toEqual(['许诺', '沈岚', '未知'])
})
