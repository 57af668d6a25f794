import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import NfcTransfer from './nfcTransfer.page.vue'

const lost = new Error('request:fail')
function open(deviceStatus: number, path: string, respond: () => object) {
  const state = { deviceStatus }
  const backend = useBackend({
    'POST /saas/device/touch/to/touch/bind': () => ({ data: state }),
    'POST /saas/device/detail/info': { data: { deviceNo: 'B1', userName: '唐澈' } },
    [`POST /saas/device/${path}`]: respond,
  })
  onTestFinished(backend.end)
  return { state, backend, ...mount(NfcTransfer, {}, '/nfc?sn=B1&source=nfc') }
}

it('shows that a badge is bound when only the answer was lost', async () => {
  const { state, root, tap } = open(440, 'bind/info', () => ((state.deviceStatus = 460), lost))
  await tap('确认绑定')
  await vi.waitFor(() => expect(root.textContent).toContain('这是你的工牌'))
})

it('goes on to the binding when a badge was taken over without an answer', async () => {
  const { state, root, tap } = open(430, 'unbind/info', () => ((state.deviceStatus = 440), lost))
  await tap('换绑给我')
  await vi.waitFor(() => expect(root.textContent).toContain('确认绑定工牌'))
})
