/*
 * Clicks the filter button of the journey list and holds back the options, so that the page on top
 * can be a different one by the time they arrive. With entry 1 on top, which is the list's own
 * page, one page is opened. With entry 2 on top, none is.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { openPage, pageStack } from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import StaffJourneyList from './StaffJourneyList.vue'

vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  usePage: () => ({ entry: { id: 1 } }),
  pageStack: vi.fn(),
  openPage: vi.fn(),
}))
// Clears the call counts too; otherwise the second case, which expects 0 openings, would still see
// the one from the first.
afterEach(() => vi.resetAllMocks())

it.each([
  ['opens', 1, 1],
  ['do not open over the page that the user has gone on to', 2, 0],
])('filters whose options come late %s', async (_, top, opened) => {
  let answer = () => {}
  const backend = useBackend({
    'GET /staff/app/sales-center/staff/5/detail/journey/options': () =>
      new Promise(done => (answer = () => done({ data: { eventTypes: [], visitStages: [] } }))),
  })
  vi.mocked(openPage).mockResolvedValue({ ok: true } as never)
  vi.mocked(pageStack).mockReturnValue([{ id: top }] as never)
  onTestFinished(backend.end)
  const { root } = mount(StaffJourneyList, { targetUserId: '5' })
  root.querySelector<HTMLElement>('header button')!.click()
  await vi.waitFor(() => expect(backend.paths().join()).toContain('/journey/options'))
  answer()
  // Asked just before the move.
  await vi.waitFor(() => expect(pageStack).toHaveBeenCalled())
  expect(openPage).toHaveBeenCalledTimes(opened)
})
