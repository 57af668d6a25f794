import { expect, it, onTestFinished, vi } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import MethodNamePopup from './MethodNamePopup.vue'

it('leaves pinyin alone while it is composed, and drops blanks afterwards', async () => {
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp({ render: () => h(MethodNamePopup, { title: '分类名称', value: '', visible: true }) })
  app.mount(root)
  onTestFinished(() => app.unmount())
  const input = await vi.waitUntil(() => document.querySelector('input'))
  async function send(name: string, value: string) {
    input.value = value
    input.dispatchEvent(new Event(name, { bubbles: true }))
    await nextTick()
    await nextTick()
  }

  await send('compositionstart', '')
  await send('input', 'ke hu')
  expect(input.value).toBe('ke hu')
  await send('input', '客 户')
  await send('compositionend', '客 户')
  expect(input.value).toBe('客户')
})
