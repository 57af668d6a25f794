/*
 * Runs `useApplyReview` through approvals and rejections on canned answers, with a faked page
 * stack that decides whether the review page is on top. The tests count the requests, the calls of
 * `goBack` and the refresh events to tell a closed page from one that stayed and loaded again. The
 * stack is set after mounting, because the page's own entry is needed for it.
 */
import { h, nextTick } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { goBack, pageStack } from '@/platform/pages'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import ApplyReviewPage from './components/ApplyReviewPage.vue'
import { type ApplyReview, useApplyReview } from './useApplyReview'

vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  goBack: vi.fn(),
  pageStack: vi.fn(),
}))
// Otherwise the stack and the call counts of one test would carry over into the next.
afterEach(() => vi.resetAllMocks())

it.each([
  ['closes the application', true, 1],
  ['leaves the page alone that the user has gone on to', false, 0],
])('an approval %s', async (_, isOnTop, closed) => {
  const sent = answerWith({})
  const told = vi.fn()
  const stop = events.on('detailUnocssRefresh', told)
  const { page, result: review } = mountSetup(() => useApplyReview({ onLoaded: () => {} }), '?applyId=7')
  const other = { ...page.entry, id: -1 }
  vi.mocked(pageStack).mockReturnValue([isOnTop ? page.entry : other])
  // Going back puts another page on top, as real navigation would. Without this the composable
  // would still find itself on top and load the application again.
  vi.mocked(goBack).mockImplementation(async () => {
    vi.mocked(pageStack).mockReturnValue([other])
    return { ok: true } as any
  })
  await review.through()
  expect(sent('approve')).toHaveLength(1)
  // This one request is the initial load: in both rows the page is no longer on top after the
  // save, so `decide` returns before its refresh.
  expect(sent('/app/detail')).toHaveLength(1)
  expect(goBack).toHaveBeenCalledTimes(closed)
  expect(told).toHaveBeenCalledTimes(1)
  stop()
})

it('reads an application and its list again after an approval without an answer', async () => {
  const sent = answerWith({ approve: failsWith('-88'), '/app/detail': { auditingStatus: 1 } })
  const told = vi.fn()
  const stop = events.on('detailUnocssRefresh', told)
  const { page, result: review } = mountSetup(() => useApplyReview({ onLoaded: () => {} }), '?applyId=7')
  vi.mocked(pageStack).mockReturnValue([page.entry])
  // The initial load has to be counted first, so that a second request can only come from the
  // refresh.
  await vi.waitFor(() => expect(sent('/app/detail')).toHaveLength(1))
  await review.through()
  await vi.waitFor(() => expect(sent('/app/detail').length).toBeGreaterThan(1))
  // No closing, but one event: it is emitted in a `finally`, so the list hears of a failed request
  // too.
  expect([goBack, told].map(spy => vi.mocked(spy).mock.calls.length)).toEqual([0, 1])
  stop()
})

it('closes an application whose rejection ends after its popup was closed', async () => {
  let release!: () => void
  const sent = answerWith({
    '/app/detail': { auditingStatus: 0 },
    // The rejection stays pending until `release` is called, which leaves time to close the popup
    // in between.
    reject: () => new Promise<void>(done => (release = done)),
  })
  let review!: ApplyReview
  const setup = () => {
    review = useApplyReview({ onLoaded: () => {} })
    return () => h(ApplyReviewPage, { review })
  }
  const { page } = mount({ setup }, {}, '?applyId=7')
  vi.mocked(pageStack).mockReturnValue([page.entry])
  vi.mocked(goBack).mockResolvedValue({ ok: true } as any)
  review.setReasonPopup(true)
  await nextTick()
  review.saveReason('价格有误', [])
  // `release` is assigned when the request is made, so calling it any earlier would fail.
  await vi.waitFor(() => expect(sent('reject')).toHaveLength(1))
  review.setReasonPopup(false)
  release()
  await vi.waitFor(() => expect(goBack).toHaveBeenCalledTimes(1))
})

// Status 2 is truthy and closes the popup after the refresh; status 0 is falsy and leaves it open.
it.each([
  ['closes once the application turns out to be rejected', 2, false],
  ['stays with what was typed while the application is under review', 0, true],
])('the reason popup of a rejection without an answer %s', async (_, auditingStatus, isOpen) => {
  const sent = answerWith({ 'app/reject': failsWith('-88'), '/app/detail': { auditingStatus } })
  const { page, result: review } = mountSetup(() => useApplyReview({ onLoaded: () => {} }), '?applyId=7')
  vi.mocked(pageStack).mockReturnValue([page.entry])
  await vi.waitFor(() => expect(sent('/app/detail')).toHaveLength(1))
  review.setReasonPopup(true)
  review.saveReason('价格有误', [])
  await vi.waitFor(() => expect(sent('/app/detail').length).toBeGreaterThan(1))
  // The request is counted before its answer is processed. One more turn of the timer queue lets
  // the popup react, or the row that expects it to stay open would pass too early.
  await new Promise(done => setTimeout(done))
  expect(review.showReasonPopup).toBe(isOpen)
})
