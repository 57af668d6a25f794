import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { statistics } from '@/utils/statistics'
import { flushPendingTenantReport, hasPendingTenantReport, setPendingTenantReport } from './logs'

const trackEvent = vi.spyOn(statistics, 'trackEvent').mockImplementation(() => {})
beforeEach(() => {
  vi.useFakeTimers()
  trackEvent.mockClear()
})
afterEach(() => void vi.useRealTimers())

it.each([
  [29_000, 1],
  [31_000, 0],
])('sends a waiting tenant report after %d ms %d times', (wait, times) => {
  setPendingTenantReport({ eventType: 'button_click' }, { button_title: '切换租户' })
  vi.advanceTimersByTime(wait)
  flushPendingTenantReport()
  flushPendingTenantReport()
  expect([trackEvent.mock.calls.length, hasPendingTenantReport()]).toEqual([times, false])
})
