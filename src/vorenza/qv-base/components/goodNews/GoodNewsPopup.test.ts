import { expect, it, onTestFinished, vi } from 'vitest'
import { h, ref } from 'vue'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import GoodNewsPopup from './GoodNewsPopup.vue'

it.each([
  ['a poster on show', true],
  ['one that was closed before it had loaded', false],
])('reports %s as read: %s', async (_, isOpen) => {
  const downloaded = Promise.withResolvers<object>()
  onTestFinished(standIn('http', { download: () => downloaded.promise as never }))
  const visible = ref(true)
  const read = vi.fn()
  mount(() =>
    h(GoodNewsPopup, {
      imageUrl: 'https://a.cn/poster.png',
      visible: visible.value,
      onGetGoodNewsSuccess: read,
    }),
  )
  visible.value = isOpen
  downloaded.resolve({ status: 200, filePath: 'poster.png' })
  await new Promise(done => setTimeout(done))
  expect(read).toHaveBeenCalledTimes(Number(isOpen))
})
