/*
 * Checks that the album gets a local file: a picture on the web is downloaded first and its
 * temporary path saved, while a local path is saved directly.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { downloadImage } from '@/vorenza/qv-base/utils/downloadImage'
import { pictureOptions } from '../util/contentShare'
import ShareView from './ShareView.vue'

// Vitest moves this above the imports, so the component gets the mock as well.
vi.mock('@/vorenza/qv-base/utils/downloadImage', () => ({
  downloadImage: vi.fn(async () => '_temp/1/code.png'),
}))

it.each([
  ['https://x.net/code?id=7', '_temp/1/code.png'],
  ['_temp/2/poster.jpg', '_temp/2/poster.jpg'],
])('saves the picture %s to the album', async (imageUrl, path) => {
  const saveToAlbum = vi.fn(async () => {})
  onTestFinished(standIn('media', { saveToAlbum }))
  const { tap } = mount(ShareView, {
    visible: true,
    shareUrl: 'noUrl',
    imageUrl,
    shareOptions: pictureOptions,
  })
  await tap('保存图片')
  await vi.waitFor(() => expect(saveToAlbum).toHaveBeenCalledWith(path))
  // The two differ only for the web picture, the one case that expects a download.
  expect(vi.mocked(downloadImage).mock.calls.flat().includes(imageUrl)).toBe(imageUrl !== path)
})
