/*
 * Mounts the review page with a stubbed recording whose file is late, and checks when the page
 * submits by itself. The first upload fails as late and the page shows a toast. Once the state
 * turns to stopped the page would upload again, but an open popup joined to it holds that back.
 * Closing the popup releases the second upload, unless the page has been unmounted by then.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { ref } from 'vue'
import { joinForms, useForm } from '@/composables/forms'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Review from './index.page.vue'
import { useReviewRecording } from './useReviewRecording'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))
vi.mock('./useReviewRecording')

it.each([
  ['ends by itself once the recording has come and the open popup is closed', false, 1],
  ['does not end after the user has left the page', true, 0],
])('%s', async (_, isLeft, ended) => {
  const state = ref('late')
  // The answer follows the state at the moment of the call, so the same stub fails first and
  // succeeds later.
  const upload = vi.fn(async () => (state.value === 'late' ? { failed: 'late' } : { fileId: '5' }))
  const rest = { resume: async () => ({ about: { sopId: '8' } }), stopClock() {}, submitted() {} }
  vi.mocked(useReviewRecording).mockReturnValue({ state, seconds: ref(0), upload, ...rest } as never)
  const replacePage = vi.fn()
  onTestFinished(standIn('pages', { replacePage }))
  const backend = useBackend({ 'POST /panke/panke/sop/v2/submit': { data: '8' } })
  onTestFinished(backend.end)
  const { page, tap, unmount } = mount(Review, {}, '?id=7&visitId=9&type=3&stage=2')
  await tap('结束盘客')
  await vi.waitFor(() => expect(backend.toasts).toContain('录音文件仍在保存，完成后将自动提交'))

  const popup = useForm('popup', { draft: () => undefined, close() {} })
  popup.begin()
  const place = joinForms(page.entry.id, popup.form)
  state.value = 'stopped'
  // Gives watchers a full turn of the event loop, so a second upload made too early would be
  // counted below.
  await new Promise(done => setTimeout(done))
  expect(upload).toHaveBeenCalledOnce()

  if (isLeft) unmount()
  popup.end()
  place.leave()
  await new Promise(done => setTimeout(done))
  await vi.waitFor(() => expect(replacePage).toHaveBeenCalledTimes(ended))
  // One upload is the late one from the tap. Ending by itself adds a second, so the totals are 2
  // and 1.
  expect(upload).toHaveBeenCalledTimes(1 + ended)
})
