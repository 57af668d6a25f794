import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import * as dialogs from '@/platform/dialogs'
import { useBackend } from '@/qv-base/testing/backend'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import visit from './visit'

it.each([
  ['merges the uploaded recordings and loads again', true],
  ['sends nothing when the user declines', false],
])('%s', async (_, agrees) => {
  const backend = useBackend()
  vi.spyOn(dialogs, 'ask').mockImplementation(async options => {
    if (agrees) await options.onConfirm?.()
    return agrees
  })
  const reload = vi.fn(async () => {})
  let detail: VoiceDetail
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ ...visit(detail), reload, checkOutsideToast: () => false })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  detail!.options = { virtualId: '71' }

  await detail!.commands.fragmentMerge()
  expect(backend.requests).toMatchObject(agrees ? [{ data: { id: '71' } }] : [])
  expect(reload).toHaveBeenCalledTimes(Number(agrees))
  app.unmount()
  backend.end()
  vi.restoreAllMocks()
})
