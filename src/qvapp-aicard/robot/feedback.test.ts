/*
 * Mounts the assistant page against a fake backend and rates an answer as not helpful, first while
 * the feedback request fails and then when it succeeds.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Assistant from './index.page.vue'

it('keeps the reason of a dislike until it was sent', async () => {
  const feedback = 'POST /vorane-audio/panke/ai/chat/feedback'
  const backend = useBackend({
    'POST /vorane-audio/panke/ai/chat/content': { data: [{ content: '三房' }] },
    [feedback]: new Error('offline'),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Assistant, {}, '?id=1&keyword=户型')
  await tap('发送')
  await tap('没帮助')
  await tap('内容不准确')
  await tap('提交')
  await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
  // A panel that is fading out is still in the DOM, so the leave class has to rule it out.
  const field = () => root.querySelector('.panel:not(.panel-leave-active) textarea')
  expect(field()).toHaveProperty('value', '内容不准确')
  // Without this entry the next feedback request no longer meets the error.
  delete backend.answers[feedback]
  await typeInto(field() as HTMLTextAreaElement, '')
  await tap('提交')
  await vi.waitFor(() => expect(field()).toBeNull())
  expect(backend.toasts.at(-1)).toBe('已反馈')
  // Another reason would never be sent.
  await tap('没帮助')
  expect(field()).toBeNull()
})
