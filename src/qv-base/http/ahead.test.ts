import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { storage } from '@/platform/storage'
import { useBackend } from '../testing/backend'
import { setEstateInfoSync, setToken } from '../utils/store'
import { askAhead } from './ahead'
import { GET } from './http'

let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  vi.useFakeTimers()
  storage.clear()
  stack.length = 0
  setToken('T')
  backend = useBackend({ 'GET /refused': { code: '500', msg: '不行' }, 'GET /gone': new Error('offline') })
})
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
  backend.end()
})

it('answers the same request once, which alone shows the failure', async () => {
  askAhead(() => GET({ url: '/refused', params: { id: 1, name: '' } }))
  await vi.advanceTimersByTimeAsync(1)
  expect(backend.toasts).toEqual([])
  const read = () => GET({ url: '/refused', params: { id: 1 }, isReject: false })
  expect(await read()).toMatchObject({ code: '500', msg: '不行' })
  expect([backend.toasts, backend.requests.length]).toEqual([['不行'], 1])
  await read()
  expect(backend.requests).toHaveLength(2)
})

it.each([
  ['after a minute without a response', '/slow', 1, () => {}],
  ['after a failure to connect', '/gone', 2, () => {}],
  ['for another user', '/list', 2, () => setToken('U')],
  ['in another project', '/list', 2, () => setEstateInfoSync({ id: '2' })],
  ['on another page, which may edit it', '/list', 2, () => void stack.push(makePage('/edit'))],
])('%s, %s has been sent %i times', async (_, url, times, change) => {
  let arrive = () => {}
  backend.answers['GET /slow'] = () => new Promise(resolve => (arrive = () => resolve({})))
  askAhead(() => GET({ url }))
  await vi.advanceTimersByTimeAsync(url === '/slow' ? 50_000 : 1)
  change()
  const answer = GET({ url, isReject: false })
  arrive()
  await answer
  expect(backend.requests).toHaveLength(times)
})

it('leaves other requests alone when one cannot be made', async () => {
  const fails = () => {
    throw new Error()
  }
  expect(() => askAhead(fails)).toThrow()
  expect(await GET({ url: '/list' })).toMatchObject({ code: '0' })
})
