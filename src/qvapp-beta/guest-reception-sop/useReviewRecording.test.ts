import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import type { PankeRecorder } from '@/services/pankeRecorder'
import { useReviewRecording } from './useReviewRecording'

const recorder = {
  allow: async () => true,
  start: async () => 'recording',
  stop: async () => ({ path: '_doc/review.mp3', seconds: 7 }),
  isRecording: () => false,
  hasTake: () => false,
  forget() {},
  onInterrupted() {},
} as unknown as PankeRecorder

function openReview(visitId: string) {
  const scope = effectScope()
  const review = { vorId: '1', visitId, sopId: '38', earlierSeconds: 60 }
  return { ...scope.run(() => useReviewRecording(() => review, recorder))!, close: () => scope.stop() }
}
const settled = () => new Promise(resolve => setTimeout(resolve))

it('keeps a recording for its review when the page is closed from outside, until it is submitted', async () => {
  const first = openReview('a')
  await first.record()
  first.close()
  await settled()

  expect(await openReview('b').resume()).toBeUndefined()
  const again = openReview('a')
  expect(await again.resume()).toMatchObject({ sopId: '38', earlierSeconds: 60, path: '_doc/review.mp3' })
  expect([again.state.value, again.seconds.value]).toEqual(['stopped', 7])

  await again.giveUp()
  expect(await openReview('a').resume()).toBeUndefined()
})
