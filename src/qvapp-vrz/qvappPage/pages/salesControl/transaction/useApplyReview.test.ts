import { afterEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { goBack, pageStack } from '@/platform/pages'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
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
