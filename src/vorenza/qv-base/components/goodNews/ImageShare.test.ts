/*
 * Checks that closing the share sheet during the download stops the share. The download stays
 * pending until the test calls `arrive`.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, ref } from 'vue'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ImageShare from './ImageShare.vue'

it('shares nothing after the sheet was closed while the picture was on its way', async () => {
  const backend = useBackend()
  let arrive = () => {}
  const putBack = [
    standIn('http', {
      download: () => new Promise(done => (arrive = () => done({ status: 200, filePath: 'poster.png' }))),
    }),
    standIn('share', { share: async () => void shared() }),
  ]
  const shared = vi.fn()
  const showShare = ref(true)
  onTestFinished(() => {
    for (const put of putBack) put()
    backend.end()
  })
  const { tap } = mount(() =>
    h(ImageShare, {
      imageUrl: 'https://a.cn/poster.png',
      showShare: showShare.value,
      'onUpdate:showShare': (isOpen = false) => (showShare.value = isOpen),
    }),
  )
  await tap('微信好友')
  // Loading shows that the tap has started its work; closing the sheet earlier would test another
  // case.
  await vi.waitFor(() => expect(backend.isLoading()).toBe(true))
  showShare.value = false
  arrive()
  await vi.waitFor(() => expect(backend.isLoading()).toBe(false))
  // Gives a late share one more timer turn to show itself.
  await new Promise(done => setTimeout(done))
  expect(shared).not.toHaveBeenCalled()
})
