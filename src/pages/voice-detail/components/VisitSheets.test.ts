/*
 * Tests the visit sheets against a fake backend and judges them by the requests they send. `open`
 * mounts them in a page context with a special visit, while the customer's page is said to lie
 * beneath this one.
 */
import { h, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail } from '../context'
import VisitSheets from './VisitSheets.vue'

vi.mock('../pageBeneath', () => ({ isCustomerBeneath: () => true }))

function open() {
  const backend = useBackend()
  onTestFinished(backend.end)
  const sheets = ref<InstanceType<typeof VisitSheets>>()
  const page = mount({
    setup() {
      const detail = provideVoiceDetail()
      detail.offer({ getCard: async () => {} })
      detail.visitCard = { visitId: '61', customerId: '21', visitSpecial: 1 }
      return () => h(VisitSheets, { ref: sheets })
    },
  })
  return { backend, sheets, ...page }
}

it('leads to the new customer of a recording that was bound anew, not back to the former one', async () => {
  const { backend, sheets, tap } = open()
  // After a new binding the page beneath shows the former customer, so the id has to be looked up.
  // Going back would send no request.
  events.emit('bindResult', { success: true, audioId: '1' })
  sheets.value!.openVisitMenu()
  await tap('查看详情')
  await vi.waitFor(() => expect(backend.paths()).toEqual(['GET /ai-voice/app/customer/get-vor-id']))
})

it('restores a special visit in the service in which it was marked', async () => {
  const { backend, sheets, root, tap } = open()
  sheets.value!.openVisitMenu()
  await tap('恢复正常来访')
  await vi.waitFor(() => expect(root.textContent).toContain('特殊原因'))
  // The first tap chose the menu entry; this one confirms in the sheet that shows the reason.
  await tap('恢复正常来访')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['已恢复正常来访']))
  expect(backend.paths()).toEqual(['POST /ai-voice/visit/special'])
})
