/*
 * Opens pictures full screen and offers a menu to send or save the one on show. Both choices first
 * download the picture and then hand its local path to the platform.
 */
import { showToast } from '@/platform/dialogs'
import { download } from '@/platform/http'
import { reportError } from '@/platform/log'
import { previewPictures, saveToAlbum } from '@/platform/media'
import { share } from '@/platform/share'

async function withPicture(url: string, use: (path: string) => Promise<void>, failure: string) {
  let path: string
  try {
    path = (await download({ url })).filePath
  } catch (error) {
    reportError('picture not loaded', error, url)
    return
  }
  // Someone who cancels gets no message; other failures show the given one.
  await use(path).catch(({ reason }) => reason !== 'cancelled' && showToast(failure))
}

const save = (url: string) =>
  withPicture(
    url,
    async path => {
      await saveToAlbum(path)
      showToast('保存成功')
    },
    '保存失败',
  )

const sendToFriend = (url: string) => withPicture(url, path => share('system', { image: path }), '分享失败')

/** Markdown and the browser escape an address that the gallery has as it came. */
function plainAddress(url: string) {
  try {
    // Throws on an invalid address or a broken escape; the address is then compared as it stands.
    return decodeURI(new URL(url, location.href).href)
  } catch {
    return url
  }
}

/** Full screen; a long press sends or saves the picture on show. */
export function previewPictureWithMenu(url: string, gallery: string[] = []) {
  const at = gallery.findIndex(one => plainAddress(one) === plainAddress(url))
  const urls = at < 0 ? [url] : gallery
  return previewPictures({
    urls,
    current: Math.max(0, at),
    menu: {
      items: ['发送给朋友', '保存图片'],
      // The index counts in the list that was opened, which may be the tapped picture alone.
      onChoose: (item, picture) => void (item === 0 ? sendToFriend : save)(urls[picture]),
    },
  })
}
