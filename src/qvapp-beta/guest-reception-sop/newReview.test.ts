/*
 * Covers a creating request that fails without an answer. The first test lets the server either
 * have the review or not, and follows the ids sent until the page reaches its next step. The
 * second freezes the clock by hand and checks that time spent before and after the failure is
 * added up.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { type SentRequest, useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Review from './index.page.vue'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))

const created = { id: '8', visitId: '9', type: 4, stage: 1, status: 1 }
const finished = { id: '6', visitId: '9', type: 4, stage: 3, status: 3 }
it.each([
  ['was stored all the same', created, [undefined, '8'], 1],
  ['never arrived', finished, [undefined, undefined], 2],
])('creates a review only once when the first request %s', async (_, last, ids, taps) => {
  const sent: (string | undefined)[] = []
  const backend = useBackend({
    'GET /panke/panke/sop/last-panke-sop': { data: finished },
    'POST /panke/panke/sop/v2/submit': ({ data }: SentRequest) => {
      // Whatever the server kept becomes visible as soon as the first request arrives, before its
      // failure reaches the page.
      backend.answers['GET /panke/panke/sop/last-panke-sop'] = { data: last }
      sent.push(data.id)
      return sent.length === 1 ? new Error('request:fail') : { data: data.id ?? '9' }
    },
  })
  onTestFinished(backend.end)
  const { tap, root } = mount(Review, {}, '?id=7&visitId=9&type=4')
  for (let tapped = 1; tapped <= taps; tapped++) {
    await tap('下一步')
    // When the review was stored, one tap must send twice: max(1, 2 - 1 + 1) = 2, the second time
    // with id 8. When it never arrived, the first tap sends once, max(1, 2 - 2 + 1) = 1, and the
    // second tap brings the total to 2.
    await expect.poll(() => sent).toHaveLength(Math.max(tapped, ids.length - taps + tapped))
    await expect.poll(backend.isLoading).toBe(false)
  }
  await expect.poll(() => [sent, root.textContent]).toEqual([ids, expect.stringContaining('上一步')])
})

it('goes on counting the time of a review whose request got no answer', async () => {
  const last = 'GET /panke/panke/sop/last-panke-sop'
  const backend = useBackend({ 'POST /panke/panke/sop/v2/submit': new Error('request:fail') })
  onTestFinished(backend.end)
  const now = vi.spyOn(performance, 'now').mockReturnValue(0)
  onTestFinished(() => now.mockRestore())
  const { tap, root } = mount(Review, {}, '?id=7&visitId=9&type=4')
  await expect.poll(() => root.textContent).toContain('下一步')
  // One minute passes before the failing tap and another after it, so the page has to show
  // 00:02:00.
  now.mockReturnValue(60_000)
  const reads = backend.paths().filter(path => path === last).length
  await tap('下一步')
  // The first look is for the review, the second for what the page shows.
  await expect.poll(() => backend.paths().filter(path => path === last).length).toBe(reads + 2)
  now.mockReturnValue(120_000)
  // The default limit of a poll is one second, which could be too short for a clock that the page
  // redraws in its own time.
  await expect.poll(() => root.textContent, { timeout: 3000 }).toContain('00:02:00')
})
