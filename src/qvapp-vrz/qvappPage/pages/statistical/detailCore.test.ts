/*
 * Pins down how the statistics detail page reads its record and answers, and where a tap on a bar
 * leads. The row's type decides the next page, and the record supplies the conditions that go
 * along.
 */
import { expect, it } from 'vitest'
import { dealDrillOf } from '@/qvapp-vrz/composables/useDealStatistic'
import { barDrillOf, dealOwnerOf, readBarAnswer, readStatisticalRecord } from './detailCore'

// The list of projects gives way to the single `projectId`, and `doneType` 2 replaces the given
// unit 元 with 套.
it('narrows a group record to its project and takes the unit from its kind', () => {
  expect(readStatisticalRecord({ projectIds: [1, 2], projectId: 1, doneType: 2, price: '元' })).toEqual({
    projectId: 1,
    doneType: 2,
    isGroup: true,
    price: '套',
  })
})

it("groups a deal total and ends the group administrators' drill-down at the teams", () => {
  const data = [{ name: '一组', value: 1, type: 2 }]
  expect(readBarAnswer({ total: 1234567.5, data }, { fun: 'JYTJ' }).total).toBe('1,234,567.5')
  // The row arrives with type 2 and leaves with 0, which ends the drill-down there.
  expect(readBarAnswer({ barData: { data } }, { code: 'JTGL', searchDimension: 3 }).bars.data![0].type).toBe(
    0,
  )
})

// The columns are the record, the type of the tapped row and a part of the expected target. The
// row's id 7 turns up as `teamId`, `id` or `saleIds`, depending on the case.
it.each([
  [
    { channelId: '4', firstname: '上级' },
    1,
    { deep: { requrl: 'attributionSourceAnalysis' }, firstname: '上级' },
  ],
  [{ fun: 'JYTJ' }, 2, { deep: { requrl: 'doneStatisticsDeep' }, firstname: '本页' }],
  [{}, 2, { deep: { requrl: 'customerStatisticsV2' }, teamId: '7', searchDimension: 3, price: '组客户' }],
  [{ fun: 'JYTJ' }, 3, { deep: { requrl: 'doneStatisticsCusData' }, id: '7' }],
  [{ searchType: 3, startTime: 5 }, 3, { saleIds: '7', type: 'LFKH', startTime: 5 }],
])('leads from %o through a row of type %i', (record, type, next) => {
  // The record is spread last, and its own `firstname` wins over the page's name 本页.
  expect(barDrillOf({ name: '本页', ...record }, { id: '7', name: '行', type })).toMatchObject(next)
})

it('opens deals for teams and consultants only', () => {
  expect(dealDrillOf({ type: 2 }, 2, 2)).toMatchObject({
    searchType: 3,
    dataType: 3,
    price: '㎡',
    deep: { title: '签约' },
  })
  expect(dealDrillOf({ type: 1 }, 2, 2)).toBeUndefined()
})

// With nothing after the last dash no name is given. A 7 there matches `saleId` and gives
// `saleName`, while 8 does not match and gives `name`.
it.each([
  ['11,12--', ''],
  ['11--7', '许诺'],
  ['11-3-8', '周宁'],
])('titles the deals of %s without a stale name', (id, name) => {
  expect(dealOwnerOf({ id, saleId: '7', saleName: '许诺', name: '周宁' })).toBe(name)
})
