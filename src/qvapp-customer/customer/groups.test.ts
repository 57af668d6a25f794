/*
 * Checks the rules by which the customer list picks, filters and changes its groups, together with
 * reading consultant ids and the pull gesture. Login, estate and temporary filter live in storage,
 * so every test starts from a cleared one with industry 0, and tests for another industry call
 * `work` again. The swipe and pull rules are pure calculations on the numbers given.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { getTempGroupInfo, setTempGroupInfo } from '../utils/storage'
import { normalizeConsultantId } from './components/normalizeConsultantId'
import { pullEnd, pullHeightOf, pullText } from './components/pull'
import {
  groupAfterSwipe,
  groupQuery,
  queryTempCondition,
  resolveDefaultGroupId,
  storeConsultantFilter,
} from './groups'

const work = (industryIdentifier?: number) => {
  storage.clear()
  const tenant = { id: '11', name: '', industryIdentifier }
  setLoginInfoSync({ userinfo: { id: '9', name: '', phone: '138' }, tenant })
  setEstateInfoSync({ id: '1101', tenantId: '11' })
}
beforeEach(() => work(0))

// Text has to be the plain form of the number, so leading zeros are refused while outer spaces are
// not. 2 ** 53 is just beyond the integers that a number can hold exactly.
it.each([
  [12, '12'],
  [' 12 ', '12'],
  ['0012', ''],
  [0, ''],
  [1.5, ''],
  ['-3', ''],
  [2 ** 53, ''],
  [undefined, ''],
])('reads the consultant id %j', (value, id) => expect(normalizeConsultantId(value)).toBe(id))

it('begins with the group of the trade', () => {
  expect(resolveDefaultGroupId()).toBe('7')
  work(1)
  expect(resolveDefaultGroupId()).toBe('1')
})

it.each([
  [0, 'user_id'],
  [1, 'visit_sale'],
])('filters by a consultant in industry %i', (industry, code) => {
  work(industry)
  storeConsultantFilter('12')
  expect(getTempGroupInfo().tempCondition.conditions).toMatchObject([
    { fieldCode: code, filedCode: code, values: ['12'], fieldFormat: 2 },
  ])
})

it('sends the temporary filter without what only the editor needs', () => {
  const conditions = [
    { fieldCode: 'a', dynamicsTime: { timeType: 'LAST', variable: 7, value: ['x'] } },
    { fieldCode: 'b', supportOther: true, otherContent: '民宿', values: ['1', 'other'] },
  ]
  // Each part loses something on the way: group 0 is the temporary filter itself, `value` is
  // dropped from the time, and 'other' from the values, while its text in `otherContent` stays.
  setTempGroupInfo({ tempCondition: { groupIds: ['0', '3'], conditions } })
  expect(groupQuery('0', queryTempCondition())).toEqual({
    groupId: '0',
    tempCondition: {
      groupIds: ['3'],
      groupName: '',
      conditions: [
        { fieldCode: 'a', dynamicsTime: { timeType: 'LAST', variable: 7 } },
        { fieldCode: 'b', supportOther: true, otherContent: '民宿', values: ['1'] },
      ],
    },
  })
  // For a saved group the stored filter is not sent, although it is still there.
  expect(groupQuery('7', queryTempCondition())).toEqual({ groupId: '7' })
})

describe('a swipe', () => {
  // A swipe to the right leads to the group before, to the left to the one after. The distance
  // must exceed 60, and 100 by 90 is too steep because 1.2 × 90 is 108. The unknown group 9 has
  // index -1, so a swipe to the left lands on the first group.
  const groups = ['1', '7', '2'].map(realId => ({ id: realId, realId, groupName: realId }))
  it.each([
    ['7', 80, 0, '1'],
    ['7', -80, 0, '2'],
    ['1', 80, 0, undefined],
    ['2', -80, 0, undefined],
    ['9', -80, 0, '1'],
    ['7', 60, 0, undefined],
    ['7', 100, 90, undefined],
    ['0', -80, 0, undefined],
  ])('over group %s by %i, %i leads to %s', (active, dx, dy, next) =>
    expect(groupAfterSwipe(groups, active, { dx, dy, maxDistance: 60 })?.realId).toBe(next),
  )
})

it.each([
  [-30, 'close', '下拉刷新'],
  [100, 'close', '下拉刷新'],
  [102, 'refresh', '松手刷新，继续下拉查看画像分析(当前页)'],
  [250, 'refresh', '松手查看画像分析(当前页)'],
  [251, 'navigate', '松手查看画像分析(当前页)'],
])('pulled by %i px', (travel, end, text) => {
  const height = pullHeightOf(travel)
  expect([pullEnd(height), pullText(height, false)]).toEqual([end, text])
})
