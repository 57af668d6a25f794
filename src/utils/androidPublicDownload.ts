import { saveToDownloads } from '@/platform/files'
import { reportError } from '@/platform/log'
import { systemInfo } from '@/platform/system'

/** Android has the shared Downloads collection from version 10 on. */
export function supportsPublicDownload(): boolean {
  const { platform, osVersion } = systemInfo()
  return platform === 'android' && parseInt(osVersion) >= 10
}

/** Copies one of the app's files into the phone's public Download folder. Shows nothing itself. */
export async function saveToPublicDownload(sourcePath: string, fileName: string): Promise<void> {
  if (!supportsPublicDownload()) throw new Error('当前 Android 版本不支持保存到公共下载目录')
  try {
    await saveToDownloads(sourcePath, fileName)
  } catch (error) {
    reportError('public download', error, sourcePath, fileName)
    throw error
  }
}
