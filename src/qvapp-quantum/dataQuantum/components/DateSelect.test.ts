/*
 * Mounts the date selector by hand inside a page that counts as shown, then checks the range's
 * text and the change event. Two tests start ten seconds before midnight and move the clock twenty
 * seconds on: a period that is still running is extended to the new day, while a chosen past day
 * stays and only its label changes.
 */
import { createApp } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { noteDay, watchMidnight } from '@/utils/today'
import { dateText } from '../../utils/period'
import DateSelect from './DateSelect.vue'

let close = () => {}
// The component is unmounted while its own clock is still in force. `noteDay` runs last, under the
// real date again, so that the faked day does not carry over into the next test.
afterEach(() => {
  close()
  vi.useRealTimers()
  noteDay()
})

/** Returns a reader of the range's text. */
function open(props: Record<string, unknown>) {
  const root = document.createElement('div')
  const page = makePage('')
  page.shown.value = true
  const app = createApp(DateSelect, props)
  app.provide(pageKey, page)
  app.mount(root)
  close = () => app.unmount()
  return () => root.querySelector('.range')?.textContent
}

it('names the years of a range that is shorter than all time', () => {
  const label = open({ ptabIndex: '4', pdate: ['2024-01-01 00:00:00', `${dateText()} 23:59:59`] })
  expect(label()).toContain(`2024年至${dateText().slice(0, 4)}年`)
})

// 6 May 2025 is a Tuesday. Only the day period of tab 0 gets a new start; the week from Monday the
// 5th, the month, the year and the range from 2022 keep theirs, and all of them now end on the
// 7th.
it.each([
  ['0', '2025-05-06', '2025-05-07'],
  ['1', '2025-05-05', '2025-05-05'],
  ['2', '2025-05-01', '2025-05-01'],
  ['3', '2025-01-01', '2025-01-01'],
  ['4', '2022-01-01', '2022-01-01'],
])('goes on to the new day with the running period of tab %s', async (ptabIndex, start, nextStart) => {
  vi.useFakeTimers({ now: new Date(2025, 4, 6, 23, 59, 50) })
  watchMidnight()
  const onTimeChange = vi.fn()
  open({ ptabIndex, pdate: [start, '2025-05-06'], onTimeChange })
  // Drops calls made during mounting, so that the expectation sees exactly the one midnight
  // causes.
  onTimeChange.mockClear()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(onTimeChange.mock.calls).toMatchObject([
    [{ date: [nextStart, '2025-05-07'], type: { id: ptabIndex } }],
  ])
})

it('keeps a chosen day that has been yesterday', async () => {
  vi.useFakeTimers({ now: new Date(2025, 4, 6, 23, 59, 50) })
  watchMidnight()
  const label = open({ pdate: ['2025-05-05 00:00:00', '2025-05-05 23:59:59'] })
  expect(label()).toContain('昨日')
  // The clock goes from 23:59:50 to 00:00:10 on the 7th, when the 5th is no longer yesterday and
  // has to be shown as a date.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(label()).toContain('05月05日')
})
