import { AppConfig } from '@/config/baseUrl'
import { fileDigest, fileInfo } from '@/platform/files'
import { withoutAnswer } from '@/platform/http/fetch'
import { reportError } from '@/platform/log'
import { recordingSent } from '@/platform/recorder'
import { getDataType } from '@/utils/dataType'
import { isOk, type HttpAnswer } from '../http/http'
import { SAAS_UPLOAD_FILE_URL } from '../http/interfaces/saas'
import { inSession } from '../sessionWork'
import { completePartUpload, partCount, preparePartUpload, sendPart } from './partUpload'
import { getThirdAuthProjectInfo, getToken } from './store'

export interface PartUploadOptions {
  filePath: string
  /** Bytes of one part, at least 1 MiB. */
  fileSize?: number
  /** The most parts under way at once. */
  maxErupt?: number
  /** Tries of a part, the first one included. */
  retry?: number
  isPrivate?: boolean
  fileName?: string
  fileType?: string
  tenantId?: string
  appId?: string
  bizId?: string
  useNativeFileInfo?: boolean
  /** "none" for uploads in the background. */
  isShowToast?: 'error' | 'none'
  /** The share that is done, as "0.2500". */
  stepCallback?: (done: string) => void
  finishCallback?: (result: PartUploadResult) => void
}
export interface UploadedFile {
  fileId: string
  uploadId: string
  previewUrl: string
  id: string
}
/** Code "0" is a success. */
export interface PartUploadResult {
  code: number | string
  msg: string
  data?: UploadedFile & Record<string, any>
}

const megabyte = 1024 * 1024
const defaults = {
  fileSize: 5 * megabyte,
  // A browser opens six connections to an address, and the app's own requests need some.
  maxErupt: 4,
  retry: 3,
  isPrivate: true,
  fileName: '',
  useNativeFileInfo: false,
  isShowToast: 'error' as const,
  stepCallback: () => {},
  finishCallback: () => {},
}
type Options = PartUploadOptions & typeof defaults

const isPositive = (value: unknown) => getDataType(value) === 'number' && (value as number) > 0

/** What is wrong with the options, or nothing. */
function faultOf(options: Options) {
  const { filePath, fileSize, maxErupt, retry, isPrivate, stepCallback } = options
  if (!filePath || getDataType(filePath) !== 'string') return '文件地址无效'
  if (getDataType(fileSize) !== 'number') return '文件分片大小无效'
  if (fileSize < megabyte) return '文件分片大小最小1M'
  if (!isPositive(maxErupt)) return '文件分片最大并发数无效'
  if (!isPositive(retry)) return '文件分片失败重试次数无效'
  if (getDataType(isPrivate) !== 'boolean') return '文件是否私有参数无效'
  if (getDataType(stepCallback) !== 'function') return '进度回调函数无效'
}

async function infoOf(path: unknown, native: boolean, hasDigest: boolean) {
  if (getDataType(path) !== 'string') return { code: '-1', data: {}, msg: '文件路径无效' }
  try {
    const info = await fileInfo(path as string)
    if (native) return { code: 0, data: { size: info.size }, msg: 'ok' }
    const digest = hasDigest ? { digest: await fileDigest(path as string) } : {}
    return { code: 0, data: { ...info, ...digest }, msg: 'ok' }
  } catch (thrown) {
    if (!native) return { code: -1, data: thrown as object, msg: '获取文件信息失败' }
    const isMissing = (thrown as { reason?: string }).reason === 'notFound'
    return {
      code: -1,
      data: thrown as object,
      msg: isMissing ? '原生文件路径不存在' : '获取原生文件信息失败',
    }
  }
}

/** `data` holds `size`, and `digest` unless `native`. */
export const readFileInfo = (path: string, native = false) =>
  infoOf(path, native, true) as Promise<{ code: number | string; data: any; msg: string }>

let uploads = 0

async function upload(options: Options): Promise<PartUploadResult> {
  const { filePath, fileSize: partSize, maxErupt, retry, stepCallback } = options
  // Reading a whole film for its digest would take longer than sending its first parts.
  const info = await infoOf(filePath, options.useNativeFileInfo, false)
  if (info.code !== 0) return info as PartUploadResult
  const fileSize = (info.data as { size: number }).size
  if (!fileSize) return { code: '-1', msg: '文件内容为空' }

  const { isPrivate, tenantId, appId, bizId, isShowToast } = options
  const file = {
    filename: options.fileName || filePath.slice(Math.max(0, filePath.lastIndexOf('/'))),
    extension: filePath.includes('.') ? filePath.slice(filePath.lastIndexOf('.')) : '',
    ...{ fileSize, partSize, isPrivate, tenantId, appId, bizId },
  }
  const prepared = await preparePartUpload(file, { isShowToast })
  if (!isOk(prepared.code)) return prepared as HttpAnswer
  const plan = prepared.data
  const total = partCount(fileSize, partSize)
  const tag = `${Date.now()}${++uploads}`
  let next = 0
  let finished = 0
  let failure: PartUploadResult | undefined
  const rest = new AbortController()

  async function sendParts() {
    while (!failure && next < total) {
      const index = next++
      const answer = await sendPart(
        { filePath, fileSize, partSize, index, plan, tag: `${tag}_${index}`, signal: rest.signal },
        retry,
      )
      if (failure) return
      if (!isOk(answer.code)) {
        failure = answer.data
          ? { code: '-1002', msg: '单个分片上传失败' }
          : { code: '-1009', msg: '内部错误' }
        return
      }
      finished += 1
      stepCallback((finished / total).toFixed(4))
    }
  }
  // The first failure ends the upload; it does not wait for the parts still under way.
  await new Promise<void>((resolve, reject) => {
    const lines = Array.from({ length: Math.min(Math.floor(maxErupt) || 1, total) }, () =>
      sendParts().then(() => void (failure && resolve())),
    )
    Promise.all(lines).then(() => resolve(), reject)
  })
  // After a failure, the parts still under way would take the line from the next try.
  rest.abort()
  if (failure) return failure

  const completed = await completePartUpload(plan.fileId, { isShowToast })
  if (!isOk(completed.code)) return completed as PartUploadResult
  recordingSent(filePath)
  const { fileId, uploadId, previewUrl } = plan
  return { ...completed, data: { fileId, uploadId, previewUrl, id: fileId } }
}

/** Returns false at once when the options are not valid. */
export function sliceUpload(given: PartUploadOptions): false | void {
  const chosen = Object.entries(given).filter(([, value]) => value !== undefined)
  const options = { ...defaults, ...Object.fromEntries(chosen) } as Options
  const { finishCallback } = options
  if (getDataType(finishCallback) !== 'function') return false
  const fault = faultOf(options)
  if (fault) {
    finishCallback({ code: '-1', msg: fault })
    return false
  }
  void upload(options)
    .catch(thrown => ({ code: '-1001', msg: (thrown as Error)?.message || '内部错误' }))
    .then(finishCallback)
}

/** Uploads a file of the phone; never rejects. */
export const uploadFileInParts = (options: PartUploadOptions): Promise<PartUploadResult> =>
  new Promise(resolve => sliceUpload({ ...options, finishCallback: resolve }))

const webTypes: [RegExp, string][] = [
  [/webm/, '.webm'],
  [/mp4/, '.mp4'],
  [/wav/, '.wav'],
  [/mp3|mpeg/, '.mp3'],
]

/** Uploads in one request what a web recorder made. */
export async function uploadWebRecording(data: Blob): Promise<{ error: boolean; data: any }> {
  const type = data.type || 'audio/webm'
  const extension = webTypes.find(([pattern]) => pattern.test(type))?.[1] ?? '.webm'
  const form = new FormData()
  form.append('file', new File([data], `recording_${Date.now()}${extension}`, { type }))
  const token = getToken()
  const project = getThirdAuthProjectInfo()
  const headers: Record<string, string> = token ? { 'X-Auth-Token': token } : {}
  if (token && project) Object.assign(headers, { 'X-Project': project, Authorization: `Bearer ${token}` })
  try {
    const url = AppConfig.vorane + SAAS_UPLOAD_FILE_URL
    const response = await inSession(() => fetch(url, { method: 'POST', headers, body: form })).catch(
      thrown => Promise.reject(withoutAnswer(thrown)),
    )
    const answer = await response.json()
    if (!isOk(answer.code)) return { error: true, data: { code: -101, ...answer } }
    const { id, previewUrl } = answer.data
    return { error: false, data: { ...answer.data, fileId: id, previewUrl } }
  } catch (thrown) {
    reportError('Web recording upload', thrown)
    return { error: true, data: { code: -100, message: (thrown as Error).message } }
  }
}
