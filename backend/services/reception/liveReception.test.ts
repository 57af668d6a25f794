// @vitest-environment node
import { afterEach, expect, it, vi } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import customerVisits from '../customer/visits'
import customers from '../customer/customers'
import liveReception from './liveReception'

// Tests here move the clock, and a fake Date left behind would shift the times of the next one.
afterEach(() => void vi.useRealTimers())

it('sends a piece a minute while somebody is received, with a sound as long as it says', async () => {
  const { ask, as } = backendOf(liveReception)
  const pieces = async () =>
    (await ask('GET /vorane-audio/app/real/time/fragments?visitId=601000021', undefined, as('9002'))).data
  const before = await pieces()
  // Only Date is faked, so real timers keep working for the requests. Two minutes on, at a piece a
  // minute, exactly two more pieces are due.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 120_000 })
  const after = await pieces()
  expect([before.length > 5, after.length - before.length]).toEqual([true, 2])

  const { fileId, duration } = after.at(-1)
  // Sound at 16 kbit/s takes 2 bytes per millisecond, so half the content length is the duration
  // in milliseconds; 80 ms of difference is tolerated.
  const { headers } = await ask(`GET ${new URL(fileId.url).pathname}`)
  // 16 kbit/s
  expect(Math.abs(Number(headers.get('content-length')) / 2 - duration)).toBeLessThan(80)
})

it('shows a reception to those who take part and to managers only', async () => {
  const { ask, as } = backendOf(liveReception)
  const codes = ['9001', '9002', '9013'].map(
    async userId =>
      (await ask('GET /vorane-audio/app/real/time/summary?visitId=601000021', undefined, as(userId))).code,
  )
  // Promise.all keeps the order of the user ids, whichever request finishes first.
  expect(await Promise.all(codes)).toEqual(['0', '0', '403'])
})

it('tells one beginning of a reception everywhere, also when the talk has started anew', async () => {
  const { ask, as } = backendOf(customers, customerVisits)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 45 * 60_000 })
  const { data: row } = await ask(
    'GET /customer/customer/detail/10100002?vorId=10100002',
    undefined,
    as('9001'),
  )
  const check = 'GET /ai-voice/app/virtually/visit/start/reception/check?customerId=20100002'
  const { data: running } = await ask(check, undefined, as('9001'))
  // The two services know the customer by different ids, yet have to agree on the start to the
  // letter.
  expect(running.startVisitTime).toBe(row.visitTime)
})
