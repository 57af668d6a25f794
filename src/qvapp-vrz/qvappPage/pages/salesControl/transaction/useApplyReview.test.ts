import { afterEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { goBack, pageStack } from '@/platform/pages'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { useApplyReview } from './useApplyReview'

vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  goBack: vi.fn(),
  pageStack: vi.fn(),
}))
afterEach(() => vi.resetAllMocks())

it.each([
  ['closes the application', true, 1],
  ['leaves the page alone that the user has gone on to', false, 0],
])('an approval %s', async (_, isOnTop, closed) => {
  const sent = answerWith({})
  vi.mocked(goBack).mockResolvedValue({ ok: true } as any)
  const told = vi.fn()
  const stop = events.on('detailUnocssRefresh', told)
  const { page, result: review } = mountSetup(() => useApplyReview({ onLoaded: () => {} }))
  vi.mocked(pageStack).mockReturnValue([isOnTop ? page.entry : { ...page.entry, id: -1 }])
  await review.through()
  expect(sent('approve')).toHaveLength(1)
  expect(goBack).toHaveBeenCalledTimes(closed)
  expect(told).toHaveBeenCalledTimes(1)
  stop()
})

it('reads an application and its list again after an approval without an answer', async () => {
  const sent = answerWith({ approve: failsWith('-88'), '/app/detail': { auditingStatus: 1 } })
  const told = vi.fn()
  const stop = events.on('detailUnocssRefresh', told)
  const { result: review } = mountSetup(() => useApplyReview({ onLoaded: () => {} }), '?applyId=7')
  await vi.waitFor(() => expect(sent('/app/detail')).toHaveLength(1))
  await review.through()
  await vi.waitFor(() => expect(sent('/app/detail')).toHaveLength(2))
  expect([goBack, told].map(spy => vi.mocked(spy).mock.calls.length)).toEqual([0, 1])
  stop()
})
