/*
 * Checks when a guide may appear, given that its picture takes time: not over a popup that opened
 * meanwhile, but well inside the popup that it explains.
 */
import { h, ref } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import Sheet from '@/components/popup/Sheet.vue'
import { storage } from '@/platform/storage'
import { mount } from '@/qv-base/testing/mount'
import GuidePage from './GuidePage.vue'

const info = { storageKey: 'guide', list: ['/a.png'], texts: ['从这里开始'] }
afterEach(() => storage.remove('guide'))

it.each([
  ['comes on a page', false, false, true],
  ['waits for another time when a popup has opened before its picture came', true, false, false],
  ['comes in the popup that it explains', true, true, true],
])('%s', async (_, isOpen, isInside, comes) => {
  // Lets the test decide when the picture is decoded.
  let pictureCame = () => {}
  const decode = vi
    .spyOn(HTMLImageElement.prototype, 'decode')
    .mockReturnValue(new Promise(done => (pictureCame = done)))
  const visible = ref(isInside)
  const guide = () => h(GuidePage, { info })
  const { root } = mount(() => [
    h(Sheet, { visible: visible.value }, () => (isInside ? guide() : '评论')),
    isInside ? undefined : guide(),
  ])
  // The guide must already be waiting for its picture before the popup changes, or the case in
  // between isn't tested.
  await vi.waitFor(() => expect(decode).toHaveBeenCalled())
  visible.value = isOpen
  await vi.waitFor(() => expect(root.querySelectorAll('.panel')).toHaveLength(isOpen ? 1 : 0))
  pictureCame()
  // Gives the guide time to appear, since its absence can't be waited for.
  await new Promise(done => setTimeout(done))
  expect(Boolean(root.querySelector('[alt="从这里开始"]'))).toBe(comes)
  // Appearing alone must not store the flag.
  expect(storage.get('guide')).toBeUndefined()
})
