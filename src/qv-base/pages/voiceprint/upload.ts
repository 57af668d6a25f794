/** Sends one voiceprint take to the server. Every failure is an error whose message the recording page shows. */
import { failureText } from '@/qv-base/http/failure'
import { fileInfo } from '@/platform/files'
import { PhoneError } from '@/platform/phone'
import { recordingSent } from '@/platform/recorder'
import type { RecordingResult } from '@/utils/customerRecorderManager'
import { isOk, type HttpAnswer } from '../../http/http'
import { completePartUpload, preparePartUpload, sendPart } from '../../utils/partUpload'

export interface VoiceprintUploadFile {
  source: string
  fileSize: number
  extension: 'wav' | 'm4a' | 'webm' | 'mp3'
  fileName: string
}

/**
 * In ms, for sending the file alone; the requests before and after it are not covered.
 */
const uploadLimit = 60_000
const silent = { isShowToast: 'none' } as const

/** The server's own words, else what the step is called. */
export const answerText = ({ msg }: Partial<HttpAnswer>, otherwise: string) =>
  msg ? failureText({ msg }) : otherwise

function check(answer: Partial<HttpAnswer>, otherwise: string) {
  // The whole answer travels along as `cause`, since the message keeps only its words.
  if (!isOk(answer.code)) throw new Error(answerText(answer, otherwise), { cause: answer })
}

function extensionOf(format: unknown): VoiceprintUploadFile['extension'] {
  const name = String(format ?? '').toLowerCase()
  // Looks for parts of the name because a format can be a type with parameters:
  // 'audio/webm;codecs=opus' gives webm. What matches nothing, undefined included, is taken as
  // mp3.
  if (name.includes('wav')) return 'wav'
  if (/mp4|m4a/.test(name)) return 'm4a'
  return name.includes('webm') ? 'webm' : 'mp3'
}

/** Local-file addresses as paths. */
export const toNativeFilePath = (path: string) => path.replace(/^file:\/\//, '')

async function sizeOf(source: string) {
  try {
    return (await fileInfo(source)).size
  } catch {
    throw new Error('无法读取录音文件')
  }
}

export async function describeRecordingFile(
  result: Partial<RecordingResult> = {},
): Promise<VoiceprintUploadFile> {
  const { tempFilePath, format } = result
  if (!tempFilePath) throw new Error('未生成录音文件')
  const source = toNativeFilePath(String(tempFilePath))
  // A size that is missing, 0 or not a number is looked up in the file itself. Only when that
  // gives 0 as well is the recording called empty.
  const fileSize = Number(result.fileSize) || (await sizeOf(source))
  if (!fileSize) throw new Error('录音文件为空')
  const extension = extensionOf(format)
  return { source, fileSize, extension, fileName: `voiceprint_${Date.now()}.${extension}` }
}

/** An upload without a type of its own says so: the address is signed for that. */
export function presignedUploadHeaders(headers: Record<string, unknown> = {}): Record<string, string> {
  const given = Object.entries(headers).filter(
    ([name, value]) => name && value !== undefined && value !== null,
  )
  const hasType = given.some(([name]) => name.toLowerCase() === 'content-type')
  return {
    ...Object.fromEntries(given.map(([name, value]) => [name, String(value)])),
    ...(!hasType && { 'Content-Type': '' }),
  }
}

/** Whichever comes first, the answer or the limit, settles it. */
export async function uploadWithPartUploader(
  uploadUrl: string,
  source: string,
  fileSize: number,
  headers: Record<string, string>,
): Promise<void> {
  const control = new AbortController()
  let limit: ReturnType<typeof setTimeout> | undefined
  const isLate = new Promise<never>((_, reject) => {
    limit = setTimeout(() => {
      // Rejects before it aborts: the abort may make `sendPart` fail with an error of its own, and
      // the race keeps whichever comes first. This order keeps the message about the time limit.
      reject(new PhoneError('timeout', '录音上传超时'))
      control.abort()
    }, uploadLimit)
  })
  // The whole file goes as a single part, so the part is as large as the file and the plan has one
  // address, at index 0.
  const part = {
    filePath: source,
    fileSize,
    partSize: fileSize,
    index: 0,
    plan: { preSignedUrls: [uploadUrl], headers },
    tag: `voiceprint_${Date.now()}`,
    signal: control.signal,
  }
  try {
    check(await Promise.race([sendPart(part), isLate]), '录音上传失败')
  } finally {
    // Otherwise the timer would outlast a quick upload and abort its signal long after the end.
    clearTimeout(limit)
  }
}

/** Returns the file's id. */
export async function uploadVoiceprintRecording(result: Partial<RecordingResult>): Promise<string> {
  // Describing, asking for an address, sending and confirming each throw when they fail, so an id
  // is returned only for a confirmed upload.
  const { source, fileSize, extension, fileName } = await describeRecordingFile(result)
  const plan = await preparePartUpload(
    { filename: fileName, fileSize, extension, isPrivate: true, partSize: fileSize },
    silent,
  )
  check(plan, '申请录音上传地址失败')
  const { fileId, preSignedUrls, headers } = plan.data ?? {}
  const address = preSignedUrls?.[0]
  if (!fileId || !address) throw new Error('未获取到录音上传地址')
  await uploadWithPartUploader(address, source, fileSize, presignedUploadHeaders(headers ?? {}))
  check(await completePartUpload(fileId, silent), '确认录音上传失败')
  // Stands after the confirmation, so a take whose upload failed at some step is not reported as
  // sent.
  recordingSent(source)
  return fileId
}
