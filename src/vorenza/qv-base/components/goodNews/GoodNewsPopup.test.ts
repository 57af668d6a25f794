/*
 * Checks that a poster counts as read only if the popup is still open when its picture arrives.
 * The test holds the download back and finishes it by hand.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import GoodNewsPopup from './GoodNewsPopup.vue'

it.each([
  ['a poster on show', true],
  ['one that was closed before it had loaded', false],
])('reports %s as read: %s', async (_, isOpen) => {
  let arrive = () => {}
  const download = () =>
    new Promise<any>(done => (arrive = () => done({ status: 200, filePath: 'poster.png' })))
  onTestFinished(standIn('http', { download }))
  onTestFinished(standIn('files', { fileUrl: async (path: string) => path }))
  const visible = ref(true)
  const read = vi.fn()
  mount(() =>
    h(GoodNewsPopup, {
      imageUrl: 'https://a.cn/poster.png',
      visible: visible.value,
      onGetGoodNewsSuccess: read,
    }),
  )
  // The popup must have taken in the new state before the picture arrives, so the order of these
  // steps matters.
  visible.value = isOpen
  await nextTick()
  arrive()
  // A timer turn lets the pending promises settle; without it the expected zero calls would prove
  // little.
  await new Promise(done => setTimeout(done))
  expect(read).toHaveBeenCalledTimes(Number(isOpen))
})
