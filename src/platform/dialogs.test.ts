import { expect, it, vi } from 'vitest'
import { ask, showLoading } from './dialogs'
import { standIn } from './phone'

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

it('leaves the next page’s overlay alone when an earlier request ends late', () => {
  let shown = ''
  const putBack = standIn('dialogs', {
    showLoading: ({ title }: { title: string }) => (shown = title),
    hideLoading: () => (shown = ''),
  })
  const hideEarlier = showLoading({ title: '查询中' })
  const hide = showLoading({ title: '保存中' })
  hideEarlier()
  expect(shown).toBe('保存中')
  hide()
  expect(shown).toBe('')
  putBack()
})
