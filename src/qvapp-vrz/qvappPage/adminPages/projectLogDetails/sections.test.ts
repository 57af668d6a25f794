/*
 * Pins down the wording of daily reports: how amounts and numbers are written, which section the
 * summary picks, which lines the details and their copied text contain, and how a date range is
 * named.
 */
import { expect, it } from 'vitest'
import { millionNum, rangeText, summaryOf } from '../projectLogList/dailyReport'
import { buildDailyReportText, buildSections, formatTrimmedNumber } from './sections'

// Amounts are scaled by 0.000001 without rounding. The 19-digit string exceeds what a JavaScript
// number holds exactly, so it would lose its last digit if it were converted to one.
it.each([
  [123_456_789, '123.456789万'],
  [5_000_000_000, '5,000万'],
  ['10000000000.0000', '10,000万'],
  ['1000000000000000001', '1,000,000,000,000.000001万'],
  [null, '0万'],
  ['abc', '0万'],
])('shows the amount %s as %s', (amount, text) => expect(millionNum(amount)).toBe(text))

// The row with 0 decimals guards whole numbers: trimming zeros there would turn 10 into 1.
it.each([
  [10.5, 2, '10.5'],
  [100, 2, '100'],
  [10, 0, '10'],
  [0, 2, '0'],
  ['', 2, '0'],
  ['约3', 2, '约3'],
])('trims %s with %i decimals', (value, decimals, text) =>
  expect(formatTrimmedNumber(value, decimals)).toBe(text),
)

it('summarises the first section that is on, with the sources by size', () => {
  // Two sources share the count 3, so this also fixes that equal counts keep the order of the
  // label table.
  const sources = { thisDiskCusGroup: 3, nationalCusGroup: 5, crmNaturalVisitCusGroup: 3 }
  expect(summaryOf({ ...sources, sendContent: { cusDataOn: true, preDataOn: true } })).toMatch(
    /老客0组，客户来源为：全民5组，本案场录入3组，自然到访3组；$/,
  )
  expect(summaryOf({ crmSubHouseToday: 2, sendContent: { subDataOn: true } })).toMatch(
    /^认购数据：今日认购2套，金额0万元，面积0平方米；本周/,
  )
  expect(summaryOf({ sendContent: null })).toBe('')
})

it('writes the sections that are on, with the area unit of the card or of the copy', () => {
  const report = {
    sendContent: { cusDataOn: true, subDataOn: true },
    crmNewClueToday: '',
    crmNewCusGroupToday: 7,
    crmSubSourceToday: [{ name: '自然到访', tradeNumber: 10, tradeMoney: 125.5, area: '89.00' }],
  }
  // The empty clue field makes the first line fall back to the 7 of the second field.
  const [customer, sub, ...others] = buildSections(report)
  expect(customer.lines[0]).toBe('今日案场新增线索7人，活跃线索0人')
  expect(sub.lines[1]).toBe('来源于自然到访10套，金额125.5万元，面积89㎡')
  expect(others).toEqual([])
  expect(buildDailyReportText(report)).toContain(
    '\n\n认购数据\n今日认购0套，金额0万元，面积0平方米\n来源于自然到访10套，金额125.5万元，面积89平方米',
  )
})

it.each([
  ['2024-05-01', '05-01'],
  ['2024-05-10', '05-01 至 05-10'],
])('names a range up to %s', (endTime, text) => {
  expect(rangeText({ startTime: '2024-05-01', endTime, dateRange: [] })).toBe(text)
})
