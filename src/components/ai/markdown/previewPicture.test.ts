/*
 * Checks which pictures the preview receives and at which one it opens, with the platform's media
 * calls mocked.
 */
import { expect, it, vi } from 'vitest'
import { previewPictures } from '@/platform/media'
import { previewPictureWithMenu } from './previewPicture'

vi.mock('@/platform/media', () => ({ previewPictures: vi.fn(), saveToAlbum: vi.fn() }))

/**
 * The second address is unescaped, while the tapped one has its characters and space
 * percent-encoded; both have to count as the same picture.
 */
const gallery = ['https://files.example/1.png', 'https://files.example/户型 图.png?a=1&b=2']

it.each([
  [
    'its place in the gallery',
    'https://files.example/%E6%88%B7%E5%9E%8B%20%E5%9B%BE.png?a=1&b=2',
    gallery,
    1,
  ],
  ['itself when the gallery lacks it', 'https://web.example/3.png', ['https://web.example/3.png'], 0],
])('opens a picture on %s', async (_, tapped, urls, current) => {
  await previewPictureWithMenu(tapped, gallery)
  expect(previewPictures).toHaveBeenLastCalledWith(expect.objectContaining({ urls, current }))
})
