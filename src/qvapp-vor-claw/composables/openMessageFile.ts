import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { pageStack } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { downloadAndOpenFile } from '@/utils/FileUtils'
import { fetchDownloadLink } from './clawApi'
import type { ClawMessageFile } from './clawMessage'

const resolving = new Set<string>()

async function downloadMessageFile(url: string, fileName: string) {
  try {
    await masked('下载中...', () => downloadAndOpenFile({ url, fileName }), { taps: true })
  } catch (error) {
    reportError('file download', error)
    showToast(failureText(error, '文件下载失败'))
  }
}

/** Downloads and opens a file of a message or of the file centre. */
export async function openMessageFile(file: ClawMessageFile, conversationId = '') {
  const { available, url, fileId, name, artifactSource } = file
  if (available === false) return showToast('该历史文件暂不可下载')
  if (url && /^https?:\/\//i.test(url)) return downloadMessageFile(url, name)
  if (!fileId) return showToast('文件 ID 无效')
  if (resolving.has(fileId)) return
  resolving.add(fileId)
  const page = pageStack().at(-1)
  try {
    const { data } = await fetchDownloadLink(fileId, artifactSource === 'qoder' ? conversationId : undefined)
    if (page !== pageStack().at(-1)) return
    if (data?.status === 'PREPARING') showToast('文件正在准备中，请稍后重试')
    else if (data?.url) await downloadMessageFile(data.url, data.filename || name)
    else showToast('获取下载链接失败')
  } finally {
    resolving.delete(fileId)
  }
}
