// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import records from './records'
import reviewSession from './reviewSession'

/**
 * Both services run in one backend, so a review saved through the session routes can be read back
 * through the record routes.
 */
const { ask, as } = backendOf(records, reviewSession)

it('lists a saved review of a customer who has not visited yet and so has no table', async () => {
  const me = as('9001')
  const customer = world.customers
    .ofEstate('1101')
    .find(one => one.consultantId === '9001' && !world.visits.ofCustomer(one.vorId).length)!
  const read = async (path: string) =>
    (await ask(`GET /panke/app/panke/vor/${path}?customerId=${customer.pankeId}`, undefined, me)).data
  // With no visit there is no table to list, yet the customer's details are still answered.
  expect(await read('v2/detail')).toMatchObject({
    cusVisitInfo: { cusName: customer.name },
    eventRecordInfos: [],
  })
  // Type 4 is a written review: it is finished at once, and its id comes back as the data.
  const { data: bizId } = await ask(
    'POST /panke/panke/sop/v3/submit',
    { customerId: customer.vorId, type: 4, stage: 3, duration: 60, summary: '预算八百万' },
    me,
  )
  expect((await read('v2/detail')).eventRecordInfos).toMatchObject([{ bizId, sopType: 4 }])
  // The rate is 0 for want of a table, while the duration comes from the saved session.
  expect([await read('ai-rate'), await read('pan-duration')]).toEqual([{ rate: 0 }, { duration: 60 }])
})
