import { expect, it, vi } from 'vitest'
import { ask } from './dialogs'

const button = (name: 'confirm' | 'cancel') => document.querySelector<HTMLElement>(`.van-dialog__${name}`)
const settled = () => new Promise(done => setTimeout(done))

it('keeps a question open until its action succeeds, and ignores taps while it runs', async () => {
  let finish = () => {}
  const onConfirm = vi.fn(() => new Promise<void>(done => (finish = done)))
  onConfirm.mockRejectedValueOnce(new Error('offline'))
  const onAnswer = vi.fn()
  void ask({ title: '确认删除？', onConfirm }).then(onAnswer)
  await vi.dynamicImportSettled()
  await settled()

  for (const name of ['confirm', 'confirm', 'confirm', 'cancel'] as const) {
    button(name)!.click()
    await settled()
  }
  expect(onConfirm).toHaveBeenCalledTimes(2)
  expect(onAnswer).not.toHaveBeenCalled()
  finish()
  await settled()
  expect(onAnswer).toHaveBeenCalledWith(true)
})
