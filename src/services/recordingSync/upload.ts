import { partCount } from '@/qv-base/utils/partUpload'
import type { UploadCheckpoint } from '@/stores/qixRecordingSync'
import { readStagedFileSize, stagedFileReader } from '../qixRecordingLocalFile'
import { PART_SIZE, PARTS_UNDER_WAY } from './constants'
import { SyncFailure } from './failure'
import type { ServerAnswer, SyncPhone, UploadedFile, UploadServer } from './phone'

export interface RecordingUpload {
  fileName: string
  localPath: string
  uploadCheckpoint: UploadCheckpoint | null
  checkpointCallback(checkpoint: UploadCheckpoint): void
  stepCallback(progress: string): void
}

export interface UploadRun {
  id: string
  pauseRequested: boolean
  pauseReason: string
  abort: AbortController
}

/** What remembers the one running upload. */
export interface Uploader {
  phone: Pick<SyncPhone, 'upload' | 'files' | 'platform' | 'clock'>
  readonly uploads: { running?: UploadRun; count: number }
}

const isOk = ({ code }: ServerAnswer) => String(code) === '0'
const extensionOf = (path: string) => (path.includes('.') ? path.slice(path.lastIndexOf('.')) : '')

function isValid(checkpoint: UploadCheckpoint, fileSize: number, partSize: number) {
  const { fileId, uploadId, totalPartCount: total, completedPartCount: completed, preSignedUrls } = checkpoint
  return (
    !!fileId &&
    !!uploadId &&
    checkpoint.fileSize === fileSize &&
    checkpoint.partSize === partSize &&
    total === partCount(fileSize, partSize) &&
    Array.isArray(preSignedUrls) &&
    preSignedUrls.length === total &&
    preSignedUrls.every(url => url && typeof url === 'string') &&
    Number.isInteger(completed) &&
    completed >= 0 &&
    completed <= total
  )
}

/** The next check of the running upload ends it; the parts sent so far stay in its checkpoint. */
export function requestUploadPause({ uploads: { running } }: Uploader, reason: string) {
  if (running) Object.assign(running, { pauseRequested: true, pauseReason: reason })
}

/** Ends it at once, the part under way too: nobody waits for it any more. */
export function abortUpload(uploader: Uploader, reason: string) {
  requestUploadPause(uploader, reason)
  uploader.uploads.running?.abort.abort()
  uploader.uploads.running = undefined
}

/** Sends a staged recording part by part, beginning with the first one that its checkpoint lacks. */
export async function uploadRecordingFile(
  uploader: Uploader,
  recording: RecordingUpload,
): Promise<{ code: string; data?: UploadedFile; msg?: string }> {
  const { uploads, phone } = uploader
  const { upload: server, platform, clock } = phone
  const partSize = server.partSize ?? PART_SIZE
  const { fileName, localPath: filePath, stepCallback } = recording
  if (platform() === 'harmonyos') {
    const answer = await server.uploadWhole({ filePath, fileName, partSize, stepCallback })
    return { ...answer, code: String(answer.code) }
  }
  if (uploads.running) throw new SyncFailure('UPLOAD_ALREADY_RUNNING', '已有背板录音正在上传')
  const run: UploadRun = {
    id: `qix_upload_${clock.now()}_${++uploads.count}`,
    pauseRequested: false,
    pauseReason: '',
    abort: new AbortController(),
  }
  uploads.running = run
  try {
    return { code: '0', data: await sendParts(uploader, run, recording, partSize) }
  } finally {
    run.abort.abort()
    if (uploads.running === run) uploads.running = undefined
  }
}

async function sendParts(
  { phone: { upload: server, files } }: Uploader,
  run: UploadRun,
  recording: RecordingUpload,
  partSize: number,
): Promise<UploadedFile> {
  const { localPath, checkpointCallback, stepCallback } = recording
  const checkPause = () => {
    if (run.pauseRequested) throw new SyncFailure('UPLOAD_PAUSED', `背板录音上传已暂停：${run.pauseReason}`)
  }
  const fileSize = await readStagedFileSize(localPath, stagedFileReader(files))
  if (!fileSize) throw new SyncFailure('FILE_SIZE_INVALID', '背板录音文件大小无效')
  checkPause()

  let checkpoint = recording.uploadCheckpoint
  if (!checkpoint) {
    checkpoint = await planUpload(server, recording, fileSize, partSize)
    if (isValid(checkpoint, fileSize, partSize)) checkpointCallback(checkpoint)
  }
  if (!isValid(checkpoint, fileSize, partSize))
    throw new SyncFailure('UPLOAD_CHECKPOINT_INVALID', '背板录音上传断点与当前文件不一致')
  checkPause()

  const { fileId, uploadId, previewUrl, totalPartCount } = checkpoint
  const { signal } = run.abort
  // Read once: cut from it, each part costs nothing.
  const file = await files.readFile(localPath)
  if (file.size !== fileSize) throw new SyncFailure('STAGED_FILE_CHANGED', '背板录音暂存文件已变化')
  const plan = checkpoint
  const send = (index: number) => {
    const tag = `${run.id}_${index}`
    return server.sendPart({ filePath: localPath, fileSize, partSize, index, plan, tag, signal, file })
  }
  const underWay: ReturnType<typeof send>[] = []
  for (let index = plan.completedPartCount; index < totalPartCount; index++) {
    // The next part is on its way while the server stores this one; they still count in their order.
    while (underWay.length < PARTS_UNDER_WAY && index + underWay.length < totalPartCount)
      underWay.push(send(index + underWay.length))
    const answer = await underWay.shift()!
    if (!isOk(answer)) {
      // An address that has expired is refused like this, and so are all the others of its plan.
      const code = String(answer.code) === '403' ? 'UPLOAD_CHECKPOINT_INVALID' : 'UPLOAD_PART_FAILED'
      throw new SyncFailure(code, answer.msg || '背板录音分片上传失败')
    }
    checkpoint = { ...checkpoint, completedPartCount: index + 1 }
    checkpointCallback(checkpoint)
    stepCallback(((index + 1) / totalPartCount).toFixed(4))
    checkPause()
  }

  const completed = await server.complete(fileId)
  // All parts were sent long ago, and still the server has no whole file: this plan is dead.
  const isDead =
    recording.uploadCheckpoint?.completedPartCount === totalPartCount && Number(completed.code) > 0
  if (isDead) throw new SyncFailure('UPLOAD_CHECKPOINT_INVALID', completed.msg || '背板录音上传断点已失效')
  if (!isOk(completed))
    throw new SyncFailure('UPLOAD_COMPLETE_FAILED', completed.msg || '确认背板录音上传完成失败')
  return { fileId, uploadId, previewUrl, id: fileId }
}

async function planUpload(
  server: UploadServer,
  { fileName, localPath }: RecordingUpload,
  fileSize: number,
  partSize: number,
): Promise<UploadCheckpoint> {
  const file = { filename: fileName, fileSize, partSize, extension: extensionOf(localPath), isPrivate: true }
  const answer = await server.prepare(file)
  if (!isOk(answer)) throw new SyncFailure('UPLOAD_PRE_FAILED', answer.msg || '申请背板录音上传地址失败')
  const totalPartCount = partCount(fileSize, partSize)
  return { ...answer.data!, fileSize, partSize, totalPartCount, completedPartCount: 0 }
}
