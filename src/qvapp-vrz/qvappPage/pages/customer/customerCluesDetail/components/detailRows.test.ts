/*
 * Checks the rows of a customer's deals and of the profile. The first half feeds in deal records
 * and compares names and values, including missing amounts and unknown states. The second half
 * draws one set of profile rows under different view settings, to see what is masked, hidden or
 * offered for a call.
 */
import { expect, it } from 'vitest'
import { dealRows, preSubscriptionRows } from './dealRows'
import { shownRows } from './profileSections'

// Each record sets just the fields its row needs. An amount of 0 must not look missing, and a
// reason for closing must not appear while the deal is open.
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

it('shows a deal with its payments, also those of one name', () => {
  // Two payments share a name and must both be listed; the one named "-" must not appear.
  const deal = {
    houseName: '1-201',
    sale: '许诺 13800000001',
    signMoney: 1_500_000,
    signDate: '2026-03-01',
    signStatus: 1,
    returnDetailList: [
      { payName: '分期款', payReally: '￥300,000(已回款￥100,000)', payCloseTime: '2026-04-01' },
      { payName: '分期款', payReally: '￥200,000' },
      { payName: '-' },
    ],
  }
  expect(dealRows('signs', deal).map(row => [row.name, row.value])).toEqual([
    ['房源名称：', '1-201'],
    ['置业顾问：', '许诺 138 0000 0001'],
    ['签约金额：', '1,500,000'],
    ['签约时间：', '2026-03-01'],
    ['签约状态：', '正常'],
    ['分期款：', '￥300,000(已回款￥100,000)\n应收时间 2026-04-01'],
    ['分期款：', '￥200,000'],
  ])
  // Without a sale text the consultant comes from belong. The closed deal gains a sixth row for
  // its reason, which shows "-" because none was given.
  expect(dealRows('subs', { belong: '程野', subMoney: '', subStatus: 0 }).map(row => row.value)).toEqual([
    '-',
    '程野',
    '-',
    '-',
    '关闭',
    '-',
  ])
})

/**
 * One row of each sort: the customer's two numbers, one of them already masked, an agent's number,
 * tags, and an unfilled address.
 */
const rows = [
  { fieldName: '手机号', colName: 'phone', fieldValue: '86_13800001111,139****2222' },
  { name: '经纪人手机号', isPhone: true, value: '13700003333' },
  { fieldName: '标签', colName: 'tag', fieldValue: ['学区'] },
  { fieldName: '住址', fieldValue: null },
]

it("masks the customer's numbers but not the agent's", () => {
  const shown = shownRows(rows, { showsEmpty: false, masks: true, mayCall: false })
  // With unfilled rows off, only the two phone rows remain, so every row here has phones. The
  // agent's number ignores both view settings.
  expect(
    shown.flatMap(row => row.phones!).map(({ text, mayCall }) => [text.replace(/ /g, ''), mayCall]),
  ).toEqual([
    ['138####1111', false],
    ['139****2222', false],
    ['13700003333', true],
  ])
})

it('offers no call to a number with hidden digits', () => {
  // Masking is off here, but the second number was stored with its digits hidden and cannot be
  // dialled.
  const shown = shownRows(rows, { showsEmpty: false, masks: false, mayCall: true })
  expect(shown.flatMap(row => row.phones!).map(({ mayCall }) => mayCall)).toEqual([true, false, true])
})

// The slice skips the two phone rows. Only the address is left, so the tags were dropped even
// though unfilled rows are shown.
it('shows unfilled rows on request, and never the tags', () =>
  expect(shownRows(rows, { showsEmpty: true, masks: false, mayCall: true }).slice(2)).toEqual([
    { name: '住址：', value: '-' },
  ]))
