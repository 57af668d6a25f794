/** Files and pictures that an embedded page hands to the phone. */
import { ask, showToast } from '@/platform/dialogs'
import { filesIn, removeFile } from '@/platform/files'
import { download } from '@/platform/http'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { saveToAlbum } from '@/platform/media'
import { openSettings } from '@/platform/permissions'
import { downloadAndOpenFile, FileFailure } from '@/utils/FileUtils'

const pictureExtension = /\.(?:jpe?g|png|gif|webp|bmp|tiff|heic|heif|avif)$/i

/** Of an address without its query, in lower case; ".jpg" when it has none. */
export const guessExtension = (address: string) =>
  pictureExtension.exec(address.split(/[?#]/)[0])?.[0].toLowerCase() ?? '.jpg'

function downloadProblem(error: unknown): string {
  if (!(error instanceof FileFailure)) return '下载失败，请稍后重试'
  if (error.step !== 'load') return '打开文件失败'
  // A status is an answer; anything else is none.
  return typeof error.cause === 'number' ? '下载失败，请稍后重试' : '下载失败，请检查网络'
}

export async function downloadFile(payload: Record<string, any>) {
  const url = payload.url || payload.downloadUrl
  if (!url) return showToast('缺少下载地址')
  const open = () => downloadAndOpenFile({ url, fileName: '' })
  try {
    await (payload.showLoading === false
      ? open()
      : masked(payload.loadingTitle || '下载中...', open, { taps: 'leave' }))
  } catch (error) {
    reportError('download', error)
    showToast(downloadProblem(error))
  }
}

const kept = 'qv-save-img-'

async function keepPicture(url: string) {
  // Pictures kept earlier are in the album by now.
  for (const { name, path } of await filesIn('_doc')) if (name.startsWith(kept)) await removeFile(path)
  const name = `${kept}${Date.now()}-${Math.floor(Math.random() * 1000)}${guessExtension(url)}`
  const { status, filePath } = await download({ url, filePath: `_doc/${name}` })
  if (status !== 200 || !filePath) throw new Error(`picture: HTTP ${status}`)
  await saveToAlbum(filePath)
}

const isDenied = (error: unknown) => /auth denied|auth deny/.test(String((error as Error)?.message))

export async function saveImage(payload: Record<string, any>) {
  const url = payload.url || payload.imageUrl
  if (!url) return showToast('缺少图片地址')
  const failure = await masked(payload.loadingTitle || '保存中...', () => keepPicture(url)).then(
    () => undefined,
    error => error ?? true,
  )
  if (!failure) return showToast(payload.successToast || '已保存到相册')
  reportError('save picture', failure)
  if (failure.reason === 'cancelled') return
  if (failure.reason === 'notAvailable') return showToast('当前端暂不支持保存图片')
  if (!isDenied(failure)) return showToast(payload.failToast || '保存失败')
  const content = '保存图片需要相册权限，请在系统设置中开启。'
  if (await ask({ title: '提示', content, confirmText: '去设置' }))
    await openSettings('app').catch(error => reportError('settings', error))
}
