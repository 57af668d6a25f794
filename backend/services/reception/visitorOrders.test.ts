/*
 * Sends visitor orders through the service and then looks at the shared world, not just at the
 * answers. The cases cover an order meeting a badge reception at different stages, edits to a
 * known customer, and the completion of a partly hidden number.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { minutesAgo } from '#backend/world/time'
import visitorOrders from './visitorOrders'

afterEach(() => vi.useRealTimers())

// Each row gives the milliseconds between the end of the reception and the order, where 0 means it
// is still running. The differing hours keep the receptions of the rows apart in the world they
// share.
it.each([
  ['running', 0, 1],
  ['synchronising', 1, 2],
  ['transcribed', 5000, 3],
])('gives the recording to the order of its time only, made while it is %s', async (_, waited, hoursAgo) => {
  // Only setTimeout is faked, so the clock behind minutesAgo stays real while the delayed steps
  // wait for advanceTimersByTime.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { ask, as } = backendOf(visitorOrders)
  const order = async (visitTime: string) => {
    const body = { phone: '139****0001', name: '周先生', userId: '9011', visitTime }
    return world.visits.find((await ask('POST /ai-voice/app/visit', body, as('9011'))).data)!
  }
  const reception = world.virtualVisits.start('9011', '1101', minutesAgo(hoursAgo * 60))
  const end = () => world.virtualVisits.end(world.virtualVisits.find(reception.receptionId)!)
  if (waited) end()
  vi.advanceTimersByTime(waited)
  const stranger = await order(minutesAgo(600))
  const visit = await order(reception.startTime)
  if (!waited) end()
  vi.advanceTimersByTime(5000)
  // The array must match in length too, so a recording bound twice would fail here.
  expect(world.recordings.ofVisit(visit.id)).toMatchObject([{ status: 4, vorId: visit.vorId }])
  expect(stranger.recordingIds).toEqual([])
})

it('takes over what an order changes of a known customer, and keeps the rest', async () => {
  const { ask, as } = backendOf(visitorOrders)
  const customer = world.customers.ofEstate('1101').find(one => one.intentLevel && one.profile.focus)!
  const { gender, profile } = customer
  const order = {
    customerId: customer.aivoiceId,
    phone: customer.phone,
    userId: '9011',
    visitTime: minutesAgo(700),
  }
  const tags = [{ tagName: '工作单位', tagValue: '恒远科技,杭州分部' }]
  await ask('POST /ai-voice/app/visit', { ...order, name: '周先生', intentLevel: '', tags }, as('9011'))
  // An empty intentLevel clears the old one, while gender, which the order leaves out, stays.
  expect(customer).toMatchObject({ name: '周先生', intentLevel: '', gender })
  expect(customer.profile).toEqual({ ...profile, company: '恒远科技,杭州分部' })
})

it('fills in the hidden digits of a known number only, in the order of a manager', async () => {
  const { ask, as } = backendOf(visitorOrders)
  const customer = world.customers.add('1101', { name: '周先生', phone: '137****6120', consultantId: '9011' })
  const order = { customerId: customer.aivoiceId, userId: '9002', visitTime: minutesAgo(800) }
  // The first number differs in its last digit and does not fit 137****6120. The second fits and
  // is stored. The third would have fitted as well, but by then no digit is hidden, so it changes
  // nothing.
  for (const phone of ['13755506121', '13755506120', '13755516120'])
    expect(await ask('POST /ai-voice/app/visit', { ...order, phone }, as('9002'))).toMatchObject({
      code: '0',
    })
  expect(customer.phone).toBe('13755506120')
})
