/*
 * Checks the chart records of the customer statistics together with the period names and
 * percentages shown beside them. One small response with three points feeds the time line cases,
 * and a pie slice is followed from its building to the record that it stores.
 */
import { expect, it } from 'vitest'
import { buildCustomerStatistic, buildDimensionPie, sliceRecord } from './customerStatistic'
import { periodLabel } from './statisticalParams'
import { rateText, shareOf } from './statisticTexts'

const point = (name: string) => ({ name, value: 3, newCusValue: 2, oldCusValue: 1 })
const response = { barData: { total: 3, data: [] }, timeline: { data: ['a', 'b', 'c'].map(point) } }

// Only "df" over a period other than 0 splits the 3 visitors into 2 new and 1 old; the other rows
// keep the single value 3. Period 4 marks the second to last point, hence index 1. Periods 0 and 6
// leave the axis names alone.
it.each([
  ['df', 4, '上月', 1, ['a', '上月', 'c'], [2, 1]],
  ['df', 0, '全部', 2, ['a', 'b', 'c'], [3]],
  ['df', 6, '昨日', 2, ['a', 'b', 'c'], [2, 1]],
  ['gj', 3, '本月', 2, ['a', 'b', '本月'], [3]],
])('builds the time line of %s over period %i', (ttype, timeRegion, label, index, axis, firstValues) => {
  const { line } = buildCustomerStatistic(response, { ttype, timeRegion, label })
  expect(line).toMatchObject({ axis, activeObj: { index } })
  expect(line.seriesData!.map(series => series[0])).toEqual(firstValues)
})

it('leaves all charts empty when the response has no bars', () => {
  expect(buildCustomerStatistic({ ...response, barData: null }, { timeRegion: 1 }).line.axis).toEqual([])
})

it('lays a slice over the stored record, without the period code 0', () => {
  const query = { label: '全部', timeRegion: 0, searchType: 3, level: 1, title: '到访客户', estateIds: ['1'] }
  const items = [{ name: 'A级', total: 2, extKeyId: 'a' }]
  const [slice] = buildDimensionPie({ items }, query, { fieldId: 'f' }, { teamId: '-1' }).seriesData!
  expect(slice.realCover).not.toHaveProperty('timeRegion')
  expect(sliceRecord(slice, { teamId: '9', kept: true })).toMatchObject({
    dataType: 3,
    option: { fieldId: 'f', name: 'A级', extKeyId: 'a' },
    teamId: '-1',
    deep: { title: '到访客户' },
    kept: true,
  })
  // An `id` without a `channelId` is not enough to store a slice.
  expect(sliceRecord({ name: '路过', value: 1, id: 2 }, { dataType: 1 })).toEqual({ dataType: 1 })
})

it.each([
  ['本月', 0, '本月'],
  ['本月', 1, '本月(2024/3/1)'],
  ['本月', 3, '本月(2024/3/1 - 2024/3/31)'],
  ['全部', 1, '全部'],
])('names the period %s with the code %i', (label, timeRegion, text) => {
  // Months count from 0 in `Date`, so 2 is March.
  const [startTime, endTime] = [1, 31].map(day => new Date(2024, 2, day).getTime())
  expect(periodLabel({ label, timeRegion, startTime, endTime })).toBe(text)
})

it('gives a share of 0 where the whole is 0', () => {
  expect([shareOf(3, 0), shareOf(1, 8)].map(rateText)).toEqual(['0.00%', '12.50%'])
})
