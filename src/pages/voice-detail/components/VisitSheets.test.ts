import { h, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail } from '../context'
import VisitSheets from './VisitSheets.vue'

it('restores a special visit in the service in which it was marked', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const sheets = ref<InstanceType<typeof VisitSheets>>()
  const { root, tap } = mount({
    setup() {
      const detail = provideVoiceDetail()
      detail.offer({ getCard: async () => {} })
      detail.visitCard = { visitId: '61', visitSpecial: 1 }
      return () => h(VisitSheets, { ref: sheets })
    },
  })
  sheets.value!.openVisitMenu()
  await tap('恢复正常来访')
  await vi.waitFor(() => expect(root.textContent).toContain('特殊原因'))
  await tap('恢复正常来访')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['已恢复正常来访']))
  expect(backend.paths()).toEqual(['POST /ai-voice/visit/special'])
})
