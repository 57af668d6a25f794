import { fileInfo, filesIn, removeFile } from '@/platform/files'
import { logNote, reportError } from '@/platform/log'
import { asPhoneError } from '@/platform/phone'
import { systemInfo } from '@/platform/system'
import { failureOf, SyncFailure } from './recordingSync/failure'
import type { StagedFiles } from './recordingSync/phone'

type Operation = 'read' | 'remove'

/** Which step on which phone went wrong. */
export interface FileDiagnostic {
  localPath: string
  operation: Operation
  stage: string
  platform: string
  /** iOS: the path that the file URL stands for. */
  nativePath?: string
  exists?: boolean
}

const isSize = (size: unknown) => Number.isSafeInteger(size) && (size as number) >= 0

const supportedPlatforms = ['ios', 'android', 'harmony', 'harmonyos']
/** The app's own folders have relative paths on every system. */
const isOwnPath = (path: string) => /^_(?:doc|downloads|temp)\//.test(path)

/** iOS takes absolute paths and their file URLs; returns '' for any other path. */
function nativePathOf(localPath: string) {
  if (isOwnPath(localPath)) return localPath
  try {
    const path = localPath.startsWith('file://') ? decodeURIComponent(new URL(localPath).pathname) : localPath
    return path.length > 1 && path.startsWith('/') ? path : ''
  } catch {
    return ''
  }
}

/** "read" answers the size, "remove" whether there was a file; a file that is gone already is no failure. */
export async function accessStagedFile(
  localPath: string,
  operation: Operation,
  files: Pick<StagedFiles, 'fileInfo' | 'removeFile' | 'filesIn'> = { fileInfo, removeFile, filesIn },
): Promise<{ size?: number; deleted?: boolean }> {
  const diagnostic: FileDiagnostic = {
    localPath,
    operation,
    stage: 'platform',
    platform: systemInfo().platform,
  }
  const refuse = (code: string, message: string) => new SyncFailure(code, message, diagnostic)
  try {
    if (!localPath || typeof localPath !== 'string')
      throw refuse('LOCAL_PATH_MISSING', '背板录音本地路径为空')
    if (!supportedPlatforms.includes(diagnostic.platform))
      throw refuse('LOCAL_FILE_PLATFORM_UNSUPPORTED', '当前系统不支持访问背板录音本地文件')
    const path = diagnostic.platform === 'ios' ? nativePathOf(localPath) : localPath
    if (!path) throw refuse('LOCAL_PATH_INVALID', '背板录音本地路径无效')
    if (path !== localPath) diagnostic.nativePath = path
    diagnostic.stage = operation
    const refuseFolder = async () => {
      if ((await files.filesIn(path)).length) throw refuse('LOCAL_PATH_NOT_FILE', '背板录音本地路径不是文件')
    }
    if (operation === 'remove') {
      const deleted = await files.removeFile(path)
      diagnostic.exists = deleted
      if (!deleted) await refuseFolder()
      if (!deleted) logNote('panel recording already deleted', diagnostic)
      return { deleted }
    }
    const { size } = await files.fileInfo(path).catch(async thrown => {
      if (asPhoneError(thrown).reason === 'notFound') await refuseFolder()
      throw thrown
    })
    diagnostic.exists = true
    if (!isSize(size)) throw refuse('LOCAL_FILE_SIZE_INVALID', '背板录音本地文件大小无效')
    return { size }
  } catch (thrown) {
    const failure =
      thrown instanceof SyncFailure ? thrown : refuse(...describe(thrown, operation, diagnostic))
    reportError('file of a panel recording', failure, diagnostic)
    throw failure
  }
}

function describe(thrown: unknown, operation: Operation, diagnostic: FileDiagnostic): [string, string] {
  const { reason, message } = asPhoneError(thrown)
  if (reason === 'notFound') {
    diagnostic.exists = false
    return ['LOCAL_FILE_MISSING', '背板录音本地文件不存在']
  }
  if (reason === 'notAvailable') return ['NATIVE_FILE_SYSTEM_UNAVAILABLE', message]
  return operation === 'read' ? ['LOCAL_FILE_INFO_FAILED', message] : ['LOCAL_FILE_REMOVE_FAILED', message]
}

/** In the form of the platform's file-information call. */
export type FileInfoReader = (options: {
  filePath: string
  success(info: { size: number }): void
  fail(thrown: unknown): void
}) => void

export const stagedFileReader =
  (files?: StagedFiles): FileInfoReader =>
  ({ filePath, success, fail }) =>
    void accessStagedFile(filePath, 'read', files).then(({ size }) => success({ size: size! }), fail)

export async function readStagedFileSize(localPath: string, read: FileInfoReader): Promise<number> {
  if (!localPath) throw new SyncFailure('LOCAL_PATH_MISSING', '背板录音本地路径为空')
  if (typeof read !== 'function')
    throw new SyncFailure('LOCAL_FILE_INFO_FAILED', '当前环境不支持读取背板录音文件信息')
  const info = await new Promise<{ size: number }>((success, fail) =>
    read({ filePath: localPath, success, fail }),
  ).catch(thrown => {
    if ((thrown as SyncFailure | undefined)?.diagnostic) throw thrown
    throw new SyncFailure('LOCAL_FILE_INFO_FAILED', '读取背板录音本地文件信息失败')
  })
  if (!Number.isFinite(info?.size) || info.size < 0)
    throw new SyncFailure('LOCAL_FILE_SIZE_INVALID', '背板录音本地文件大小无效')
  return info.size
}

export interface FileCheck {
  valid: boolean
  localFileSize: number | null
  errorCode: string
  errorMessage: string
  diagnostic?: unknown
}

/** Whether a download is whole. */
export async function verifyDownloadedFile(
  download: { isFinish: boolean; localPath: string; deviceFileSize: number },
  read: FileInfoReader,
): Promise<FileCheck> {
  const invalid = (errorCode: string, errorMessage: string, localFileSize: number | null = null) => ({
    valid: false,
    localFileSize,
    errorCode,
    errorMessage,
  })
  const { isFinish, localPath, deviceFileSize } = download
  if (isFinish !== true) return invalid('DOWNLOAD_NOT_FINISHED', '背板录音下载未完成')
  if (!localPath) return invalid('LOCAL_PATH_MISSING', '背板录音本地路径为空')
  try {
    const size = await readStagedFileSize(localPath, read)
    if (size === deviceFileSize) return { valid: true, localFileSize: size, errorCode: '', errorMessage: '' }
    const text = `背板录音文件大小不一致：设备 ${deviceFileSize} 字节，本地 ${size} 字节`
    return invalid('LOCAL_FILE_SIZE_MISMATCH', text, size)
  } catch (thrown) {
    const { code, message, diagnostic } = failureOf(thrown)
    return { ...invalid(code, message), ...(diagnostic ? { diagnostic } : {}) }
  }
}
