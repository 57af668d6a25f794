/*
 * Checks how a statistics record is turned into descriptive lines and a customer query, and which
 * actions the cards behind it offer to each role.
 */
import { expect, it } from 'vitest'
import { statisticOffers } from '@/qvapp-vrz/components/customerActions/offers'
import { buildStatisticCustomerQuery } from './query'

// The columns are the record, whether a consultant is looking, and the expected lines. A
// consultant does not get the line with the consultant's name.
it.each([
  [{ dataType: 2, name: '中介机构', knowWay: '安家' }, false, ['客户来源:中介机构-安家']],
  [{ dataType: 2, name: '自访', knowWay: '路过' }, false, ['客户来源:自访', '认知途径:路过']],
  [{ dataType: 1, saleName: '许诺' }, false, ['置业顾问:许诺']],
  [{ dataType: 1, saleName: '许诺' }, true, []],
  [{ dataType: 3, option: { name: 'A级' } }, false, ['意向级别:A级']],
])('describes %o', (record, isConsultant, lines) => {
  const { queryOptions } = buildStatisticCustomerQuery(record, isConsultant)
  // Skips the two general lines that come first for every record.
  expect(queryOptions.slice(2).map(({ label, value }) => `${label}:${value}`)).toEqual(lines)
})

it('drops "-1" for sources and field values only, and passes the filters of the analysis page alone', () => {
  const record = { teamId: '-1', saleIds: ['-1', '7'], channelIds: ['4'], option: { id: 1 } }
  const queryOf = (dataType: number, source = '') =>
    buildStatisticCustomerQuery({ ...record, dataType }, false, source).query
  // For `dataType` 2 the team "-1" becomes an empty string and ["-1", "7"] shrinks to ["7"]; for 1
  // both stay as they are.
  expect(queryOf(2)).toMatchObject({ estateId: '', teamId: '', saleIds: ['7'], attribution: { id: 1 } })
  expect(queryOf(1)).toMatchObject({ teamId: '-1', saleIds: ['-1', '7'] })
  expect([queryOf(3).channelIds, queryOf(3, 'newAnalyze').channelIds]).toEqual([undefined, ['4']])
})

// The ids are joined with spaces, so their order is checked too: for XSJL the last column before
// them, when true, moves `bqyh` ahead of `lmkh`.
it.each([
  ['XSJL', 1, false, 'qxmyq yrljx yrgkc pkjy lmkh bqyh'],
  ['XSJL', 1, true, 'qxmyq yrljx yrgkc pkjy bqyh lmkh'],
  ['ZYGW', 2, false, 'txgj bq bjzl yrgkc pkjy bqyh'],
  ['TDJL', 0, false, 'yrljx yrgkc pkjy bqyh'],
])('offers %s in stage %i the actions of the role', (role, cusStage, isNumberFirst, ids) => {
  const permits = { jointBtnPermissions: true, hiddenCompletePermit: { enableFlag: true } }
  expect(
    statisticOffers({ cusStage, exemptionLate: 1, ifHidePhone: 1 }, permits, role, isNumberFirst).join(' '),
  ).toBe(ids)
})
