/** Uploads in parts: the server gives one signed address a part, and joins the parts in the end. */
import { promiseTimeout } from '@vueuse/core'
import { isServerAnswering, sendPart as sendBytes } from '@/platform/http'
import { isOk, type HttpAnswer, type HttpRequestOptions } from '../http/http'
import { uploadPre, type UploadPlanRequest } from '../http/interfaces/saas'
import { fileUploadComplete } from '../http/interfaces/upload'
import { inSession } from '../sessionWork'

export interface PartPlan {
  fileId: string
  uploadId: string
  previewUrl: string
  /** One address a part, in their order. */
  preSignedUrls: string[]
  /** Go along with every part. */
  headers: Record<string, string>
}
export interface PlannedFile extends Omit<UploadPlanRequest, 'partNumber'> {
  partSize: number
  tenantId?: string
  appId?: string
  bizId?: string
}

export const partCount = (fileSize: number, partSize: number) => Math.ceil(fileSize / partSize)

export async function preparePartUpload(
  { partSize, ...file }: PlannedFile,
  options?: HttpRequestOptions,
): Promise<HttpAnswer<PartPlan>> {
  const answer = await uploadPre({ ...file, partNumber: partCount(file.fileSize, partSize) }, options)
  if (!isOk(answer.code)) return answer as HttpAnswer
  const { fileId, uploadId, previewUrl, preSignedUrls, headers } = answer.data ?? {}
  const plan: PartPlan = {
    fileId: fileId ?? '',
    uploadId: uploadId ?? '',
    previewUrl: previewUrl ?? '',
    preSignedUrls: preSignedUrls ?? [],
    headers: headers ?? {},
  }
  return { ...answer, data: plan }
}

export interface PlannedPart {
  filePath: string
  fileSize: number
  partSize: number
  /** From 0. */
  index: number
  plan: Pick<PartPlan, 'preSignedUrls' | 'headers'>
  tag: string
  signal?: AbortSignal
  /** The whole file, when it is at hand. */
  file?: Blob
}

/** Sends one part, `retry` times at most. Never rejects. The end of the session ends it, too: the file is this user's. */
export async function sendPart(
  { filePath, fileSize, partSize, index, plan, tag, signal, file }: PlannedPart,
  retry = 1,
): Promise<{ code: number | string; data: string; msg: string }> {
  const startIndex = index * partSize
  const endIndex = Math.min(startIndex + partSize, fileSize)
  const url = plan.preSignedUrls[index]
  if (!url) return { code: -1, data: tag, msg: '缺少分片上传地址' }
  const bytes = file?.slice(startIndex, endIndex)
  const part = { bytes, filePath, startIndex, endIndex, url, headers: plan.headers, tag, signal }
  const send = () => inSession(() => sendBytes(part))
  try {
    let answer = await send()
    for (let tries = 1; tries < retry && !isOk(answer.code) && !signal?.aborted; tries++) {
      // In a basement the network is often gone for some seconds.
      if (!isServerAnswering()) await inSession(() => promiseTimeout(tries * 10_000))
      if (!signal?.aborted) answer = await send()
    }
    return answer
  } catch {
    return { code: 401, data: tag, msg: '' }
  }
}

export const completePartUpload = (fileId: string, options?: HttpRequestOptions) =>
  fileUploadComplete([fileId], options)
