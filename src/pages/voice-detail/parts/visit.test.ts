/*
 * Checks the visit part against a faked backend and dialog: merging uploaded recordings, and
 * opening the visit menu while the card is still unknown. Each test builds its own detail and
 * offers `visit` together with mocks of the commands it calls from elsewhere.
 */
import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import * as dialogs from '@/platform/dialogs'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import visit from './visit'

it.each([
  ['merges the uploaded recordings and loads again', true],
  ['sends nothing when the user declines', false],
])('%s', async (_, agrees) => {
  const backend = useBackend()
  // Agreeing runs `onConfirm` before the answer resolves, so the request is sent from inside
  // `ask`; declining sends none.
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
  // `Number(agrees)` is the expected count: 1 reload after a merge, 0 after declining.
  expect(reload).toHaveBeenCalledTimes(Number(agrees))
  app.unmount()
  backend.end()
  vi.restoreAllMocks()
})

it('asks for the visit again before it offers anything, and never to bind a recording whose visit is unknown', async () => {
  const handleAction = vi.fn()
  const getCard = vi.fn(async () => {})
  let detail!: VoiceDetail
  mountSetup(() => {
    detail = provideVoiceDetail()
    detail.offer({ ...visit(detail), handleAction, getCard, checkOutsideToast: () => false })
  })
  // `getCard` leaves `isCardKnown` false here, so the command ends after asking once.
  await detail.commands.openVisitMenu()
  expect([getCard.mock.calls.length, handleAction.mock.calls]).toEqual([1, []])
  // Now the card becomes known but holds no visit id, which leads to `bind`.
  getCard.mockImplementationOnce(async () => void (detail.isCardKnown = true))
  await detail.commands.openVisitMenu()
  expect(handleAction).toHaveBeenCalledWith('bind')
})
