/*
 * Mounts the dialog, waits for its question to appear, and checks that unmounting the app removes
 * the question without calling onBack.
 */
import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import StaffDetailPermissionDialog from './StaffDetailPermissionDialog.vue'

it('takes its question along when the page is left another way', async () => {
  const putBack = standIn('system', { systemInfo: () => ({ platform: 'android' }) })
  const onBack = vi.fn()
  const app = createApp(StaffDetailPermissionDialog, { show: true, onBack })
  app.mount(document.createElement('div'))
  // The lookup covers the whole document, since the element that the app is mounted in is not
  // attached to it.
  const question = () => document.querySelector('.van-dialog')
  await vi.waitFor(() => expect(question()?.textContent).toContain('无权查看该员工详情'))

  app.unmount()
  await vi.waitFor(() => expect(question()).toBeNull())
  expect(onBack).not.toHaveBeenCalled()
  putBack()
})
