/** The phone recording. It belongs to the recorder's session, so it goes on while controls come and go. */
import dayjs from 'dayjs'
import { reactive } from 'vue'
import { savePhoneRecord } from '@/api/phoneRecordApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { mediaObstacle } from '@/platform/permissions'
import { PhoneError } from '@/platform/phone'
import { uploadFileInParts, uploadWebRecording } from '@/qv-base/utils/sliceFile'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'
import { customerRecorderManager as recorder, type RecordingResult } from '@/utils/customerRecorderManager'
import { formatDuration } from '@/utils/duration'
import { userRecord } from './userRecord'

const feature = 'phone-record'
const longestSeconds = 10_800

const idle = () => ({
  phoneRecord: false,
  recordLoading: false,
  isUpload: false,
  recordHide: false,
  recordInterrupted: false,
  microphoneOccupied: false,
  manualStopInProgress: false,
  pendingRecordFile: '' as string | Blob,
  ownerSessionId: 0,
  recordTime: '00:00:00',
})
export const recordStore = reactive(idle())

let userId = ''
let seconds = 0
const read = <T>(key: string) => userRecord.get<T>(key, userId)
const write = (key: string, value?: unknown) => userRecord.set(key, userId, value)
const toast = (title: string) => showToast({ title, mask: true })
const isOwner = () => recorder.isOwner(recordStore.ownerSessionId)
const currentUserId = () => getLoginInfoSync().userinfo?.id ?? ''

function setSeconds(value: number) {
  seconds = value
  recordStore.recordTime = formatDuration(value, true)
}

function releaseRecorder() {
  if (isOwner()) {
    recorder.clearDurationTimer()
    recorder.endSession()
  }
  recordStore.ownerSessionId = 0
}

function reset() {
  releaseRecorder()
  Object.assign(recordStore, idle())
  seconds = 0
  for (const key of [
    'componentRecording',
    'recordDuration',
    'recordInterrupted',
    'pendingRecordFile',
    'phoneRecordHide',
  ])
    write(key)
}

function keepPending(file: string | Blob) {
  recordStore.pendingRecordFile = file
  if (typeof file === 'string') write('pendingRecordFile', file)
  write('recordDuration', seconds)
}

async function uploadAndSave(file: string | Blob) {
  const owner = userId
  const about = { recordTime: read<string>('sphoneRecordStartTime') ?? '', ...read<object>('srecordP') }
  const isWeb = typeof file !== 'string'
  const length = isWeb ? { duration: seconds } : { recordDuration: seconds }
  const upload = isWeb ? await uploadWebRecording(file) : await uploadFileInParts({ filePath: file })
  if ('error' in upload ? upload.error : String(upload.code) !== '0') throw upload
  if (owner !== currentUserId()) throw new PhoneError('cancelled', 'The user changed during the upload')
  await savePhoneRecord({ ...about, fileUrl: upload.data?.previewUrl, ...upload.data, ...length })
}

/** The path is stored before the upload, so neither a failure nor a restart loses the recording. */
async function send(file: string | Blob) {
  const owner = userId
  const wasInterrupted = recordStore.recordInterrupted
  keepPending(file)
  recordStore.isUpload = true
  try {
    await uploadAndSave(file)
    if (owner !== userId) {
      for (const key of ['pendingRecordFile', 'recordInterrupted']) userRecord.set(key, owner, undefined)
      return
    }
    if (wasInterrupted) recorder.deleteCache(feature)
    reset()
    toast('上传成功')
  } catch (error) {
    reportError('Phone recording upload', error)
    if (owner !== userId) return
    releaseRecorder()
    Object.assign(recordStore, { isUpload: false, manualStopInProgress: false, recordInterrupted: true })
    write('recordInterrupted', true)
    toast('上传失败，可重试')
  }
}

recorder.onStart(() => {
  if (!isOwner() || recordStore.manualStopInProgress) return
  Object.assign(recordStore, { recordLoading: false, phoneRecord: true })
  recorder.startDurationTimer(value => {
    // The microphone must not stay open after a logout.
    if (userId !== currentUserId()) return restorePhoneRecord()
    setSeconds(value)
    write('recordDuration', value)
    if (value >= longestSeconds) stopRecord()
  })
})

recorder.onStop(result => {
  if (!isOwner() || !recorder.markUploaded(recordStore.ownerSessionId)) return
  recorder.clearDurationTimer()
  recordStore.phoneRecord = false
  write('componentRecording')
  if (result.error || !result.tempFilePath) {
    reset()
    return toast(result.error ? '录音停止异常，未获取到文件' : '录音停止失败')
  }
  setSeconds(recorder.durationSeconds || result.duration || seconds)
  void send(result.tempFilePath)
})

recorder.onError(() => {
  if (!isOwner() || recordStore.pendingRecordFile) return
  reset()
  toast('录音出错')
})

recorder.onInterrupt(() => {
  if (!isOwner() || recordStore.manualStopInProgress) return
  recorder.clearDurationTimer()
  Object.assign(recordStore, {
    microphoneOccupied: true,
    phoneRecord: false,
    recordLoading: false,
    recordInterrupted: true,
  })
  write('recordInterrupted', true)
  toast('录音已中断，请上传或继续')
})

// The device was silent when the recording was stopped.
recorder.onLateFile(() => {
  if (isPhoneRecordBusy() || !recorder.hasInterruptedTake(feature)) return
  recordStore.recordInterrupted = true
  write('recordInterrupted', true)
  toast('录音已中断，请上传或继续')
})

/** Loads the signed-in user's pending recording, once per user. */
export function restorePhoneRecord() {
  if (userId === currentUserId()) return
  const wasRecording = isOwner() && recorder.isRecording
  if (wasRecording) {
    // The previous user finds the part again after the next login.
    const owner = userId
    write('recordInterrupted', true)
    recorder.stopForUpload(
      ({ tempFilePath }) => userRecord.set('pendingRecordFile', owner, tempFilePath || undefined),
      feature,
    )
  }
  releaseRecorder()
  userId = currentUserId()
  const pendingRecordFile = read<string>('pendingRecordFile') ?? ''
  const recordInterrupted = !!(
    pendingRecordFile ||
    read('recordInterrupted') ||
    recorder.hasInterruptedTake(feature)
  )
  Object.assign(recordStore, idle(), {
    pendingRecordFile,
    recordInterrupted,
    recordHide: read('phoneRecordHide') === true,
  })
  setSeconds(recordInterrupted ? Number(read('recordDuration')) || 0 : 0)
}

export const isPhoneRecordBusy = () =>
  recordStore.phoneRecord ||
  recordStore.recordLoading ||
  recordStore.isUpload ||
  recordStore.recordInterrupted

export function setRecordHide(isHidden: boolean) {
  recordStore.recordHide = isHidden
  write('phoneRecordHide', isHidden || undefined)
}

export async function startRecordR() {
  if (isPhoneRecordBusy()) return
  reset()
  recordStore.recordLoading = true
  try {
    if (!(await recorder.requestRecordPermission())) {
      reset()
      return toast(mediaObstacle() || '未开启APP麦克风使用权限')
    }
    recordStore.ownerSessionId = recorder.beginSession(feature)
    if (!recordStore.ownerSessionId) {
      reset()
      return toast('麦克风正在被其他录音任务占用')
    }
    const estate = getEstateInfoSync() as { id?: string; tenantId?: string }
    write('srecordP', { estateId: estate.id, tenantId: estate.tenantId ?? getLoginInfoSync().tenant?.id })
    write('sphoneRecordStartTime', dayjs().format('YYYY-M-D H:m:s'))
    write('componentRecording', true)
    await recorder.start({
      duration: longestSeconds * 1000,
      sampleRate: 8000,
      numberOfChannels: 1,
      encodeBitRate: 16_000,
      format: 'mp3',
      feature,
    })
  } catch (error) {
    reportError('Phone recording did not start', error)
    reset()
    toast('录音开启失败')
  }
}

function handleInterruptUpload() {
  recordStore.manualStopInProgress = recordStore.isUpload = true
  if (recordStore.pendingRecordFile) return void send(recordStore.pendingRecordFile)
  const owner = userId
  recorder.stopForUpload((result: RecordingResult) => {
    // After a change of user the recording stays with its owner.
    if (owner !== userId) return userRecord.set('pendingRecordFile', owner, result.tempFilePath || undefined)
    if (result.tempFilePath && result.duration > 0 && result.fileSize > 0) {
      setSeconds(seconds || result.duration)
      return void send(result.tempFilePath)
    }
    recorder.deleteCache(feature)
    reset()
    toast('未录到有效内容')
  }, feature)
}

export function stopRecord() {
  if (recordStore.isUpload || recordStore.manualStopInProgress) return
  if (recordStore.recordInterrupted) return handleInterruptUpload()
  if (!recordStore.phoneRecord) return
  recordStore.manualStopInProgress = true
  try {
    recorder.stop()
  } catch {
    reset()
    toast('停止录音失败')
  }
}

export function dismissInterrupt() {
  if (recordStore.isUpload) return
  if (isOwner()) recorder.stopForUpload(() => recorder.deleteCache(feature), feature)
  else recorder.deleteCache(feature)
  reset()
}
