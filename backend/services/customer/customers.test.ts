// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import customerForms from './forms'
import customers from './customers'

const { ask, as } = backendOf(customers, customerForms)
const detail = async (vorId: string, userId: string) =>
  (await ask(`GET /customer/customer/detail/${vorId}`, undefined, as(userId))).data

it('lets only those who may edit a customer declare them invalid', async () => {
  // Shared with 9001 for reading.
  const vorId = '10100013'
  const { consultantId } = world.customers.find(vorId)!
  const { isValidBtn } = await detail(vorId, '9001')
  const owned = await detail(vorId, consultantId)
  expect([isValidBtn, owned.isValidBtn]).toEqual([false, true])
  const { code } = await ask('POST /customer/customer/valid', { vorId, valid: 0 }, as('9001'))
  expect([code, (await detail(vorId, consultantId)).valid]).toEqual(['403', 1])
})

it('shows a manager the number with stars everywhere, and keeps it whole when they save the form', async () => {
  const vorId = '10100001'
  const [manager, owner] = ['9002', '9001']
  const phoneIn = `GET /customer/customer/detail/info/phone?vorId=${vorId}`
  const { data: shown } = await ask(phoneIn, undefined, as(manager))
  const { cusPhone, cusName } = await detail(vorId, manager)
  expect([cusPhone, shown.cusPhone]).toEqual(['138****6620', '138****6620'])
  const saved = { vorId, cusName, newPhone: shown.cusPhone, intentLevel: 'A' }
  const { code } = await ask('POST /customer/customer/phone/update/v2', saved, as(manager))
  expect([code, (await detail(vorId, owner)).cusPhone]).toEqual(['0', '13812346620'])
})
