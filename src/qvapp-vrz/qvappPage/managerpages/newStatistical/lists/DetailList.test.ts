/*
 * Runs the detail list against stubbed answers: reloading when the page shows again, stretching
 * the whole period on a new day, switching period chips and returning to the top. The function
 * that `answerWith` returns gives the requests sent to an endpoint so far, which is how the tests
 * count and inspect reloads. A plain loop replaces the row window, and the test that sets the date
 * puts the real clock back when it finishes.
 */
import dayjs from 'dayjs'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import type { SetupContext } from 'vue'
import { chipRange, periodChips } from '@/components/picker/periodChips'
import { pageUrl } from '@/platform/pages'
import { hidePage, runHooks, showPage } from '@/platform/pages/stack'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { noteDay } from '@/utils/today'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import DetailList from './DetailList.vue'

// Without a layout the real one shows no row.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  default: {
    props: ['rows'],
    setup:
      (props: { rows: object[] }, { slots }: SetupContext) =>
      () =>
        props.rows.map(item => slots.default!({ item })),
  },
}))
afterEach(() => vi.restoreAllMocks())

it('reads its customers again when the page shows again, as one of them may have been assigned meanwhile', async () => {
  saveAuthConfig({ user: { currentRoleCode: 'XSJL' } as any })
  // The stub reads this variable at each request, so a later assignment changes what the next load
  // returns.
  let saleName = '许诺'
  const sent = answerWith({
    'add-custom-list': () => ({ data: [{ cusId: 1, oppId: 2, cusName: '林晓', saleName }], totalRecords: 1 }),
  })
  const { page, root } = mount(DetailList, { types: ['NEW'] })
  await vi.waitFor(() => expect(root.textContent).toContain('许诺'))
  expect(sent('add-custom-list')).toHaveLength(1)

  hidePage(page)
  saleName = '苏念'
  showPage(page)
  // Checked before the second answer can arrive: the old rows have to stay while the list reloads.
  expect(root.textContent).toContain('林晓')
  await vi.waitFor(() => expect(root.textContent).toContain('苏念'))
})

it('includes the new day in "全部" the next morning, without going back to the first page', async () => {
  const turnTo = (day: string) => {
    // Only `Date` is faked, so timers go on running for real.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T08:00`) })
    noteDay()
  }
  // The real clock has to return before `noteDay` runs, or the faked day would be noted again.
  onTestFinished(() => {
    vi.useRealTimers()
    noteDay()
  })
  turnTo('2026-12-30')
  // Sixty records at twenty a page make three pages, so page 2 is neither the first nor the last
  // when the day changes.
  const sent = answerWith({
    'add-custom-list': ({ pageNo }: { pageNo: number }) => ({
      data: Array(20).fill({ cusName: `第${pageNo}页` }),
      totalRecords: 60,
    }),
  })
  const { startTime, endTime } = chipRange(periodChips[0], periodChips[0].days!(dayjs()))
  const url = pageUrl('/list', { startTime, endTime, selectDateIndex: 0 })
  const { page, root } = mount(DetailList, { types: ['NEW'] }, url)
  await vi.waitFor(() => expect(root.textContent).toContain('第1页'))
  runHooks(page, 'reachBottom')
  await vi.waitFor(() => expect(root.textContent).toContain('第2页'))

  turnTo('2026-12-31')
  // Pages 1 and 2 took two requests, and the new day asks for both again, which makes four.
  await vi.waitFor(() => expect(sent('add-custom-list')).toHaveLength(4))
  expect(root.textContent).toContain('第2页')
  // 86,400,000 ms is one day: the start stays where it was and the end moves from 30 to 31
  // December.
  expect(sent('add-custom-list').slice(2)).toMatchObject(
    [1, 2].map(pageNo => ({ pageNo, startTime, endTime: endTime + 86_400_000 })),
  )
})

it('asks for today when "今日" is tapped in a list that was opened on an earlier day', async () => {
  const sent = answerWith({ 'add-custom-list': () => ({ data: [{ cusName: '林晓' }], totalRecords: 1 }) })
  const { startTime, endTime } = chipRange(periodChips[1], [dayjs('2024-05-01')])
  const url = pageUrl('/list', { startTime, endTime, selectDateIndex: 1 })
  const { root } = mount(DetailList, { types: ['NEW'] }, url)
  await vi.waitFor(() => expect(root.textContent).toContain('林晓'))
  const chips = [...root.querySelectorAll<HTMLElement>('.period-chips [role=tab]')]
  chips.find(chip => chip.textContent?.trim() === '今日')!.click()
  await vi.waitFor(() => expect(sent('add-custom-list')).toHaveLength(2))
  // The route carried 1 May 2024, so a start later than that range's end shows that the tap took a
  // current date.
  expect(sent('add-custom-list')[1].startTime).toBeGreaterThan(endTime)
})

it('goes to the top, where the new count and dates are, when another period is chosen', async () => {
  answerWith({ 'add-custom-list': () => ({ data: [{ cusName: '林晓' }], totalRecords: 1 }) })
  const { page, root } = mount(DetailList, { types: ['NEW'] })
  await vi.waitFor(() => expect(root.textContent).toContain('林晓'))
  page.scroller.value = root
  root.scrollTop = 900
  root.querySelectorAll<HTMLElement>('.period-chips [role=tab]')[2].click()
  await vi.waitFor(() => expect(root.scrollTop).toBe(0))
})
