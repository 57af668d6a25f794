/*
 * Mounts the month report on 31 May and opens it on 1 and 2 June: the first opening still belongs
 * to May, the second to June, without a new mount.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MonthData from './MonthData.vue'

afterEach(() => void vi.useRealTimers())

it('names the month of the day before it is opened, on a board that stayed open', async () => {
  const backend = useBackend()
  // Only `Date` is faked; the timers that polling depends on keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 4, 31, 22) })
  const { view } = mount(MonthData)
  for (const [day, month] of [
    [1, 5],
    [2, 6],
  ]) {
    vi.setSystemTime(new Date(2025, 5, day, 9))
    await view.monpopshow()
    await expect.poll(() => document.body.textContent).toContain(`2025年${month}月月报`)
  }
  backend.end()
})
