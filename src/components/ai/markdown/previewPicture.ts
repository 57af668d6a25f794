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
  await use(path).catch(() => showToast(failure))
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

/** Full screen; a long press sends or saves the picture on show. */
export function previewPictureWithMenu(url: string, gallery: string[] = []) {
  const urls = gallery.length ? gallery : [url]
  return previewPictures({
    urls,
    current: Math.max(0, urls.indexOf(url)),
    menu: {
      items: ['发送给朋友', '保存图片'],
      onChoose: (item, picture) => void (item === 0 ? sendToFriend : save)(urls[picture]),
    },
  })
}
