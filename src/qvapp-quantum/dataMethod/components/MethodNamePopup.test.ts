import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import MethodNamePopup from './MethodNamePopup.vue'

it('leaves pinyin alone while it is composed, and drops blanks afterwards', async () => {
  const { root } = mount(MethodNamePopup, { title: '分类名称', value: '', visible: true })
  const input = await vi.waitUntil(() => root.querySelector('input'))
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
