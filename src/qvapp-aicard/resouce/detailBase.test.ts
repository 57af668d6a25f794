/*
 * Opens a recording with a search word in its address, steps to the second of two hits, and checks
 * that a reload on the next day doesn't throw the reader back to the first.
 */
import { expect, it, onTestFinished } from 'vitest'
import { pageUrl } from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import Recording from './detail-base.page.vue'

it('stays at the chosen hit when the recording is read again the next morning', async () => {
  const transcriptList = [1, 2].map(at => ({ text: '采光好', beginTime: at * 1000, endTime: at * 2000 }))
  const path = 'GET /ai-voice/app/audio/detail'
  const backend = useBackend({ [path]: () => ({ data: { id: '7', transcriptList: [...transcriptList] } }) })
  onTestFinished(backend.end)
  const { root, tap } = mount(Recording, {}, pageUrl('', { id: '7', onSearchKey: '采光' }))
  const count = () => root.querySelector('.count')?.textContent
  await expect.poll(count).toBe('1/2')
  await tap('下一处')

  const before = backend.requests.length
  beginNextDay()
  // Only requests made after the change of day count, since the first opening has already read the
  // same path.
  await expect.poll(() => backend.paths().slice(before).join()).toContain(path)
  await new Promise(done => setTimeout(done))
  expect(count()).toBe('2/2')
})
