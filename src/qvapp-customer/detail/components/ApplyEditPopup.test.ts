/*
 * Sends a note through the popup, lets it close, and opens the same mounted instance again to see
 * an empty field. A small parent owns `visible`, as the popup only asks for changes through its
 * event.
 */
import { h, nextTick, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { provideDetail } from '../context'
import ApplyEditPopup from './ApplyEditPopup.vue'

it('opens without the note that was sent last', async () => {
  const backend = useBackend({ 'GET /customer/customer-collaborate/config': { data: { id: '37' } } })
  onTestFinished(backend.end)
  const visible = ref(true)
  const { root, tap } = mount({
    setup() {
      provideDetail().vorId = '1'
      const setVisible = (now: boolean) => void (visible.value = now)
      return () => h(ApplyEditPopup, { visible: visible.value, 'onUpdate:visible': setVisible })
    },
  })
  await typeInto(root.querySelector('textarea'), '周末复访')
  await tap('发送请求')
  await vi.waitFor(() => expect(visible.value).toBe(false))
  expect(backend.requests.at(-1)!.data.comment).toBe('周末复访')
  // Lets the closed state be rendered first; closing and opening within one tick would reach the
  // popup as no change.
  await nextTick()
  visible.value = true
  await nextTick()
  expect(root.querySelector('textarea')!.value).toBe('')
})
