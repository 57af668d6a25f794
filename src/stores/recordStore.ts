/** The phone recording. It belongs to the recorder's session, so it goes on while controls come and go. */
import dayjs from 'dayjs'
import { reactive } from 'vue'
import { hasPhoneRecord, savePhoneRecord } from '@/api/phoneRecordApi'
import { saveWithoutForm } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { mediaObstacle } from '@/platform/permissions'
import { PhoneError } from '@/platform/phone'
import { needsNetwork, recordingNeeded, recordingSent } from '@/platform/recorder'
import { provideFeature } from '@/qv-base/features'
import { isUnanswered } from '@/qv-base/http/failure'
import { uploadFileInParts, uploadWebRecording } from '@/qv-base/utils/sliceFile'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'
import { customerRecorderManager as recorder, type RecordingResult } from '@/utils/customerRecorderManager'
import { formatDuration } from '@/utils/duration'
import { deleteFile, recordedFiles } from '@/utils/recorder/takes'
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
provideFeature('phoneRecording', { isSending: () => recordStore.isUpload })

let userId = ''
let seconds = 0
/** The user has asked for the upload, but the phone still has the file. */
let isFileAwaited = false
const read = <T>(key: string) => userRecord.get<T>(key, userId)
const write = (key: string, value?: unknown) => userRecord.set(key, userId, value)
const toast = (title: string) => showToast({ title, mask: true })
const isOwner = () => recorder.isOwner(recordStore.ownerSessionId)
const currentUserId = () => getLoginInfoSync().userinfo?.id ?? ''

/** Start time and project: what the recording is saved with. */
const recordingId = () => JSON.stringify([read('sphoneRecordStartTime'), read('srecordP')])

function setSeconds(value: number) {
  seconds = value
  recordStore.recordTime = formatDuration(value, true)
}

/** A file brings its start time and project along: another recording may have begun since. */
function noteFile(owner: string, { tempFilePath, duration, recordingId }: RecordingResult) {
  if (!tempFilePath) return
  const [recordTime, project] = recordingId ? JSON.parse(recordingId) : []
  if (recordTime) userRecord.set('sphoneRecordStartTime', owner, recordTime)
  if (project) userRecord.set('srecordP', owner, project)
  userRecord.set('recordDuration', owner, duration)
  if (typeof tempFilePath === 'string') userRecord.set('pendingRecordFile', owner, tempFilePath)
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
  isFileAwaited = false
  for (const key of [
    'componentRecording',
    'recordDuration',
    'recordInterrupted',
    'pendingRecordFile',
    'phoneRecordHide',
  ])
    write(key)
}

function showInterrupted(title?: string) {
  releaseRecorder()
  Object.assign(recordStore, {
    phoneRecord: false,
    recordLoading: false,
    isUpload: false,
    manualStopInProgress: false,
    recordInterrupted: true,
  })
  write('recordInterrupted', true)
  if (title) toast(title)
}

/** The recorder may have another recording that was never uploaded. */
function showLeftRecording(title?: string) {
  if (!isPhoneRecordBusy() && recorder.hasInterruptedTake(feature)) showInterrupted(title)
}

async function upload(file: string | Blob): Promise<UploadedRecord['data']> {
  const answer = await (typeof file === 'string'
    ? uploadFileInParts({ filePath: file })
    : uploadWebRecording(file))
  if ('error' in answer ? answer.error : String(answer.code) !== '0') throw answer
  return answer.data ?? {}
}

/** Uploaded, and perhaps saved: no answer has come. Another upload takes minutes and would give it a new file id. */
interface UploadedRecord {
  path: string | Blob
  data: { fileId?: string; previewUrl?: string }
}
const uploadedKey = 'uploadedRecordFile'
function uploadedOf(file: string | Blob) {
  const record = read<UploadedRecord>(uploadedKey)
  return record?.path === file ? record : undefined
}

async function uploadAndSave(file: string | Blob) {
  const owner = userId
  if (owner !== currentUserId()) throw new PhoneError('cancelled', 'The user has signed out')
  const recordTime = read<string>('sphoneRecordStartTime') ?? ''
  const about = { recordTime, ...read<object>('srecordP') }
  const length = typeof file === 'string' ? { recordDuration: seconds } : { duration: seconds }
  const before = uploadedOf(file)
  const data = before?.data ?? (await upload(file))
  // Until it is saved, the phone must not make room by deleting it.
  if (typeof file === 'string') recordingNeeded(file)
  const isSaved = (fileId?: string) =>
    hasPhoneRecord(owner, recordTime, seconds, fileId).catch(thrown => {
      // It may be there: saved now, it would be there twice.
      if (isUnanswered(thrown)) throw thrown
      return false
    })
  await saveWithoutForm(async () => {
    if (before && (await isSaved(data.fileId))) return
    write(uploadedKey, { path: file, data })
    await savePhoneRecord({ ...about, fileUrl: data.previewUrl, ...data, ...length }).catch(thrown => {
      // The server may have refused the uploaded file.
      if (!isUnanswered(thrown)) write(uploadedKey)
      throw thrown
    })
  })
  write(uploadedKey)
  if (typeof file === 'string') recordingSent(file)
}

async function send(file: string | Blob) {
  const owner = userId
  const id = recordingId()
  let outcome = '上传成功'
  Object.assign(recordStore, { pendingRecordFile: file, isUpload: true })
  try {
    await uploadAndSave(file).catch(error => {
      // Without its file, the recording would block the next one for good.
      if (error?.data?.reason !== 'notFound') throw error
      outcome = '录音文件已不存在，无法上传'
    })
    recordedFiles.release(file)
    recorder.deleteCache(feature, id)
    reset()
    showLeftRecording()
    toast(outcome)
  } catch (error) {
    reportError('Phone recording upload', error)
    if (owner === userId) showInterrupted(owner === currentUserId() ? '上传失败，可重试' : '')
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
  // Its user has signed out.
  if (recorder.feature === feature && !isOwner()) return recordedFiles.putBack(result.tempFilePath)
  if (!isOwner() || !recorder.markUploaded(recordStore.ownerSessionId)) return
  recorder.clearDurationTimer()
  recordStore.phoneRecord = false
  write('componentRecording')
  if (result.error) return awaitFile('录音停止异常，未获取到文件')
  if (!result.tempFilePath) {
    reset()
    return toast('录音停止失败')
  }
  setSeconds(recorder.durationSeconds || result.duration || seconds)
  noteFile(userId, { ...result, duration: seconds })
  void send(result.tempFilePath)
})

recorder.onError(({ errMsg }) => {
  if (!isOwner() || recordStore.pendingRecordFile) return
  reset()
  showLeftRecording()
  toast(errMsg.includes(needsNetwork) ? needsNetwork : '录音出错')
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

recorder.onLateFile(() => {
  if (!isFileAwaited || recordStore.isUpload) return showLeftRecording('录音已中断，请上传或继续')
  const file = recorder.collectLateFiles(feature).at(-1)
  if (file) sendInterrupted(file)
})

/** Loads the signed-in user's pending recording, once per user. */
export function restorePhoneRecord() {
  if (userId === currentUserId()) return
  const isRunning = isOwner() && (recorder.isRecording || recordStore.recordLoading)
  releaseRecorder()
  // The recorder keeps the file until the previous user's next login.
  if (isRunning) recorder.stopForUpload(({ tempFilePath }) => recordedFiles.putBack(tempFilePath), feature)
  userId = currentUserId()
  isFileAwaited = false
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

/** For the end of a project: only there can be seen whether a save without an answer was carried out. */
export async function finishPhoneRecord() {
  restorePhoneRecord()
  const { pendingRecordFile, isUpload } = recordStore
  if (!isUpload && uploadedOf(pendingRecordFile)) await send(pendingRecordFile)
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
    // The user has signed out meanwhile.
    if (!recordStore.recordLoading) return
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
      recordingId: recordingId(),
    })
  } catch (error) {
    reportError('Phone recording did not start', error)
    reset()
    toast('录音开启失败')
  }
}

/** The phone is slow to hand over the file, which is uploaded when it comes. */
function awaitFile(title: string) {
  isFileAwaited = true
  showInterrupted(title)
}

/** Deletes a recording wherever it is. */
function drop({ tempFilePath, recordingId }: Pick<RecordingResult, 'tempFilePath' | 'recordingId'>) {
  recordedFiles.release(tempFilePath)
  write(uploadedKey)
  if (typeof tempFilePath === 'string') deleteFile(tempFilePath)
  recorder.deleteCache(feature, recordingId)
}

function sendInterrupted(result: RecordingResult) {
  if (result.error) return awaitFile('上传失败，可重试')
  if (result.tempFilePath && result.duration > 0 && result.fileSize > 0) {
    setSeconds(result.duration)
    noteFile(userId, result)
    return void send(result.tempFilePath)
  }
  drop(result)
  reset()
  toast('未录到有效内容')
}

function handleInterruptUpload() {
  recordStore.manualStopInProgress = recordStore.isUpload = true
  if (recordStore.pendingRecordFile) return void send(recordStore.pendingRecordFile)
  const owner = userId
  recorder.stopForUpload(
    // After a change of user the recording stays with its owner.
    result => (owner === userId ? sendInterrupted(result) : noteFile(owner, result)),
    feature,
  )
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
    showLeftRecording()
    toast('停止录音失败')
  }
}

export function dismissInterrupt() {
  if (recordStore.isUpload) return
  const { pendingRecordFile } = recordStore
  if (pendingRecordFile) drop({ tempFilePath: pendingRecordFile, recordingId: recordingId() })
  else {
    recorder.stopForUpload(drop, feature)
    // The phone may take a while to hand over the file, which then is deleted too.
    recorder.deleteCache(feature)
  }
  reset()
}
