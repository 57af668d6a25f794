import { expect, it, onTestFinished, vi } from 'vitest'
import { createApp, h } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import CustomerTravel from './CustomerTravel.vue'

const detail = 'GET /ai-voice/app/virtually/visit/virtually-visit-detail'

it('names the reception that waits for its recording', async () => {
  // The detail itself does not carry the reception's id.
  const backend = useBackend({ [detail]: { data: { serviceStatus: 20, visit: { id: '61' } } } })
  const virtuallyVisitInfo = {
    id: '81',
    serviceStatus: -1,
    audioStatus: 'NO_AUDIO',
    abnormalAudioReason: 'VISIT_NO_IN_TIME',
  }
  const visit = { visitId: '61', visitTime: '2026-12-26 09:00:00', visitTimes: 1, virtuallyVisitInfo }
  const request = async () => ({ data: [{ type: 'aivoice', visit }] })
  const onOpenLastVisitBindPop = vi.fn()
  const app = createApp({ render: () => h(CustomerTravel, { vorId: '1', request, onOpenLastVisitBindPop }) })
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  onTestFinished(() => {
    app.unmount()
    root.remove()
    backend.end()
  })

  const chip = await vi.waitUntil(() =>
    [...root.querySelectorAll('button')].find(button => button.textContent?.includes('无录音')),
  )
  chip.click()
  await vi.waitUntil(() => onOpenLastVisitBindPop.mock.calls.length)
  expect(onOpenLastVisitBindPop.mock.calls[0][0]).toMatchObject({ virtuallyVisitId: '81' })
})
