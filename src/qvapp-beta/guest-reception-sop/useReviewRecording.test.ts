/*
 * Checks that a recording outlives its page and is found again for the same visit until it is
 * submitted, and that an entry in the older storage form is taken over. Each opening builds its
 * own keeper, so a take can come back only through what was stored outside of it.
 */
import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { standIn } from '@/platform/phone'
import { phoneFacts } from '@/platform/storage'
import { createTakeKeeper } from '@/services/takes/takeKeeper'
import type { TakeRecorder } from '@/services/takes/takeRecorder'
import { reviewTakes, type RecordedReview } from './reviewTakes'
import { useReviewRecording } from './useReviewRecording'

standIn('files', { removeFile: async () => true })
/**
 * Each stop delivers the same file of 7 seconds, the number that the reopened review has to show.
 */
const recorder = {
  allow: async () => true,
  start: async () => 'recording',
  stop: async () => ({ path: '_doc/review.mp3', seconds: 7 }),
  isTaken: () => false,
  isRecording: () => false,
  hasTake: () => false,
  forget() {},
  onInterrupted() {},
  onLateFile() {},
} as unknown as TakeRecorder

function openReview(visitId: string) {
  // The scope lets the composable run without a component; stopping it fires onScopeDispose, as
  // closing the page would.
  const scope = effectScope()
  const review = { vorId: '1', visitId, sopId: '38', earlierSeconds: 60 }
  // As after a reload.
  const keeper = createTakeKeeper<RecordedReview>('sop', recorder, async () => ({ fileId: '900' }))
  return { ...scope.run(() => useReviewRecording(() => review, keeper))!, close: () => scope.stop() }
}
/**
 * close does not wait for the stop that it sets off, so one timer turn lets those promises settle.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))

it('keeps a recording for its review when the page is closed from outside, until it is submitted', async () => {
  const first = openReview('a')
  await first.record()
  first.close()
  await settled()

  // The vorId is the same, but another visit must not get the recording.
  expect(await openReview('b').resume()).toBeUndefined()
  const again = openReview('a')
  expect(await again.resume()).toMatchObject({
    about: { sopId: '38', earlierSeconds: 60 },
    pieces: [{ path: '_doc/review.mp3' }],
  })
  expect([again.state.value, again.seconds.value]).toEqual(['stopped', 7])

  await again.upload()
  again.submitted()
  expect(await openReview('a').resume()).toBeUndefined()
})

it('takes over what an older version of the app has kept', async () => {
  const review = { vorId: '1', visitId: 'a', sopId: '38', earlierSeconds: 60 }
  phoneFacts.set('reviewRecordings', [{ ...review, userId: '', path: '_doc/old.mp3', seconds: 9 }])
  const take = await reviewTakes().open('1/a')
  expect([take?.about, take?.pieces[0].path, phoneFacts.get('reviewRecordings')]).toEqual([
    review,
    '_doc/old.mp3',
    undefined,
  ])
})
