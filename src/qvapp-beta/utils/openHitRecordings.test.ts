/*
 * Checks that the loading state lasts as long as the search for hit recordings, and that an empty
 * result ends in a toast.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { openHitRecordings } from './openHitRecordings'

it('lets nobody begin something else while it looks for the recordings to open', async () => {
  // Does nothing until the backend handler replaces it, so the request must have arrived before it
  // is called.
  let respond = () => {}
  const backend = useBackend({
    'POST /ai-voice/audio/nlp/customer:hitList': () =>
      new Promise(done => (respond = () => done({ data: [] }))),
  })
  onTestFinished(backend.end)
  const opened = openHitRecordings({ value: '学区' }, '7')
  await expect.poll(() => backend.requests).toHaveLength(1)
  expect(backend.isLoading()).toBe(true)
  respond()
  await opened
  expect([backend.isLoading(), backend.toasts]).toEqual([false, ['暂无音频']])
})
