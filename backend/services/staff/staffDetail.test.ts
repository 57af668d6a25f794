// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import customers from '../customer/customers'
import staffDetail from './staffDetail'

const { ask, as } = backendOf(staffDetail, customers)

it('counts the customers that the list behind the figure shows', async () => {
  const user = as('9002')
  const lost = world.customers.ofEstate('1101').filter(one => one.consultantId === '9001' && !one.valid)
  expect(lost).not.toEqual([])
  const { data: info } = await ask('GET /staff/app/sales-center/staff/9001/detail/info', undefined, user)
  const conditions = [{ fieldCode: 'user_id', fieldFormat: 2, values: ['9001'] }]
  const search = { groupIds: ['0'], tempCondition: { groupIds: [], conditions } }
  const { data } = await ask('POST /customer/customer/group-count', search, user)
  expect(info.customerCount).toBe(data.groupCounts['0'])
})
