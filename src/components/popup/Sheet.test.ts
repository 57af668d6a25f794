import { createApp, h, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, showPage, stack } from '@/platform/pages/stack'
import Sheet from './Sheet.vue'

const chosen = vi.fn()
const visible = ref(false)
const root = document.createElement('div')
const page = makePage('/pages/index/index')
const app = createApp(() =>
  h(Sheet, { visible: visible.value }, () => h('button', { onClick: () => chosen() }, '删除')),
)

beforeEach(() => {
  document.body.append(root)
  stack.push(page)
  showPage(page)
  app.provide(pageKey, page).mount(root)
})
afterEach(() => {
  app.unmount()
  root.remove()
  stack.pop()
})

it('ignores the click of the press that opened it', async () => {
  const press = (on: Element) => on.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  press(document.body)
  visible.value = true
  await nextTick()
  await nextTick()
  const button = document.querySelector('.panel button') as HTMLElement
  button.click()
  expect(chosen).not.toHaveBeenCalled()
  press(button)
  button.click()
  expect(chosen).toHaveBeenCalledTimes(1)
})
