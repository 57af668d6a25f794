/*
 * Puts questions and failure toasts through the real popup code, with only `openToast` replaced by
 * a mock. The question tests click the rendered buttons or close the top layer, then check what
 * the promise of `ask` gives and, in the first one, how often the action ran. The toast table runs
 * on fake timers: each row plays its own sequence around a failed request, and once the waiting
 * time is over the messages handed to `openToast` are compared.
 */
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { createApp, h, withDirectives } from 'vue'
import { ask, loadDialogs, showToast } from './dialogs'
import { vFailure } from './dialogs/shownFailures'
import { closeTopLayer } from './layers'
import { makePage, stack, unloadPage } from './pages/stack'

vi.mock('./dialogs/kit', async actual => ({ ...(await actual<object>()), openToast: vi.fn() }))
beforeAll(loadDialogs)

const button = (name: 'confirm' | 'cancel') => document.querySelector<HTMLElement>(`.van-dialog__${name}`)
/**
 * A timer task runs after the promise callbacks already queued, so the dialog has reacted by then.
 */
const settled = () => new Promise(done => setTimeout(done))

it('keeps a question open until its action succeeds, and ignores taps and the system back while it runs', async () => {
  let finish = () => {}
  const onConfirm = vi.fn(() => new Promise<void>(done => (finish = done)))
  // Only the first call fails; the next one gets the promise that `finish` resolves.
  onConfirm.mockRejectedValueOnce(new Error('offline'))
  const onAnswer = vi.fn()
  void ask({ title: '确认删除？', onConfirm }).then(onAnswer)
  await vi.dynamicImportSettled()
  await settled()

  for (const name of ['confirm', 'confirm', 'confirm', 'cancel'] as const) {
    button(name)!.click()
    await settled()
  }
  closeTopLayer()
  await settled()
  // The first tap fails and leaves the question open, the second starts the pending run; the
  // third, the cancel and the back change nothing during it.
  expect(onConfirm).toHaveBeenCalledTimes(2)
  expect(onAnswer).not.toHaveBeenCalled()
  finish()
  await settled()
  expect(onAnswer).toHaveBeenCalledWith(true)
})

it('takes a system back for a no', async () => {
  const answer = ask({ title: '确认删除？', onConfirm: () => {} })
  await vi.dynamicImportSettled()
  await settled()
  closeTopLayer()
  expect(await answer).toBe(false)
})

it('closes a question whose action has failed together with its page', async () => {
  const page = makePage('/orders', {})
  // Must come before the confirm tap: a failed action ties the question to the page on top at that
  // moment.
  stack.push(page)
  const answer = ask({ title: '确认删除？', onConfirm: () => Promise.reject(new Error('session over')) })
  await vi.dynamicImportSettled()
  await settled()
  button('confirm')!.click()
  await settled()
  stack.pop()
  unloadPage(page)
  expect(await answer).toBe(false)
})

/** Returns a function that removes the text again. */
function showOnPage(text: string, failure?: string) {
  // Without `failure` the directive notes the paragraph's own text.
  const page = createApp(() => withDirectives(h('p', text), [[vFailure, failure]]))
  page.mount(document.body.appendChild(document.createElement('section')))
  onTestFinished(() => page.unmount())
  return () => page.unmount()
}
const later = (ms: number) => vi.advanceTimersByTimeAsync(ms)
/** What lies on top wherever the page is asked. */
const point = (element: Element | null) => (document.elementFromPoint = () => element)
const fail = () => showToast({ title: '名单加载失败', unlessOnPage: true })

// The check comes 100 ms after the toast call: a text aged 1000 + 100 ms is within the 1500 ms of
// `isShown`, one aged 5000 + 100 ms is not.
it.each<[string, () => unknown, string[]]>([
  ['that the page shows', () => (fail(), showOnPage('名单加载失败，点击重试')), []],
  ['that the page shortens', () => (fail(), showOnPage('名单，点击重试', '名单加载失败')), []],
  ['that came with another one', async () => (showOnPage('名单加载失败'), await later(1000), fail()), []],
  ['on a page that is left at once', () => (fail(), showOnPage('名单加载失败')()), ['名单加载失败']],
  [
    'in the words of an older one',
    async () => (showOnPage('名单加载失败'), await later(5000), fail()),
    ['名单加载失败'],
  ],
  ['below the fold', () => (fail(), showOnPage('名单加载失败'), point(null)), ['名单加载失败']],
  ['on a page that slides in', () => (fail(), showOnPage('名单加载失败'), point(document.body)), []],
  ['beside another one', () => (fail(), showOnPage('权限加载失败')), ['名单加载失败']],
  ['before another toast', () => (fail(), showToast('保存成功')), ['保存成功']],
])('toasts a failure unless it can be read on the page: one %s', async (_, happens, toasts) => {
  const { openToast } = await loadDialogs()
  vi.mocked(openToast).mockClear()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // An element without width counts as not on screen. The middle of this box is (50, 20).
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 100, 40))
  // Set before `happens`, so that a row can replace it through `point`.
  document.elementFromPoint = () => document.querySelector('section:last-of-type p')
  await happens()
  await later(100)
  expect(vi.mocked(openToast).mock.calls.map(([{ message }]) => message)).toEqual(toasts)
})
