/*
 * Mounts the date chips two seconds before midnight on a faked clock, lets four seconds pass and
 * compares the reported changes with a table. A chip whose range still matches its period is
 * reported once with the new day's range; the other rows expect silence.
 */
import dayjs from 'dayjs'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { noteDay, watchMidnight } from '@/utils/today'
import DataSelectDate from './DataSelectDate.vue'
import { chipRange, periodChips } from './periodChips'

beforeEach(() => {
  // The clock is faked before `watchMidnight` is called, so the watch begins on the evening of 27
  // December.
  vi.useFakeTimers({ now: new Date('2026-12-27T23:59:58') })
  watchMidnight()
})
afterEach(() => {
  // The real clock returns first, so `noteDay` runs on the real day.
  vi.useRealTimers()
  noteDay()
})

const days = (first: string, last: string) => [dayjs(first), dayjs(last)]

// Each row gives the chip, the days on show and the days expected after midnight, where
// `undefined` means no event. "上月" has none because 28 December has the same last month as the
// 27th.
it.each([
  ['今日', days('2026-12-27', '2026-12-27'), days('2026-12-28', '2026-12-28')],
  ['本月', days('2026-12-01', '2026-12-27'), days('2026-12-01', '2026-12-28')],
  ['全部', days('2010-01-01', '2026-12-27'), days('2015-01-01', '2026-12-28')],
  ['上月', days('2026-11-01', '2026-11-30'), undefined],
  // One bar of a chart keeps the chip of the whole chart.
  ['本年', days('2026-03-01', '2026-03-31'), undefined],
  ['自定义', days('2026-12-27', '2026-12-27'), undefined],
])(
  'brings "%s" up to date at midnight, where it still stands for the range on show',
  async (label, shown, expected) => {
    const index = periodChips.findIndex(chip => chip.label === label)
    const change = vi.fn()
    mount(DataSelectDate, {
      selectDate: index,
      selectDateInfo: chipRange(periodChips[index], shown),
      onChange: change,
    })
    await vi.advanceTimersByTimeAsync(4000)
    const data = expected && chipRange(periodChips[index], expected)
    expect(change.mock.calls).toEqual(data ? [[{ index, data }]] : [])
  },
)
