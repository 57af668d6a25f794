/** Shows a file of the knowledge base. */
import { previewResourceFile, type ResourceFile } from '@/api/resourceFilesApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { previewPictures } from '@/platform/media'
import { openPage, pageUrl } from '@/platform/pages'
import { downloadAndOpenFile, type FileFailure } from '@/utils/FileUtils'

/**
 * Throws when the answer holds no address, so that both callers meet it in the same `catch` as a
 * failed request.
 */
async function previewUrl(id: string) {
  const { data } = await previewResourceFile(id)
  if (!data?.url) throw new Error('no preview address')
  return data.url
}

async function openDocument(id: string, name = '') {
  try {
    await masked('', async () => downloadAndOpenFile({ url: await previewUrl(id), fileName: name }))
  } catch (error) {
    reportError('knowledge file', error)
    // Only an error whose `step` is 'open' counts as a failed preview. The error of `previewUrl`
    // has no step and so reads as a failed download.
    showToast((error as FileFailure).step === 'open' ? '预览失败，请稍后再试' : '下载失败')
  }
}

export async function openResource(file: Partial<ResourceFile>, kind: string): Promise<void> {
  const id = String(file.id || file.resourceId || '')
  // The risk is checked before the state and the kind. A file without a risk value is refused too,
  // because only 'NORMAL' passes.
  if (file.risk !== 'NORMAL') return showToast('风险文件，无法预览')
  if (file.state === 'RECYCLED') return showToast('文件已删除，无法预览')
  if (kind === 'video' || kind === 'audio')
    return void (await openPage(
      pageUrl('/qvapp-resources/resources/previewMedia', { id, name: file.name, type: kind }),
    ))
  if (kind === 'dir')
    return void (await openPage(pageUrl('/qvapp-resources/resources/projectLib', { dirId: id })))
  if (kind === 'doc') return openDocument(id, file.name)
  // A kind that has no viewer here ends without a message.
  if (kind !== 'picture') return
  try {
    await previewPictures({ urls: [await previewUrl(id)] })
  } catch (error) {
    reportError('knowledge picture', error)
  }
}
