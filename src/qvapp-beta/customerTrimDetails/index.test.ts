/*
 * Deletes a voice review whose request fails although the record is gone, and expects the page to
 * drop it and still report the network error.
 */
import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ReviewRecords from './index.page.vue'

it('drops a record that was deleted without an answer', async () => {
  // Both answers share this array: the delete pops the entry before it fails, and later reads copy
  // what is left.
  const eventRecordInfos = [{ type: 2, sopType: 3, bizId: '8', name: '语音盘客' }]
  const backend = useBackend({
    'GET /panke/app/panke/v2/detail': () => ({ data: { eventRecordInfos: [...eventRecordInfos] } }),
    'DELETE /panke/panke/sop/v2/delete': () => (eventRecordInfos.pop(), new Error('request:fail')),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { root, tap } = mount(ReviewRecords, {}, '?eventRecordId=4')
  await expect.poll(() => root.textContent).toContain('语音盘客')
  await tap('删除')
  await expect.poll(() => root.textContent).not.toContain('语音盘客')
  expect(backend.toasts.at(-1)).toBe('网络开小差～')
})
