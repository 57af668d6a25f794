import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import SelectConsultantPopup from './SelectConsultantPopup.vue'

it.each([
  ['hands over a consultant who may receive', false, 1],
  ['hands over nobody once it has been closed', true, 0],
])('%s', async (_, isClosed, choices) => {
  let checked: (() => void) | undefined
  const backend = useBackend({
    'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales': { data: { enableSales: [{ saleId: '7' }] } },
    'POST /vazaviv-crm/crm/sign/v2/visit/check-sale-valid': () =>
      new Promise(done => (checked = () => done({ data: { enableReceive: true } }))),
  })
  onTestFinished(backend.end)
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const onConfirm = vi.fn()
  const { tap, view } = mount(SelectConsultantPopup, { onConfirm })
  view.show({ saleId: '7', sourceType: 'genghuan' })
  await tap('确定')
  await vi.waitFor(() => expect(checked).toBeTruthy())
  if (isClosed) await tap('关闭')
  checked!()
  await new Promise(done => setTimeout(done, 20))
  await vi.waitFor(() => expect(onConfirm).toHaveBeenCalledTimes(choices))
  expect(ask).not.toHaveBeenCalled()
})
