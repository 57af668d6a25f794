// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { staffJumpParams } from '../../../src/qvapp-quantum/utils/staffJump'
import countDetails from '../board/countDetails'
import customerCards from '../board/customerCards'
import customers from '../customer/customers'
import staffCapability from './staffCapability'
import staffDetail from './staffDetail'

/**
 * The list and board services are loaded beside the staff ones, since the tests compare answers
 * across them.
 */
const { ask, as } = backendOf(staffDetail, staffCapability, customers, customerCards, countDetails)

it('counts the customers that the list behind the figure shows', async () => {
  const user = as('9002')
  // Customers of this consultant who are no longer valid. There must be some, or the test would
  // pass even if the figure counted them.
  const lost = world.customers.ofEstate('1101').filter(one => one.consultantId === '9001' && !one.valid)
  expect(lost).not.toEqual([])
  const { data: info } = await ask('GET /staff/app/sales-center/staff/9001/detail/info', undefined, user)
  const conditions = [{ fieldCode: 'user_id', fieldFormat: 2, values: ['9001'] }]
  const search = { groupIds: ['0'], tempCondition: { groupIds: [], conditions } }
  const { data } = await ask('POST /customer/customer/group-count', search, user)
  expect(info.customerCount).toBe(data.groupCounts['0'])
})

// A row holds the metric code, the path of its drill-down page and the way to read the figure
// there.
it.each([
  ['reception_count', 'visit/stat', (data: any) => data.visitNumberDTO.totalVisit],
  ['deal_count', 'deal/stat', (data: any) => data.deal.count],
])('shows the %s that its drill-down page shows', async (staffMetricCode, path, figureOf) => {
  const { data } = await ask('GET /staff/app/sales-center/staff/9001/detail/metrics', undefined, as('9002'))
  const metric = data.items.find((one: any) => one.code === staffMetricCode)
  // Above zero, so the two sides cannot agree merely by both being empty.
  expect(metric.value).toBeGreaterThan(0)
  // The parameters come from the app's own jump helper, so its mapping is tested too. The metrics
  // request above names no period, so the default window has to give the same figure as
  // LAST_30_DAYS.
  const { timeParams, config, requestParams } = staffJumpParams({
    staffMetricCode,
    staffUserId: '9001',
    staffPeriod: 'LAST_30_DAYS',
  })!
  const body = { ...timeParams, ...requestParams, config: JSON.stringify(config) }
  expect(figureOf((await ask(`POST /quantum/data/${path}`, body, as('9002'))).data)).toBe(metric.value)
})
