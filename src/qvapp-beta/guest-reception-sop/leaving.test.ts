/*
 * Checks what happens to a review when its page is left or something else wants to close it. The
 * first test holds the upload open, leaves the page by one of two ways back, and then lets the
 * upload finish, which must still lead to the submitted call. The second asks mayCloseAll for
 * permission while the recording state and the mounting of the page change, and counts the
 * questions put to the user.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { ref } from 'vue'
import { mayCloseAll } from '@/composables/forms'
import { standIn } from '@/platform/phone'
import { stack, takesBack } from '@/platform/pages/stack'
import { noteRecording } from '@/platform/recording'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Review from './index.page.vue'
import { useReviewRecording } from './useReviewRecording'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))
vi.mock('./useReviewRecording')

type Opened = ReturnType<typeof mount>
const endReview = ({ tap }: Opened) => tap('结束盘客')
const endWhileLeaving = ({ tap }: Opened) => tap('退出盘客')
const topBar = ({ tap }: Opened) => tap('返回')
const phoneBack = async ({ page }: Opened) => void takesBack(page)

it.each([
  ['the top bar', topBar, endReview],
  ["the phone's back", phoneBack, endReview],
  ['the top bar, after a first tap on leaving', topBar, endWhileLeaving],
  ["the phone's back, for somebody who ended it to leave", phoneBack, endWhileLeaving],
])('can be left by %s while it is being sent', async (_, back, end) => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const state = ref('recording')
  // Holds the resolver of the pending upload, so the test decides when sending ends. It does
  // nothing until upload has been called.
  let uploaded = (_: object) => {}
  const upload = () => {
    // The recording stops at once while its file is still on the way, which is the moment in which
    // the page is left.
    state.value = 'stopped'
    return new Promise(done => (uploaded = done))
  }
  const rest = { resume: async () => ({ about: { sopId: '8' } }), stopClock() {}, submitted: vi.fn() }
  vi.mocked(useReviewRecording).mockReturnValue({ state, seconds: ref(0), upload, ...rest } as never)
  const ask = vi.fn(async (_: { title: string; content: string }) => true)
  onTestFinished(standIn('dialogs', { ask, chooseAction: async () => 0, showToast() {} }))
  const review = mount(Review, {}, '?id=7&visitId=9&type=3&stage=2')
  stack.push(review.page)
  // Going back also unmounts the page, so whatever follows the upload has to run without it.
  const goBack = vi.fn(async () => (stack.pop(), review.unmount(), { ok: true }))
  onTestFinished(standIn('pages', { goBack }))

  await vi.waitFor(() => expect(review.root.textContent).toContain('结束盘客'))
  await end(review)
  await vi.waitFor(() => expect(state.value).toBe('stopped'))
  // The question whether to go on recording must be gone, as there is no recording left to go on
  // with.
  expect(review.root.textContent).not.toContain('要继续录音吗')
  await back(review)
  await vi.waitFor(() => expect(goBack).toHaveBeenCalledOnce())
  // The one question asked on the way out has to tell the user that the recording is kept.
  expect(ask.mock.calls.map(([{ content }]) => content)).toEqual([expect.stringContaining('录音会保留')])

  uploaded({ fileId: '5' })
  await vi.waitFor(() => expect(rest.submitted).toHaveBeenCalledOnce())
  // Waits one more turn, so a second question or a second step back, made after the submit, would
  // be caught.
  await new Promise(done => setTimeout(done))
  expect([ask, goBack].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})

it('asks once before another project, tab or account ends its recording, and still reads again meanwhile', async () => {
  const backend = useBackend({ 'POST /panke/panke/sop/v2/submit': new Error('request:fail') })
  onTestFinished(backend.end)
  const recording = {
    state: ref('recording'),
    seconds: ref(0),
    resume: async () => ({ about: { sopId: '' } }),
  }
  vi.mocked(useReviewRecording).mockReturnValue(recording as never)
  const ask = vi.fn(async (_: { cancelText: string }) => false)
  onTestFinished(standIn('dialogs', { ask, showToast() {} }))
  const review = mount(Review, {}, '?id=7&visitId=9&type=3')
  const reads = () => backend.paths().filter(path => path === 'GET /customer/customer/detail/7').length
  await review.tap('下一步')
  // The submit fails, yet the customer is read a second time while the recording runs.
  await expect.poll(reads).toBe(2)

  expect(await mayCloseAll()).toBe(false)
  ask.mockResolvedValue(true)
  // With a recording noted for the whole app as well as the one of this page, the user must still
  // get a single question.
  onTestFinished(noteRecording())
  expect(await mayCloseAll({ endsRecording: true })).toBe(true)
  expect(ask.mock.calls.map(([{ cancelText }]) => cancelText)).toEqual(['继续录音', '继续录音'])
  // From here on nobody is asked: first because the recording has stopped, then because the page
  // is gone although the state says recording again. The count therefore stays at 2.
  recording.state.value = 'stopped'
  expect(await mayCloseAll()).toBe(true)
  review.unmount()
  recording.state.value = 'recording'
  expect(await mayCloseAll()).toBe(true)
  expect(ask).toHaveBeenCalledTimes(2)
})
