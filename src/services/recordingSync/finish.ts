import type { PhoneError } from '@/platform/phone'
import type { RecordingSyncTask, RecordingSyncTaskStatus } from '@/stores/qixRecordingSync'
import { accessStagedFile } from '../qixRecordingLocalFile'
import { DELETE_TIMEOUT } from './constants'
import { failureOf, isRecordingPause, recordingPause, SyncFailure } from './failure'
import { queryDeviceFileList } from './fileList'
import { isSameMac } from './scannedPanel'
import { isClearing, say, type Sync } from './sync'
import { uploadRecordingFile } from './upload'
import { waiting, type Run } from './waiting'

function stopWhileRecording({ recording }: Sync) {
  if (recording.isOn) throw recordingPause()
}

/** The step's failure, once its task carries it. A pause for a recording is none. */
function markFailed(
  sync: Sync,
  taskId: string,
  status: RecordingSyncTaskStatus,
  thrown: unknown,
  failure: SyncFailure,
) {
  const { store } = sync
  if (isRecordingPause(thrown)) {
    store.setSyncStatus('WAITING_RECORDING_END')
    return thrown
  }
  if (!isClearing(sync)) store.markTaskFailed(taskId, status, failure)
  return failure
}

export async function uploadTask(sync: Sync, run: Run, { taskId }: RecordingSyncTask): Promise<void> {
  const { store } = sync
  const task = store.requireTask(taskId)
  if (task.status === 'DOWNLOADED') store.transitionTask(taskId, 'UPLOADING')
  store.setSyncStatus('UPLOADING')
  try {
    stopWhileRecording(sync)
    const fileId = await sendFile(sync, run, task)
    store.markFileUploaded(taskId, fileId)
    say(sync, '上传完成并持久化 fileId', { fileName: task.fileName, fileId })
  } catch (thrown) {
    const failure = failureOf(thrown, 'FILE_UPLOAD_FAILED', '背板录音上传失败')
    if (failure.code === 'UPLOAD_PAUSED')
      throw markFailed(sync, taskId, 'UPLOAD_FAILED', recordingPause(), failure)
    const isLost = (thrown as PhoneError | undefined)?.reason === 'notFound'
    if (
      isLost ||
      ['LOCAL_FILE_MISSING', 'LOCAL_PATH_MISSING', 'STAGED_FILE_CHANGED'].includes(failure.code)
    ) {
      // The panel still has the recording: it is fetched again.
      store.discardStagingFile(taskId)
      return
    }
    throw markFailed(sync, taskId, 'UPLOAD_FAILED', thrown, failure)
  }
}

async function sendFile(sync: Sync, run: Run, task: RecordingSyncTask): Promise<string> {
  const { store, phone } = sync
  const { taskId, fileName, localPath, size } = task
  const staged = await run.until(accessStagedFile(localPath, 'read', phone.files))
  if (staged.size !== size) throw new SyncFailure('STAGED_FILE_CHANGED', '背板录音暂存文件已变化')
  const send = () =>
    run.until(
      uploadRecordingFile(sync, {
        fileName,
        localPath,
        uploadCheckpoint: task.uploadCheckpoint,
        checkpointCallback: checkpoint => {
          if (!run.hasEnded) store.saveUploadCheckpoint(taskId, checkpoint)
        },
        stepCallback: progress => {
          if (!run.hasEnded) store.updateUploadProgress(taskId, Number(progress))
        },
      }),
    )
  const answer = await send().catch(thrown => {
    // Its addresses have expired, or it is not of this file: one fresh plan, from the first part.
    if (failureOf(thrown).code !== 'UPLOAD_CHECKPOINT_INVALID') throw thrown
    store.clearUploadCheckpoint(taskId)
    return send()
  })
  if (answer.code !== '0') throw new SyncFailure('FILE_UPLOAD_FAILED', answer.msg || '背板录音上传失败')
  if (!answer.data?.fileId) throw new SyncFailure('FILE_ID_MISSING', '背板录音上传结果缺少 fileId')
  return answer.data.fileId
}

export async function createAudio(sync: Sync, run: Run, { taskId }: RecordingSyncTask): Promise<void> {
  const { store, phone } = sync
  const task = store.requireTask(taskId)
  try {
    stopWhileRecording(sync)
    if (task.status === 'UPLOADED') store.markAudioCreating(taskId)
    store.setSyncStatus('AUDIO_CREATING')
    const { fileId, deviceMac, sn, fileName, size, startTime, endTime } = task
    // The project of the recording, whichever the user is in when this arrives.
    const estateId = store.owner!.estateId
    const request = phone.createAudio({ estateId, fileId, deviceMac, sn, fileName, size, startTime, endTime })
    const { error, data } = await run.until(request)
    if (error)
      throw new SyncFailure(String(error.code || 'AUDIO_CREATE_FAILED'), error.message || '录音中心创建失败')
    if (!data?.uploadRecordId)
      throw new SyncFailure('UPLOAD_RECORD_ID_MISSING', '录音中心创建结果缺少 uploadRecordId')
    store.markAudioCreated(taskId, data.uploadRecordId)
    say(sync, '录音中心创建完成并持久化 uploadRecordId', { fileName, uploadRecordId: data.uploadRecordId })
  } catch (thrown) {
    const failure = failureOf(thrown, 'AUDIO_CREATE_FAILED', '录音中心创建失败')
    throw markFailed(sync, taskId, 'AUDIO_CREATE_FAILED', thrown, failure)
  }
}

/** Only a recording that the server has leaves the panel. */
export async function deleteOnPanel(sync: Sync, run: Run, { taskId }: RecordingSyncTask): Promise<void> {
  const { store, link, device } = sync
  const task = store.requireTask(taskId)
  stopWhileRecording(sync)
  if (!task.uploadRecordId)
    throw new SyncFailure('UPLOAD_RECORD_ID_REQUIRED_FOR_DELETE', '未持久化 uploadRecordId，禁止删除背板文件')
  if (!isSameMac(task.deviceMac, device.bound.mac))
    throw new SyncFailure('BOUND_DEVICE_MAC_MISMATCH', '任务设备与当前绑定设备不一致，禁止删除')
  if (sync.fileList.epoch !== link.epoch) await run.until(queryDeviceFileList(sync))
  // The panel has a new recording in its place.
  if (!task.uploadRecordId) return
  if (task.status === 'AUDIO_CREATED') store.transitionTask(taskId, 'DEVICE_DELETE_PENDING')
  store.setSyncStatus('DEVICE_DELETE_PENDING')
  const { fileName } = task
  try {
    stopWhileRecording(sync)
    if (task.deviceFileAvailable) await run.until(requestDeletion(sync, task))
    else say(sync, '原文件已不在当前设备列表中，跳过设备删除', { fileName })
    store.markDeviceDeleted(taskId)
    say(sync, '设备文件删除完成', { fileName })
  } catch (thrown) {
    // The file may be deleted all the same, so the panel is asked again before the next try.
    sync.fileList.epoch = -1
    const failure = failureOf(thrown, 'DEVICE_DELETE_FAILED', '背板文件删除失败')
    throw markFailed(sync, taskId, 'DEVICE_DELETE_FAILED', thrown, failure)
  }
  if (sync.recording.isOn) store.setSyncStatus('WAITING_RECORDING_END')
  else await cleanUp(sync, run, task)
}

async function requestDeletion(sync: Sync, { sn, fileName }: RecordingSyncTask) {
  const { clock, panel } = sync.phone
  const deletion = { ...waiting(), sn, fileName }
  sync.link.deletion = deletion
  const timer = clock.setTimeout(
    () => deletion.reject(new SyncFailure('FILE_DELETE_TIMEOUT', '等待背板文件删除确认超时')),
    DELETE_TIMEOUT,
  )
  panel.remove({ sn, fileName, useWifi: false }).catch(deletion.reject)
  try {
    await deletion.promise
  } finally {
    clock.clearTimeout(timer)
    if (sync.link.deletion === deletion) sync.link.deletion = undefined
  }
}

/** The panel has let go of the recording: the phone's copy goes too. */
export async function cleanUp(sync: Sync, run: Run, { taskId }: RecordingSyncTask): Promise<void> {
  const { store, phone } = sync
  if (sync.recording.isOn) return store.setSyncStatus('WAITING_RECORDING_END')
  const task = store.requireTask(taskId)
  if (task.status === 'DEVICE_DELETED') store.markLocalCleanupStarted(taskId)
  store.setSyncStatus('LOCAL_CLEANUP')
  const { fileName, localPath } = task
  try {
    const deleted = localPath
      ? (await run.until(accessStagedFile(localPath, 'remove', phone.files))).deleted
      : false
    store.markLocalCleanupCompleted(taskId)
    say(sync, '手机暂存文件清理完成', { fileName, deleted })
  } catch (thrown) {
    const failure = new SyncFailure('LOCAL_FILE_CLEANUP_FAILED', '背板文件已删除，手机暂存文件清理失败')
    if (isClearing(sync)) throw failure
    store.markLocalCleanupFailed(taskId, failure)
    say(sync, '手机暂存文件清理失败', { fileName, errorCode: failureOf(thrown).code })
    throw failure
  }
}
