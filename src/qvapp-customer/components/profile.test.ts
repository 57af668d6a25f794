/*
 * Checks the pure rules behind the customer's profile and header. Small literal records go
 * straight into the functions, so nothing is mounted and no request is made. The first tests cover
 * folding, lookup and texts, the middle ones the intent, stage and time of the header, and the
 * last one how hidden classes are listed.
 */
import { expect, it } from 'vitest'
import { intentTag, stateTag, stateTime } from './headerCard'
import { customerParamOf, findByCode, hasAiMark, isLong, profileText, shownClasses } from './profile'

/**
 * `more` is spread last, so a test can add a code or tags or override the defaults. Without a
 * `tagValue` the field counts as open.
 */
const field = (fieldId: string, tagValue = '', more = {}) => ({
  fieldId,
  tagName: `字段${fieldId}`,
  tagValue,
  ...more,
})
const fields = (count: number) => Array.from({ length: count }, (_, index) => field(String(index)))

// The limit itself does not fold: 3 + 3 = 6 stays short and 3 + 4 = 7 is long. Counting the hidden
// class would make the first case 7 as well.
it('folds more than six fields; hidden classes do not count', () => {
  const hidden = { name: '', noShow: true, tags: [field('0', '林晓', { code: 'name' })] }
  expect(isLong([{ name: 'a', tags: fields(3) }, { name: 'b', tags: fields(3) }, hidden])).toBe(false)
  expect(
    isLong([
      { name: 'a', tags: fields(3) },
      { name: 'b', tags: fields(4) },
    ]),
  ).toBe(true)
  // The search by code, unlike the fold, does look into hidden classes.
  expect(findByCode([{ name: 'a', tags: fields(2) }, hidden], 'name')?.tagValue).toBe('林晓')
})

// The text joins name and value with a full-width colon, `targetName` with a plain one. The AI
// mark counts only on a field that has a value.
it('says the profile as a text, and a field by name and value', () => {
  const known = field('1', '三房', { tags: [2] })
  expect(profileText([{ name: '需求', tags: [known, field('2')] }])).toBe('【需求】\n字段1：三房;\n字段2')
  expect(customerParamOf(known).targetName).toBe('字段1:三房')
  expect(customerParamOf(field('2')).targetName).toBe('字段2')
  expect([known, field('2', '', { tags: [2] })].map(hasAiMark)).toEqual([true, false])
})

// Rows are matched in part, so a property that a row leaves out is not checked.
it.each([
  [
    { valid: 1, intentLevel: 'B', aiIntentLevel: 'B' },
    { text: 'B级', theme: 'blue', agrees: true },
  ],
  [
    { valid: 1, intentLevel: 'B', aiIntentLevel: 'C' },
    { text: 'B级', theme: 'blue', agrees: false },
  ],
  [
    { valid: 1, aiIntentLevel: 'C' },
    { text: 'C级', icon: 'i-hlv-robot' },
  ],
  [{ valid: 0, intentLevel: 'A' }, { text: '暂无意向' }],
])('judges the intent of %j', (info, tag) => {
  expect(intentTag(info)).toMatchObject(tag)
})

// A signed deal shows its reservation time, not its signing time. With `dealStatus` 0 the visit
// takes over, and a record with neither falls back to its creation.
it('shows the deal before the visit, and the reservation before later stages', () => {
  const times = { createTime: '2020-01-01 08:00:00', visitTime: '2020-02-02 09:00:00' }
  const deal = { reserveTime: '2020-03-03 10:00:00', signTime: '2020-04-04 11:00:00' }
  const signed = { ...times, ...deal, dealStatus: 3, hasVisit: true, cusStatus: 2 }
  expect([stateTag(signed).text, stateTime(signed)]).toEqual(['签约', '03/03 10:00'])
  expect([stateTag({ ...signed, dealStatus: 0 }).text, stateTime({ ...signed, dealStatus: 0 })]).toEqual([
    '复访',
    '02/02 09:00',
  ])
  const fresh = { createTime: times.createTime }
  expect([stateTag(fresh).text, stateTime(fresh)]).toEqual(['新增客户', '01/01 08:00'])
})

it('drops a hidden class, or keeps only its heading', () => {
  const classes = [{ name: '家庭', noShow: true, tags: fields(2) }]
  expect(shownClasses(classes)).toEqual([])
  expect(shownClasses(classes, true)).toEqual([{ name: '家庭', known: [], open: [] }])
})
