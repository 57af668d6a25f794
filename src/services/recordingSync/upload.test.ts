import { beforeEach, describe, expect, it, onTestFinished } from 'vitest'
import { PhoneError, standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import type { UploadCheckpoint } from '@/stores/qixRecordingSync'
import { accessStagedFile, stagedFileReader, verifyDownloadedFile } from '../qixRecordingLocalFile'
import { realPhone } from './realPhone'
import { requestUploadPause, uploadRecordingFile, type RecordingUpload, type Uploader } from './upload'

let size: number
let sent: string[]
let answers: Record<string, { code: string; msg?: string }>
let uploader: Uploader
const files = {
  fileInfo: async () => ({ size }),
  readFile: async () => new Blob([new Uint8Array(size)]),
  removeFile: async () => true,
  filesIn: async () => [],
}

beforeEach(() => {
  size = 30
  sent = []
  answers = {}
  uploader = {
    uploads: { count: 0 },
    phone: {
      files,
      platform: () => 'android',
      clock: { now: () => 1, setTimeout, clearTimeout: () => {} },
      upload: {
        partSize: 10,
        prepare: async ({ fileSize, partSize, extension }) => {
          sent.push(`plan ${fileSize}${extension}`)
          const preSignedUrls = Array.from(
            { length: Math.ceil(fileSize / partSize) },
            (_, part) => `p${part}`,
          )
          return {
            ...(answers.plan ?? { code: '0' }),
            data: { fileId: 'f', uploadId: 'u', previewUrl: '', preSignedUrls, headers: {} },
          }
        },
        sendPart: async ({ plan, index }) => {
          sent.push(plan.preSignedUrls[index])
          return answers[plan.preSignedUrls[index]] ?? { code: '0' }
        },
        complete: async () => answers.complete ?? { code: '0' },
        uploadWhole: async () => ({ code: '-1002', msg: '单个分片上传失败' }),
      },
    },
  }
})

const upload = (more: Partial<RecordingUpload> = {}) =>
  uploadRecordingFile(uploader, {
    fileName: 'a.mp3',
    localPath: '_doc/badge/a.mp3',
    uploadCheckpoint: null,
    checkpointCallback: () => {},
    stepCallback: () => {},
    ...more,
  })

describe('an upload in parts', () => {
  it('sends one part after another and tells how far it is', async () => {
    const steps: string[] = []
    const answer = await upload({ stepCallback: step => steps.push(step) })
    expect(answer).toEqual({ code: '0', data: { fileId: 'f', uploadId: 'u', previewUrl: '', id: 'f' } })
    expect(sent).toEqual(['plan 30.mp3', 'p0', 'p1', 'p2'])
    expect(steps).toEqual(['0.3333', '0.6667', '1.0000'])
  })

  it('goes on with the first part that is missing after a pause, without a new plan', async () => {
    let kept: UploadCheckpoint | undefined
    const pausing = upload({
      checkpointCallback: checkpoint => {
        kept = checkpoint
        if (checkpoint.completedPartCount === 2) requestUploadPause(uploader, '录音')
      },
    })
    await expect(pausing).rejects.toMatchObject({ code: 'UPLOAD_PAUSED' })
    sent = []
    await upload({ uploadCheckpoint: kept })
    expect(sent).toEqual(['p2'])
    size = 31
    await expect(upload({ uploadCheckpoint: kept })).rejects.toMatchObject({
      code: 'UPLOAD_CHECKPOINT_INVALID',
    })
  })

  it.each([
    ['plan', { code: '500' }, 'UPLOAD_PRE_FAILED', '申请背板录音上传地址失败'],
    ['p1', { code: '-1', msg: '网络错误' }, 'UPLOAD_PART_FAILED', '网络错误'],
    ['p1', { code: '403' }, 'UPLOAD_CHECKPOINT_INVALID', '背板录音分片上传失败'],
    ['complete', { code: '500' }, 'UPLOAD_COMPLETE_FAILED', '确认背板录音上传完成失败'],
  ])('says what failed: %s', async (step, answer, code, message) => {
    answers[step] = answer
    await expect(upload()).rejects.toMatchObject({ code, message })
    expect(uploader.uploads.running).toBeUndefined()
  })

  it('gives up a plan that the server refuses to complete a second time', async () => {
    answers.complete = { code: '400' }
    let kept: UploadCheckpoint | undefined
    const checkpointCallback = (checkpoint: UploadCheckpoint) => void (kept = checkpoint)
    await expect(upload({ checkpointCallback })).rejects.toMatchObject({ code: 'UPLOAD_COMPLETE_FAILED' })
    await expect(upload({ uploadCheckpoint: kept })).rejects.toMatchObject({
      code: 'UPLOAD_CHECKPOINT_INVALID',
    })
    answers.complete = { code: '-88' }
    await expect(upload({ uploadCheckpoint: kept })).rejects.toMatchObject({ code: 'UPLOAD_COMPLETE_FAILED' })
  })

  it('runs alone, never with an empty file, and prepares a path without a dot', async () => {
    const first = upload({ localPath: '_doc/badge/a' })
    await expect(upload()).rejects.toMatchObject({ code: 'UPLOAD_ALREADY_RUNNING' })
    await first
    expect(sent[0]).toBe('plan 30')
    size = 0
    await expect(upload()).rejects.toMatchObject({ code: 'FILE_SIZE_INVALID' })
  })
})

it.each(['/saas/file/upload:pre', '/file/upload/complete'])(
  'the whole upload of HarmonyOS fails without a toast at %s',
  async path => {
    const backend = useBackend({
      'POST /saas/file/upload:pre': { data: { preSignedUrls: ['https://store/0'] } },
      [`POST ${path}`]: { code: '500', msg: '空间不足' },
    })
    const putBack = [standIn('files', files), standIn('http', { sendPart: async () => ({ code: '0' }) })]
    onTestFinished(() => [...putBack, backend.end].forEach(end => end()))
    const file = { filePath: 'a.mp3', fileName: 'a', partSize: 1024 * 1024, stepCallback: () => {} }
    expect(await realPhone.upload.uploadWhole(file)).toMatchObject({ msg: '空间不足' })
    expect(backend.toasts).toEqual([])
  },
)

describe('a staged file', () => {
  const missing = {
    ...files,
    fileInfo: async () => Promise.reject(new PhoneError('notFound', 'x')),
    removeFile: async () => false,
  }

  it('that is gone already counts as removed, but cannot be read', async () => {
    expect(await accessStagedFile('a', 'remove', missing)).toEqual({ deleted: false })
    await expect(accessStagedFile('a', 'read', missing)).rejects.toMatchObject({
      code: 'LOCAL_FILE_MISSING',
      diagnostic: { localPath: 'a', operation: 'read', exists: false },
    })
    await expect(accessStagedFile('', 'read', files)).rejects.toMatchObject({ code: 'LOCAL_PATH_MISSING' })
    size = 1.5
    await expect(accessStagedFile('a', 'read', files)).rejects.toMatchObject({
      code: 'LOCAL_FILE_SIZE_INVALID',
    })
  })

  it.each([
    ['ios', '_doc/badge/a.mp3', ''],
    ['ios', '/var/mobile/a.mp3', ''],
    ['ios', 'file:///var/mobile/a%20b.mp3', ''],
    ['ios', 'file://', 'LOCAL_PATH_INVALID'],
    ['ios', 'file://[', 'LOCAL_PATH_INVALID'],
    ['ios', 'panel/a.mp3', 'LOCAL_PATH_INVALID'],
    ['android', 'panel/a.mp3', ''],
    ['android', '_doc/badge', 'LOCAL_PATH_NOT_FILE'],
    ['ios', '_doc/badge', 'LOCAL_PATH_NOT_FILE'],
    ['harmonyos', '_doc/badge/a.mp3', ''],
    ['windows', '_doc/badge/a.mp3', 'LOCAL_FILE_PLATFORM_UNSUPPORTED'],
  ])('on %s at "%s" is refused with "%s"', async (platform, path, code) => {
    const putBack = standIn('system', { systemInfo: () => ({ platform }) })
    const isFolder = (asked: string) => asked === '_doc/badge'
    const folders = {
      fileInfo: async (asked: string) => (isFolder(asked) ? missing : files).fileInfo(),
      removeFile: async (asked: string) => !isFolder(asked),
      filesIn: async (asked: string) => (isFolder(asked) ? [{ path: '_doc/badge/a.mp3' }] : []),
    }
    const codeOf = (operation: 'read' | 'remove') =>
      accessStagedFile(path, operation, folders).then(
        () => '',
        ({ code }) => code,
      )
    expect([await codeOf('read'), await codeOf('remove')]).toEqual([code, code])
    putBack()
  })

  it.each([
    [{ isFinish: false }, 'DOWNLOAD_NOT_FINISHED'],
    [{ localPath: '' }, 'LOCAL_PATH_MISSING'],
    [{ deviceFileSize: 32 }, 'LOCAL_FILE_SIZE_MISMATCH'],
    [{}, ''],
  ])('is whole only as finished and as large as on the panel: %o', async (change, errorCode) => {
    const download = { isFinish: true, localPath: 'a', deviceFileSize: 30, ...change }
    const check = await verifyDownloadedFile(download, stagedFileReader(files))
    expect(check).toMatchObject({ valid: !errorCode, errorCode })
  })
})
