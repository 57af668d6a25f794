import { expect, it } from 'vitest'
import { dealRows, preSubscriptionRows } from './dealRows'
import { shownRows } from './profileSections'

it.each([
  [{ preMoney: '1234567.8912' }, '认筹金额：', '1,234,567.8912'],
  [{ preMoney: 0 }, '认筹金额：', '0'],
  [{ preMoney: null }, '认筹金额：', '-'],
  [{ salePhone: '13800000001' }, '置业顾问：', '138 0000 0001'],
  [{ preStatus: 7 }, '认筹状态：', '未知状态'],
  [{ preStatus: 0, closeReason: '退筹' }, '关闭原因：', '退筹'],
  [{ preStatus: 1, closeReason: '退筹' }, '关闭原因：', undefined],
])('shows the pre-subscription %o', (record, name, value) =>
  expect(preSubscriptionRows(record).find(row => row.name === name)?.value).toBe(value),
)

it('lists every payment of a deal, also those of one name', () => {
  const payments = [100, 200].map(money => ({ name: '分期款', money }))
  expect(dealRows('signs', { payments }).slice(-2)).toEqual([
    { name: '分期款：', value: '100（待付）' },
    { name: '分期款：', value: '200（待付）' },
  ])
})

const rows = [
  { fieldName: '手机号', colName: 'phone', fieldValue: '86_13800001111,139****2222' },
  { name: '经纪人手机号', isPhone: true, value: '13700003333' },
  { fieldName: '标签', colName: 'tag', fieldValue: ['学区'] },
  { fieldName: '住址', fieldValue: null },
]

it("masks the customer's numbers but not the agent's", () => {
  const shown = shownRows(rows, { showsEmpty: false, masks: true, mayCall: false })
  expect(
    shown.flatMap(row => row.phones!).map(({ text, mayCall }) => [text.replace(/ /g, ''), mayCall]),
  ).toEqual([
    ['138####1111', false],
    ['139****2222', false],
    ['13700003333', true],
  ])
})

it('offers no call to a number with hidden digits', () => {
  const shown = shownRows(rows, { showsEmpty: false, masks: false, mayCall: true })
  expect(shown.flatMap(row => row.phones!).map(({ mayCall }) => mayCall)).toEqual([true, false, true])
})

it('shows unfilled rows on request, and never the tags', () =>
  expect(shownRows(rows, { showsEmpty: true, masks: false, mayCall: true }).slice(2)).toEqual([
    { name: '住址：', value: '-' },
  ]))
