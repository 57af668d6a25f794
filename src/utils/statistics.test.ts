import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { firstPageIsThere, launchApp } from '@/platform/app'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { statistics } from './statistics'

let batches: any[][]
let status: number
let putBack: () => void

beforeEach(() => {
  storage.clear()
  batches = []
  status = 200
  putBack = standIn('http', {
    send: async ({ data }: any) => {
      batches.push(data.events)
      return { status }
    },
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Reporting an event sets `isReporting` before the call returns, so this cannot pass before the
 * loop has begun.
 */
const sent = () => vi.waitFor(() => expect(statistics.isReporting).toBe(false))

it('reports pages with what came before and how long they were shown', async () => {
  // Only Date is faked. Sending relies on timers that must go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: 1_000_000 })
  statistics.pageStart('/a', '甲')
  vi.setSystemTime(1_002_900)
  // Closes /a by itself after 2,900 ms, which is rounded down to 2 s. Of the two `pageEnd` calls
  // below, the second finds no open page and reports nothing.
  statistics.pageStart('/b')
  statistics.pageEnd()
  statistics.pageEnd()
  await sent()
  const facts = batches
    .flat()
    .map(({ event, properties: p }) => [event, p.page_id, p.referer, p.duration_times])
  expect(facts).toEqual([
    ['page_view', '/a', '', 0],
    ['page_leave', '/a', '', 2],
    ['page_view', '/b', '/a', 0],
    ['page_leave', '/b', '/a', 0],
  ])
})

it('sends the first at once and what piles up behind it in tens, and loses no more than a batch', async () => {
  const report = (count: number) => {
    for (let event = 0; event < count; event++)
      statistics.trackEvent({ eventType: 'button_click' }, { event })
  }
  report(25)
  await sent()
  // The first event leaves alone because the loop takes it at once; the other 24 queue up behind
  // it and go as 10, 10 and 4.
  expect(batches.map(batch => batch.length)).toEqual([1, 10, 10, 4])
  status = 500
  report(12)
  await sent()
  // Of the twelve, the one already taken is lost with the failed post. The loop stops there and
  // the rest stay queued.
  expect(statistics.reportQueue).toHaveLength(11)
  status = 200
  report(1)
  await sent()
  expect(batches.slice(-2).map(batch => batch.length)).toEqual([10, 2])
})

it('sends what waits for a quiet moment when the app is hidden', async () => {
  // The idle callback never fires, so only hiding the app can release the batch.
  vi.stubGlobal('requestIdleCallback', () => 0)
  launchApp('')
  firstPageIsThere()
  statistics.pageStart('/a')
  await new Promise(done => setTimeout(done))
  expect(batches).toEqual([])
  statistics.pageEnd()
  dispatchEvent(new Event('pagehide'))
  await sent()
  expect(batches.flat().map(({ event }) => event)).toEqual(['page_view', 'page_leave'])
})

it('tells who uses the app, and no secrets', async () => {
  statistics.updateCustomFields({ u_id: '9' })
  statistics.updateCustomFields('text' as any)
  // Event data is spread last and so replaces the tracker's own `page_id`.
  statistics.trackEvent({ eventType: 'button_click' }, { page_id: 'own', url: '/a?token=secret' })
  await sent()
  expect(batches[0][0].properties).toMatchObject({
    u_id: '9',
    page_id: 'own',
    url: '/a?token=***',
    port: 'app',
  })
})
