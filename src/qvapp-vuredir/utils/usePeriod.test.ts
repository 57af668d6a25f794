/*
 * Runs the shared period in a mounted app with a faked clock, to see which day it holds once the
 * date has moved on.
 */
import { createApp } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { usePeriod, type Period } from './usePeriod'

afterEach(() => void vi.useRealTimers())

it('stays on today overnight, and on a chosen day', () => {
  let period!: Period
  const app = createApp({ setup: () => ((period = usePeriod(() => {})), () => null) })
  vi.useFakeTimers({ now: new Date(2025, 4, 6, 20) })
  app.mount(document.createElement('div'))
  vi.setSystemTime(new Date(2025, 4, 7, 9))
  period.restore()
  expect(period.range.startTime).toBe('2025-05-07 00:00:00')

  // This has to follow the mount, since timeChange ignores changes until then. Choosing the 6th
  // while it is the 7th makes it a past day, which must not move along.
  period.timeChange({
    fieldCode: '',
    allTypeFieldCode: [],
    date: ['2025-05-06', '2025-05-06'],
    type: { id: '0', label: '日' },
  })
  vi.setSystemTime(new Date(2025, 4, 8, 9))
  period.restore()
  expect(period.range.startTime).toBe('2025-05-06 00:00:00')
  app.unmount()
})
