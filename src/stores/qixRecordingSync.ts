/*
 * Holds one task per recording and moves it from the panel's file list through download, upload,
 * server record and deletion on the panel to the cleanup on the phone. `restoreTasks` must run
 * before the first change, because nothing is written until then. Actions look a task up, check
 * their input and the step, and then mostly end in `changeTask`, which stamps the time and stores
 * the result. The ids from the server, fileId and uploadRecordId, act as proof of finished steps:
 * they unlock the later ones and bar a second upload.
 */
import { defineStore } from 'pinia'
import { toRaw } from 'vue'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import {
  checkAmount,
  checkCheckpoint,
  checkDeviceFile,
  checkError,
  checkIdField,
  checkTextField,
} from './recordingSync/checks'
import {
  progressOf,
  PROGRESS_STORAGE_KEY,
  readSnapshot,
  RECORDING_SYNC_STORAGE_KEY,
  snapshotOf,
  UNREADABLE_SNAPSHOT_KEY,
  type SyncOwner,
} from './recordingSync/snapshot'
import {
  initialState,
  recordingSyncStatuses,
  type RecordingSyncStatus,
  type TransferChannel,
  type TransferPhase,
} from './recordingSync/state'
import {
  buildRecordingTaskId,
  canMove,
  fileFields,
  isOnlyOnPanel,
  newTask,
  noStagingFile,
  recovered,
  retryTarget,
  type DeviceFile,
  type RecordingSyncTask,
  type RecordingSyncTaskStatus,
  type SyncError,
  type UploadCheckpoint,
} from './recordingSync/tasks'

export * from './recordingSync/state'
export * from './recordingSync/tasks'
export { RECORDING_SYNC_STORAGE_KEY, type SyncOwner } from './recordingSync/snapshot'

/** Completed recordings that stay in the list for display. */
const KEPT_COMPLETED = 200

/**
 * What the store needs from the phone. `now` stamps the tasks and orders the completed ones by
 * age; `setSoon` takes a function that supplies the value when the write is due.
 */
export interface StorePhone {
  now(): number
  storage: Pick<typeof storage, 'get' | 'set' | 'setSoon' | 'remove'>
}

/**
 * Every recording on its way from the panel to the server. A refused action changes nothing; a change of status is
 * written before the action returns, progress once a second.
 */
export const defineRecordingSync = (phone: StorePhone) =>
  defineStore('qixRecordingSync', {
    state: initialState,

    getters: {
      // Null also when the chosen task has since been dropped from the list.
      currentTask: ({ tasks, currentTaskId }) => tasks.find(({ taskId }) => taskId === currentTaskId) ?? null,
      taskProgress({ tasks }) {
        // Failed tasks count as pending too.
        const completed = tasks.filter(({ status }) => status === 'COMPLETED').length
        return { total: tasks.length, completed, pending: tasks.length - completed }
      },
      canUploadTask: ({ tasks }) => {
        return (key: string) => {
          // A second match makes a file name ambiguous, and the answer is then false. So it is for
          // a task that holds a fileId, even in a status that allows uploads.
          const [task, another] = tasks.filter(({ taskId, fileName }) => taskId === key || fileName === key)
          return !!task && !another && !task.fileId && ['DOWNLOADED', 'UPLOAD_FAILED'].includes(task.status)
        }
      },
    },

    actions: {
      requireTask(key: string): RecordingSyncTask {
        checkTextField(key, 'taskId')
        // A taskId goes before a file name, and a name counts only while one task has it. The
        // result is the task in the state itself, so assigning to it changes the store.
        const known = this.tasks.find(({ taskId }) => taskId === key)
        if (known) return known
        const [task, another] = this.tasks.filter(({ fileName }) => fileName === key)
        if (another) throw new Error(`背板文件名对应多个任务，请使用 taskId：${key}`)
        if (!task) throw new Error(`未找到背板录音任务：${key}`)
        return task
      },

      reconcileDeviceFiles(deviceMac: string, files: DeviceFile[]) {
        checkTextField(deviceMac, 'deviceMac')
        if (!Array.isArray(files)) throw new TypeError('files 必须是数组')
        // The whole list is checked before the first change, so one bad entry leaves the tasks as
        // they were.
        files.forEach(checkDeviceFile)
        const listed = new Set(files.map(file => buildRecordingTaskId(deviceMac, file)))
        const known = new Map(this.tasks.map(task => [task.taskId, task]))
        const now = phone.now()
        // Must be taken before the loop below overwrites the flags with the new list.
        const wasListed = new Set(this.tasks.filter(({ deviceFileAvailable }) => deviceFileAvailable))
        for (const task of this.tasks) {
          // Tasks of other panels keep their state: this list says nothing about them.
          if (task.deviceMac.toUpperCase() !== deviceMac.toUpperCase()) continue
          task.deviceFileAvailable = listed.has(task.taskId)
          if (!task.deviceFileAvailable && isOnlyOnPanel(task)) Object.assign(task, noStagingFile)
        }
        let created = 0
        for (const file of files) {
          const task = known.get(buildRecordingTaskId(deviceMac, file))
          if (task && task.size !== file.size && !isOnlyOnPanel(task)) {
            // A panel that has lost the time gives a new recording the name, number and start of an old one, which
            // reaches the server first.
            task.deviceFileAvailable = false
            // With an uploadRecordId the old recording is on the server, and its task is
            // overwritten in place, keeping its position in the list. Without one the file is left
            // for a later list, and the flag set above keeps the new file from being taken for the
            // old one.
            if (task.uploadRecordId) {
              Object.assign(task, newTask(deviceMac, file, now))
              created++
            }
            continue
          }
          // A completed task whose file turns up again needs two lists in a row. The first just
          // sets `deviceFileAvailable`, as the task wasn't in `wasListed`; the second finds it
          // there and sends the task back to DEVICE_DELETE_PENDING.
          if (task) {
            // Passed over as gone when a list was cut short: it is deleted now. One list alone may be an old one.
            if (task.status === 'COMPLETED' && wasListed.has(task)) task.status = 'DEVICE_DELETE_PENDING'
            Object.assign(task, fileFields(file), { deviceMac, deviceFileAvailable: true, updatedAt: now })
            continue
          }
          created++
          this.tasks.push(newTask(deviceMac, file, now))
          // Read back from the state to get Vue's reactive version instead of the plain object
          // that was pushed. It goes into `known` so that a repeated entry in this list updates it
          // instead of adding a second task.
          const added = this.tasks[this.tasks.length - 1]
          known.set(added.taskId, added)
        }
        this.persistTasks()
        // Each entry that created nothing counts as updated, those passed over for their size
        // included.
        return { created, updated: files.length - created }
      },

      setCurrentTask(key: string) {
        const task = this.requireTask(key)
        this.currentTaskId = task.taskId
        this.persistTasks()
        return task
      },

      /** Changes a task and writes the list; progress is written a little later. */
      changeTask(task: RecordingSyncTask, change: Partial<RecordingSyncTask>, isProgress = false) {
        Object.assign(task, change, { updatedAt: phone.now() })
        // The callback reads the task when the write is due, so it stores the latest progress and
        // not the one of this call.
        if (isProgress) phone.storage.setSoon(PROGRESS_STORAGE_KEY, () => progressOf(toRaw(task)))
        else this.persistTasks()
        return task
      },

      transitionTask(key: string, status: RecordingSyncTaskStatus, change?: Partial<RecordingSyncTask>) {
        const task = this.requireTask(key)
        // A fileId means that the server has the file; going back to either status would upload it
        // again.
        if (task.fileId && (status === 'UPLOADING' || status === 'DOWNLOADED'))
          throw new Error('已持有 fileId 的任务禁止重新上传')
        if (!canMove(task.status, status)) throw new Error(`不允许从 ${task.status} 迁移到 ${status}`)
        // `change` comes last, so a failure can put its own `lastError` in place of the null.
        return this.changeTask(task, { status, lastError: null, ...change })
      },

      updateDownloadProgress(
        key: string,
        progress: Pick<RecordingSyncTask, 'localPath' | 'downloadedBytes' | 'currentPacket' | 'totalPackets'>,
      ) {
        const task = this.requireTask(key)
        const { localPath, downloadedBytes, currentPacket, totalPackets } = progress
        checkTextField(localPath, 'localPath')
        for (const [name, amount] of Object.entries({ downloadedBytes, currentPacket, totalPackets }))
          checkAmount(amount, name)
        const { deviceMac, sn, fileName, size } = task
        // Records which panel file the bytes at `localPath` belong to.
        const downloadIdentity = { deviceMac, sn, fileName, size, localPath }
        return this.changeTask(
          task,
          { localPath, downloadedBytes, currentPacket, totalPackets, downloadIdentity },
          // The first bytes tie the staging file to its task: without it, it would be cleared away at the next start.
          task.localPath === localPath,
        )
      },

      /** The staging file can't be used any more: the recording is fetched from the panel again. */
      discardStagingFile(key: string) {
        // The checkpoint goes too, since its parts were cut from the file that is being given up.
        return this.transitionTask(key, 'DISCOVERED', {
          ...noStagingFile,
          uploadCheckpoint: null,
          uploadProgress: 0,
        })
      },

      /** Its place is needed, and it is not. */
      forgetStagingFile(key: string) {
        // Status and upload state stay as they are; this is no step in the task's way.
        return this.changeTask(this.requireTask(key), noStagingFile)
      },

      updateUploadProgress(key: string, uploadProgress: number) {
        // `Number.isFinite` also refuses NaN, which would pass both comparisons.
        if (!Number.isFinite(uploadProgress) || uploadProgress < 0 || uploadProgress > 1)
          throw new TypeError('上传进度必须是 0 到 1 的有效数字')
        return this.changeTask(this.requireTask(key), { uploadProgress }, true)
      },

      saveUploadCheckpoint(key: string, uploadCheckpoint: UploadCheckpoint) {
        const task = this.requireTask(key)
        checkCheckpoint(uploadCheckpoint)
        // 3 of 8 parts give 0.375. The checkpoint is checked first, so a refused one changes
        // neither field.
        const uploadProgress = uploadCheckpoint.completedPartCount / uploadCheckpoint.totalPartCount
        return this.changeTask(task, { uploadCheckpoint, uploadProgress }, true)
      },

      clearUploadCheckpoint(key: string) {
        return this.changeTask(this.requireTask(key), { uploadCheckpoint: null })
      },

      markFileUploaded(key: string, fileId: string) {
        const task = this.requireTask(key)
        const id = checkIdField(fileId, 'fileId')
        if (task.status !== 'UPLOADING') throw new Error(`状态 ${task.status} 不能保存 fileId`)
        // The id and the status go into one write, so a restart can't find UPLOADED without its
        // fileId.
        return this.changeTask(task, {
          fileId: id,
          uploadCheckpoint: null,
          uploadProgress: 1,
          status: 'UPLOADED',
          lastError: null,
        })
      },

      markAudioCreating(key: string) {
        const task = this.requireTask(key)
        if (!task.fileId) throw new Error('创建录音中心记录前必须先持有 fileId')
        return this.transitionTask(task.taskId, 'AUDIO_CREATING')
      },

      markAudioCreated(key: string, uploadRecordId: string) {
        const task = this.requireTask(key)
        // The server record is made from the uploaded file, so its id is accepted only after the
        // fileId and while the task is in AUDIO_CREATING.
        if (!task.fileId) throw new Error('保存 uploadRecordId 前必须先持有 fileId')
        if (task.status !== 'AUDIO_CREATING') throw new Error(`状态 ${task.status} 不能保存 uploadRecordId`)
        const id = checkIdField(uploadRecordId, 'uploadRecordId')
        return this.changeTask(task, { uploadRecordId: id, status: 'AUDIO_CREATED', lastError: null })
      },

      setAudioProcessingStatus(key: string, status: string) {
        const task = this.requireTask(key)
        return this.changeTask(task, {
          audioProcessingStatus: checkTextField(status, 'audioProcessingStatus'),
        })
      },

      markTaskFailed(key: string, status: RecordingSyncTaskStatus, error: SyncError) {
        return this.transitionTask(key, status, { lastError: checkError(error) })
      },

      retryTask(key: string) {
        const task = this.requireTask(key)
        if (task.status === 'COMPLETED') throw new Error('已完成任务不支持重试')
        const status = retryTarget(task)
        if (!status) throw new Error(`状态 ${task.status} 不支持重试`)
        // A task with a server id may return to a step that the table of moves doesn't list,
        // because the id proves how far it came. Without any id the table decides.
        if (!canMove(task.status, status) && !task.fileId && !task.uploadRecordId)
          throw new Error(`状态 ${task.status} 无法恢复到 ${status}`)
        // Counts accepted retries across all tasks; a refused one has thrown before this.
        this.retryRequestId++
        return this.changeTask(task, { status, retryCount: task.retryCount + 1, lastError: null })
      },

      markDeviceDeleted(key: string) {
        const task = this.requireTask(key)
        // The uploadRecordId shows that the server has the recording before the panel's copy
        // counts as deleted.
        if (!task.uploadRecordId) throw new Error('未持有 uploadRecordId，禁止确认设备文件删除')
        return this.transitionTask(task.taskId, 'DEVICE_DELETED', { deviceFileAvailable: false })
      },

      markLocalCleanupStarted(key: string) {
        return this.transitionTask(key, 'LOCAL_CLEANUP')
      },

      markLocalCleanupCompleted(key: string) {
        const task = this.requireTask(key)
        if (task.status !== 'LOCAL_CLEANUP') throw new Error('当前任务没有待完成的手机暂存文件清理')
        // Runs while this task is still in LOCAL_CLEANUP, so it can't be among those dropped. The
        // transition then writes the shortened list together with the new status.
        this.forgetOldTasks()
        return this.transitionTask(task.taskId, 'COMPLETED', { localPath: '', downloadIdentity: null })
      },

      markLocalCleanupFailed(key: string, error: SyncError) {
        const task = this.requireTask(key)
        const lastError = checkError(error)
        if (task.status !== 'LOCAL_CLEANUP') throw new Error('当前任务没有待恢复的手机暂存文件清理')
        return this.changeTask(task, { status: 'LOCAL_CLEANUP_FAILED', lastError })
      },

      /** The newest completed ones stay for display; one more is about to come. */
      forgetOldTasks() {
        const completed = this.tasks.filter(({ status }) => status === 'COMPLETED')
        // The added 1 keeps a place for the task about to complete: 203 completed give 4 to drop,
        // 199 give 0.
        const tooMany = completed.length - KEPT_COMPLETED + 1
        if (tooMany <= 0) return
        // `filter` has made a new array, so sorting by age doesn't reorder the task list.
        const old = new Set(completed.sort((a, b) => a.updatedAt - b.updatedAt).slice(0, tooMany))
        this.tasks = this.tasks.filter(task => !old.has(task))
      },

      setSyncStatus(status: RecordingSyncStatus) {
        if (!recordingSyncStatuses.includes(status))
          throw new TypeError('syncStatus 必须是已定义的全局同步状态')
        this.syncStatus = status
      },

      setTransferState(channel: TransferChannel, phase: TransferPhase) {
        this.transferChannel = channel
        this.transferPhase = phase
      },

      setWifiAvailable(isAvailable: boolean) {
        this.wifiAvailable = isAvailable
      },

      setSyncError(error: SyncError) {
        this.lastError = checkError(error)
        this.syncStatus = 'FAILED'
      },

      clearSyncError() {
        this.lastError = null
        // Other states, such as waiting for the panel, aren't caused by the error and stay.
        if (this.syncStatus === 'FAILED') this.syncStatus = 'IDLE'
      },

      /** Sets the user and project that the tasks belong to from now on. */
      setOwner(owner: SyncOwner) {
        this.owner = owner
      },

      clearLocalSyncData() {
        // Resets the owner and the sync state as well. `restored` stays true, or later changes
        // would not be written.
        Object.assign(this, initialState(), { restored: true })
        phone.storage.remove(RECORDING_SYNC_STORAGE_KEY)
        phone.storage.remove(PROGRESS_STORAGE_KEY)
      },

      clearTestData() {
        this.clearLocalSyncData()
      },

      snapshot() {
        return snapshotOf(toRaw(this.tasks), this.currentTaskId, toRaw(this.owner))
      },

      persistTasks() {
        // Before the stored list was read, there is nothing to keep but that list.
        if (!this.restored) return
        try {
          // The list already contains the latest progress, so the separate entry is removed, but
          // only after the list is stored: if that write throws, the progress is still there.
          phone.storage.set(RECORDING_SYNC_STORAGE_KEY, this.snapshot())
          phone.storage.remove(PROGRESS_STORAGE_KEY)
        } catch (error) {
          // The work goes on: a step that a restart repeats does no harm.
          reportError('badge sync tasks not stored', error)
        }
      },

      restoreTasks() {
        const stored = phone.storage.get(RECORDING_SYNC_STORAGE_KEY)
        const read = readSnapshot(stored, phone.storage.get(PROGRESS_STORAGE_KEY))
        // Set whatever the outcome, and before the recovery below, which has to write its changes.
        // After an unreadable list new tasks are stored as usual.
        this.restored = true
        if (read.state === 'none') return { restored: false, incompatible: false }
        if (read.state === 'read') {
          this.tasks = read.tasks
          this.currentTaskId = read.currentTaskId
          this.owner = read.owner
          this.storageCompatible = true
          this.recoverInterruptedTasks()
          return { restored: true, incompatible: false }
        }
        // Removing the old list first makes room on a full phone.
        phone.storage.remove(RECORDING_SYNC_STORAGE_KEY)
        // The old data is kept as it was under its own key, out of the way of the next write of
        // the list.
        phone.storage.set(UNREADABLE_SNAPSHOT_KEY, stored)
        const incompatible = read.state === 'incompatible'
        this.storageCompatible = !incompatible
        this.setSyncError(
          incompatible
            ? { code: 'STORAGE_VERSION_INCOMPATIBLE', message: '背板录音同步数据版本不兼容' }
            : { code: 'STORAGE_DATA_INVALID', message: read.message },
        )
        return { restored: false, incompatible }
      },

      recoverInterruptedTasks() {
        let changed = 0
        for (const task of this.tasks) {
          // Nothing is running right after a start, so a status such as DOWNLOADING goes back to a
          // step that can be taken up: DISCOVERED. Tasks that need no change keep their
          // `updatedAt`, and one write covers all the others.
          const change = recovered(task)
          if (!change) continue
          Object.assign(task, change, { updatedAt: phone.now() })
          changed++
        }
        if (changed) this.persistTasks()
        return changed
      },
    },
  })

export const qixRecordingSync = defineRecordingSync({ now: Date.now, storage })
export type RecordingSyncStore = ReturnType<typeof qixRecordingSync>
