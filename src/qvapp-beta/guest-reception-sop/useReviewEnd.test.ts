/*
 * Runs useReviewEnd against a faked recording whose upload gives a chosen answer, with dialogs and
 * network type mocked. Each case opens a review in one recorder state, answers the dialogs in the
 * order they are asked, and checks what was submitted, retried or discarded.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { ask, chooseAction, showToast } from '@/platform/dialogs'
import { networkType } from '@/platform/system'
import { useReviewEnd } from './useReviewEnd'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/system')

type State = 'idle' | 'recording' | 'stopped' | 'late'
function openReview(state: State, sent: object) {
  const recording = {
    state: ref(state),
    upload: vi.fn(async () => sent),
    submitted: vi.fn(),
    discard: vi.fn(),
    stopClock() {},
  }
  const review = {
    submit: vi.fn(async () => true),
    // Runs the work at once, without locking anything, and passes its result through.
    save: (work: () => Promise<boolean>) => work(),
    isOnTop: () => true,
    makeNormal: vi.fn(),
    retry: vi.fn(),
  }
  const end = useReviewEnd({
    ...review,
    recording: recording as never,
    isRecorded: ref(true),
    durationText: ref('00:01:00'),
  })
  return { ...recording, ...review, ...end }
}

beforeEach(() => {
  // The reset drops the answers set by the previous case, so the network type has to be set again
  // after it.
  vi.resetAllMocks()
  vi.mocked(networkType).mockResolvedValue('none')
})

it('submits by itself when the file of a slow recorder arrives', async () => {
  const review = openReview('late', { failed: 'late' })
  expect(await review.endReview()).toBe(false)
  expect(showToast).toHaveBeenCalledWith('录音文件仍在保存，完成后将自动提交')
  expect([review.submitted.mock.calls, review.retry.mock.calls]).toEqual([[], []])
  // Going from 'late' to 'stopped' is what the watcher waits for; it runs only with the next tick.
  review.state.value = 'stopped'
  await nextTick()
  expect(review.retry).toHaveBeenCalledOnce()
})

it('ends without a recording as a normal review, once the user agrees', async () => {
  const review = openReview('idle', { failed: 'none' })
  vi.mocked(ask).mockResolvedValueOnce(false)
  expect([await review.endReview(), review.submit.mock.calls]).toEqual([false, []])
  vi.mocked(ask).mockResolvedValueOnce(true)
  // The stage 3 goes out alone, without a file id.
  expect([await review.endReview(), review.submit.mock.calls]).toEqual([true, [[3]]])
  expect(review.makeNormal).toHaveBeenCalledOnce()
})

it('keeps the recording of a user who leaves without a network', async () => {
  const review = openReview('stopped', { failed: 'upload' })
  vi.mocked(chooseAction).mockResolvedValueOnce(0)
  vi.mocked(ask).mockResolvedValueOnce(true)
  expect(await review.mayLeave()).toBe(true)
  expect(vi.mocked(ask).mock.lastCall?.[0].content).toBe('录音已保存，联网后可继续提交')
  expect([review.discard.mock.calls, review.submitted.mock.calls]).toEqual([[], []])
})

it.each([true, false])('discards a running recording only after a question: %s', async isSure => {
  const review = openReview('recording', {})
  vi.mocked(chooseAction).mockResolvedValueOnce(1)
  vi.mocked(ask).mockResolvedValueOnce(isSure)
  expect(await review.mayLeave()).toBe(isSure)
  // Number(isSure) is the expected count of discards: 1 after a yes, 0 after a no. Neither answer
  // may lead to an upload.
  expect([review.discard.mock.calls.length, review.upload.mock.calls]).toEqual([Number(isSure), []])
})
