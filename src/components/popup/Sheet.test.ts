/*
 * Mounts the sheet in a page that lies on the page stack and drives it through the shared refs
 * `visible` and `draft`. Each test gets a new app, while root, page and refs live on, so the
 * clean-up has to close the sheet and take the page off the stack again.
 */
import { createApp, h, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { hasInput } from '@/composables/forms'
import { ask } from '@/platform/dialogs'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, showPage, stack } from '@/platform/pages/stack'
import Sheet from './Sheet.vue'

vi.mock('@/platform/dialogs')

const chosen = vi.fn()
const visible = ref(false)
const draft = ref('')
const root = document.createElement('div')
const page = makePage('/pages/index/index')
const makeApp = () =>
  createApp(() =>
    h(Sheet, { visible: visible.value, draft: draft.value }, () =>
      h('button', { onClick: () => chosen() }, '删除'),
    ),
  )
let app: ReturnType<typeof makeApp>

beforeEach(() => {
  document.body.append(root)
  stack.push(page)
  showPage(page)
  app = makeApp()
  app.provide(pageKey, page).mount(root)
})
afterEach(() => {
  // The ref outlives the app: left true, the next test would mount its sheet already open.
  visible.value = false
  app.unmount()
  root.remove()
  stack.pop()
})

it('ignores the click of the press that opened it', async () => {
  // `click()` sends no pointerdown, so a press has to be sent by hand.
  const press = (on: Element) => on.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  press(document.body)
  visible.value = true
  await nextTick()
  await nextTick()
  const button = document.querySelector('.panel button') as HTMLElement
  // No press has begun since the sheet opened, so this click still counts as part of the opening
  // one.
  button.click()
  expect(chosen).not.toHaveBeenCalled()
  press(button)
  button.click()
  expect(chosen).toHaveBeenCalledTimes(1)
})

it('withdraws the question about unsaved input when a running save closes it', async () => {
  // This promise never settles, so the question is still open when the sheet closes.
  vi.mocked(ask).mockReturnValue(new Promise(() => {}))
  visible.value = true
  await nextTick()
  await nextTick()
  draft.value = '新签名'
  await nextTick()
  document.querySelector('.panel')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  const { signal } = vi.mocked(ask).mock.lastCall![0]
  expect(signal!.aborted).toBe(false)
  visible.value = false
  await nextTick()
  expect(signal!.aborted).toBe(true)
})

it('counts no field of the page below as input, even when it opens over the focused one', async () => {
  const field = root.appendChild(document.createElement('input'))
  field.value = '138 1234 6620'
  field.focus()
  visible.value = true
  await nextTick()
  // The value changes while the sheet is open, yet the field lies outside it and must not count.
  field.value = '13812346620'
  expect(hasInput()).toBe(false)
})

it('takes a second tap that lands on its mask while it closes', async () => {
  const failed = vi.fn()
  // Vue passes an error from a click handler to this function; `click()` itself would not throw
  // it.
  app.config.errorHandler = failed
  visible.value = true
  await nextTick()
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  // Fetched before closing, so that the tap reaches the mask however far the closing has got.
  const mask = document.querySelector<HTMLElement>('.mask')!
  visible.value = false
  await nextTick()
  mask.click()
  expect(failed).not.toHaveBeenCalled()
})
