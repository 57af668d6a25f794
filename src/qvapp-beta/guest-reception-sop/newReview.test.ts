import { expect, it, onTestFinished, vi } from 'vitest'
import { type SentRequest, useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Review from './index.page.vue'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))

const created = { id: '8', visitId: '9', stage: 1, status: 1 }
const finished = { id: '6', visitId: '9', stage: 3, status: 3 }
it.each([
  ['that was stored all the same', { data: created }, [undefined, '8'], '上一步'],
  ['that never arrived', { data: finished }, [undefined, undefined], '上一步'],
  ['whose fate is still unknown', new Error('request:fail'), [undefined], '下一步'],
])('creates a review %s only once', async (_, last, ids, button) => {
  const sent: (string | undefined)[] = []
  const backend = useBackend({
    'GET /panke/panke/sop/last-panke-sop': last,
    'POST /panke/panke/sop/v2/submit': ({ data }: SentRequest) => {
      sent.push(data.id)
      return sent.length === 1 ? new Error('request:fail') : { data: data.id ?? '9' }
    },
  })
  onTestFinished(backend.end)
  const { tap, root } = mount(Review, {}, '?id=7&visitId=9&type=4')
  const lookedUp = () => backend.paths().filter(path => path.includes('last-panke-sop')).length
  await tap('下一步')
  await expect.poll(() => sent).toHaveLength(1)
  expect(lookedUp()).toBe(0)
  await tap('下一步')
  await expect.poll(lookedUp).toBe(1)
  await expect.poll(backend.isLoading).toBe(false)
  await expect.poll(() => [sent, root.textContent]).toEqual([ids, expect.stringContaining(button)])
})
