import { expect, it, vi } from 'vitest'
import { ask, showToast } from './dialogs'

vi.mock('./dialogs/newlyShown', () => ({ isNewlyShown: async (text: string) => text === '名单加载失败' }))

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

const failed = (title: string) => ({ title, unlessOnPage: true })
it.each([
  [
    'is said although the page shows the next one',
    [failed('权限加载失败'), failed('名单加载失败')],
    '权限加载失败',
  ],
  ['does not replace a later toast', [failed('权限加载失败'), '保存成功'], '保存成功'],
])('a failure that the page does not show %s', async (_, toasts, shown) => {
  toasts.forEach(toast => showToast(toast))
  await vi.dynamicImportSettled()
  await vi.waitFor(() => expect(document.querySelector('.van-toast')?.textContent).toBe(shown))
})
