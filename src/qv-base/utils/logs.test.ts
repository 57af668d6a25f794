/*
 * Checks that a waiting tenant report is sent at most once and only within its lifetime, and that
 * faults become usage events. The tracker is replaced by a spy, so calls are counted and nothing
 * is sent.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { reportError } from '@/platform/log'
import { statistics } from '@/utils/statistics'
import { flushPendingTenantReport, hasPendingTenantReport, sendFaults, setPendingTenantReport } from './logs'

const trackEvent = vi.spyOn(statistics, 'trackEvent').mockImplementation(() => {})
beforeEach(() => {
  // Also replaces Date.now, which the report's age is measured with.
  vi.useFakeTimers()
  trackEvent.mockClear()
})
afterEach(() => void vi.useRealTimers())

// The two waits lie on either side of the 30,000 ms limit.
it.each([
  [29_000, 1],
  [31_000, 0],
])('sends a waiting tenant report after %d ms %d times', (wait, times) => {
  setPendingTenantReport({ eventType: 'button_click' }, { button_title: '切换租户' })
  vi.advanceTimersByTime(wait)
  flushPendingTenantReport()
  // The second flush must find nothing, as the first one clears the report.
  flushPendingTenantReport()
  expect([trackEvent.mock.calls.length, hasPendingTenantReport()]).toEqual([times, false])
})

it('sends caught and uncaught faults as events, and survives a tracker that fails', () => {
  sendFaults()
  const events = () => trackEvent.mock.calls.map(([event, data]) => ({ ...event, ...data }))
  reportError('list', new TypeError('no rows'))
  dispatchEvent(new ErrorEvent('error', { error: new Error('林晓') }))
  expect(events()).toMatchObject([
    { eventType: 'button_click', button_title: 'error', err_msg: 'list: TypeError: no rows' },
    { button_title: 'error', err_msg: 'Error: 林晓', err_log: expect.stringContaining('no rows') },
  ])
  // The failing call is counted as the third. A fourth would mean that the failure was itself
  // reported.
  trackEvent.mockImplementationOnce(() => {
    throw new Error('no room')
  })
  reportError('list', new TypeError('no columns'))
  expect(events()).toHaveLength(3)
})
