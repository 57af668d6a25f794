import { subAppHttp } from '@/vorenza/qv-base/http'

export type UploadFiles = string | { name: string; uri: string }[]

/** Uploads one file, given by its path, or a list of files in one request. */
export function uploadSubAppFile<T = string>(
  url: string,
  file: UploadFiles,
  fileType = 'image',
  formData: Record<string, unknown> = {},
  isShowLoading = true,
) {
  const params = Array.isArray(file)
    ? { files: file, formData: { ...formData, fileNumber: file.length } }
    : { filePath: file, fileType, formData: { ...formData }, name: 'file' }
  return subAppHttp.FILE<T>({ url, params, isShowLoading, loadingMask: true, loadingText: '文件上传中' })
}
