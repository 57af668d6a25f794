/*
 * Drives the recording sync store against a storage that lives in a map and a clock fixed at 5000.
 * Each test begins with an empty map and a new store. A second call of `start` within a test plays
 * a restart: it builds another store with its own Pinia, while the map keeps what the first one
 * wrote. The tests follow recordings from the panel's file list through upload and cleanup, with
 * their refusals and retries, and then check what is written and read back.
 */
import { createPinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import {
  defineRecordingSync,
  RECORDING_SYNC_STORAGE_KEY as key,
  type DeviceFile,
  type RecordingSyncStore,
  type RecordingSyncTask,
  type RecordingSyncTaskStatus,
  type UploadCheckpoint,
} from './qixRecordingSync'
import { UNREADABLE_SNAPSHOT_KEY } from './recordingSync/snapshot'

const mac = 'AA:BB:CC:00:00:01'
/**
 * The times follow from the number: file 2 is R2.mp3 and runs from 20 to 25. Tests override single
 * fields to make another recording or a bad entry.
 */
const file = (sn: number, more: Partial<DeviceFile> = {}): DeviceFile => ({
  sn,
  fileName: `R${sn}.mp3`,
  size: 1000,
  scene: 1,
  startTime: 10 * sn,
  endTime: 10 * sn + 5,
  ...more,
})

let stored: Map<string, unknown>
const writes = vi.fn()
const storage = {
  // Reads give a copy, so a store can't change the stored list by editing what it has read.
  get: (name: string) => structuredClone(stored.get(name)) as any,
  set: (name: string, value: unknown) => {
    writes(name)
    // The JSON round trip freezes the value at the time of the write; later changes to the same
    // task objects don't reach the map.
    stored.set(name, JSON.parse(JSON.stringify(value)))
  },
  setSoon: vi.fn(),
  remove: (name: string) => void stored.delete(name),
}
/**
 * Restoring comes first even with an empty map: until then the store writes nothing.
 */
const start = (): RecordingSyncStore => {
  const store = defineRecordingSync({ now: () => 5000, storage })(createPinia())
  store.restoreTasks()
  return store
}
/** A task in any state, as a restart would find it. */
const put = (
  store: RecordingSyncStore,
  status: RecordingSyncTaskStatus,
  more: Partial<RecordingSyncTask> = {},
) => {
  // The known tasks are passed along as files, since a task missing from the list would be marked
  // as gone from the panel. The state is then assigned directly, past the transition rules, and
  // reaches the storage only with the next action that writes.
  store.reconcileDeviceFiles(mac, [...store.tasks, file(store.tasks.length + 1)] as DeviceFile[])
  return Object.assign(store.tasks.at(-1)!, { status, ...more })
}

let store: RecordingSyncStore
beforeEach(() => {
  stored = new Map()
  writes.mockClear()
  storage.setSoon.mockClear()
  store = start()
})

describe('the file list of the panel', () => {
  it('creates and updates tasks whatever the letter case of the MAC, and keeps files apart that share a name', () => {
    // The second entry for file 1 finds the task that the first has just created, so three entries
    // give two new tasks and one update.
    expect(store.reconcileDeviceFiles(mac, [file(1), file(1), file(2)])).toEqual({ created: 2, updated: 1 })
    expect(store.reconcileDeviceFiles(mac.toLowerCase(), [file(1, { size: 7 })])).toEqual({
      created: 0,
      updated: 1,
    })
    expect(store.tasks.map(({ size, deviceFileAvailable }) => [size, deviceFileAvailable])).toEqual([
      [7, true],
      [1000, false],
    ])
    // Its number and name are free again after the old file has gone, but it is another recording.
    expect(store.reconcileDeviceFiles(mac, [file(1, { startTime: 99 })]).created).toBe(1)
  })

  it('takes nothing of a list with one bad entry', () => {
    // The good entry stands before the bad one, which shows that the whole list is checked before
    // a task is made.
    for (const bad of [{ size: -1 }, { sn: NaN }, { fileName: '' }]) {
      expect(() => store.reconcileDeviceFiles(mac, [file(1), file(2, bad)])).toThrow(TypeError)
    }
    expect(() => store.reconcileDeviceFiles(mac, [{ sn: 1, fileName: 'a', size: 1 } as DeviceFile])).toThrow(
      '设备文件缺少 scene',
    )
    expect(store.tasks).toEqual([])
  })

  it('forgets the partial download of a file that has left the panel', () => {
    store.reconcileDeviceFiles(mac, [file(1)])
    store.transitionTask('R1.mp3', 'DOWNLOADING')
    const progress = {
      localPath: '_doc/badge/R1.mp3',
      downloadedBytes: 400,
      currentPacket: 4,
      totalPackets: 10,
    }
    store.updateDownloadProgress('R1.mp3', progress)
    // An empty list means that the panel has no files left. The status stays as it is; just the
    // fields of the staging file are emptied.
    store.reconcileDeviceFiles(mac, [])
    expect(store.tasks[0]).toMatchObject({
      status: 'DOWNLOADING',
      localPath: '',
      downloadedBytes: 0,
      downloadIdentity: null,
    })
  })
})

it('takes a file of another size for a new recording, but not before the server has the old one', () => {
  // With a fileId but no uploadRecordId the task is passed over and marked as not available. Once
  // it has an uploadRecordId, the same task object is filled with the new recording, so `task`
  // still points to it below.
  const task = put(store, 'UPLOADED', { fileId: 'f1' })
  const another = [file(1, { size: 7 })]
  store.reconcileDeviceFiles(mac, another)
  expect(task).toMatchObject({ status: 'UPLOADED', fileId: 'f1', size: 1000, deviceFileAvailable: false })
  Object.assign(task, { status: 'AUDIO_CREATED', uploadRecordId: 'a1' })
  expect(store.reconcileDeviceFiles(mac, another).created).toBe(1)
  expect(task).toMatchObject({ status: 'DISCOVERED', uploadRecordId: '', fileId: '', size: 7 })
})

describe('the way of one recording', () => {
  it('refuses every step that would lose an id or skip a safeguard, and changes nothing', () => {
    const task = put(store, 'DOWNLOADED')
    const refused: [() => unknown, string][] = [
      [() => store.markFileUploaded(task.taskId, 'f1'), '状态 DOWNLOADED 不能保存 fileId'],
      [() => store.markAudioCreating(task.taskId), '创建录音中心记录前必须先持有 fileId'],
      [() => store.markDeviceDeleted(task.taskId), '未持有 uploadRecordId，禁止确认设备文件删除'],
      [() => store.markLocalCleanupCompleted(task.taskId), '当前任务没有待完成的手机暂存文件清理'],
      [() => store.transitionTask(task.taskId, 'COMPLETED'), '不允许从 DOWNLOADED 迁移到 COMPLETED'],
      [() => store.updateUploadProgress(task.taskId, 1.01), '上传进度必须是 0 到 1 的有效数字'],
      [() => store.requireTask('unknown'), '未找到背板录音任务：unknown'],
    ]
    const before = JSON.stringify(store.tasks)
    for (const [step, message] of refused) expect(step).toThrow(message)
    expect(JSON.stringify(store.tasks)).toBe(before)
    // Holding a fileId is checked before the table of moves, so this message appears whatever the
    // status allows.
    task.fileId = 'f1'
    task.status = 'UPLOAD_FAILED'
    expect(() => store.transitionTask(task.taskId, 'UPLOADING')).toThrow('已持有 fileId 的任务禁止重新上传')
  })

  it('takes a file name only while one task has it', () => {
    store.reconcileDeviceFiles(mac, [file(1)])
    // Two panels with a file of the same name give two tasks. Actions throw on such a name, while
    // the getter `canUploadTask` answers false.
    store.reconcileDeviceFiles('AA:BB:CC:00:00:02', [file(1)])
    expect(() => store.setCurrentTask('R1.mp3')).toThrow('背板文件名对应多个任务，请使用 taskId：R1.mp3')
    expect(store.canUploadTask('R1.mp3')).toBe(false)
    store.setCurrentTask(store.tasks[1].taskId)
    expect(store.currentTask?.deviceMac).toBe('AA:BB:CC:00:00:02')
  })

  it.each<[RecordingSyncTaskStatus, Partial<RecordingSyncTask>, RecordingSyncTaskStatus]>([
    ['DOWNLOAD_FAILED', {}, 'DISCOVERED'],
    ['UPLOAD_FAILED', {}, 'DOWNLOADED'],
    ['AUDIO_CREATE_FAILED', { fileId: 'f' }, 'AUDIO_CREATING'],
    ['DEVICE_DELETE_FAILED', { fileId: 'f', uploadRecordId: 'r' }, 'DEVICE_DELETE_PENDING'],
    ['LOCAL_CLEANUP_FAILED', { fileId: 'f', uploadRecordId: 'r' }, 'LOCAL_CLEANUP'],
  ])('retries %s at the first step that it has not finished', (status, ids, target) => {
    // The error is set beforehand to show that a retry clears it.
    const task = put(store, status, { ...ids, lastError: { code: 'X', message: 'x' } })
    store.retryTask(task.taskId)
    expect(task).toMatchObject({ status: target, retryCount: 1, lastError: null })
    expect(store.retryRequestId).toBe(1)
  })

  it('does not retry what is completed or has not failed', () => {
    expect(() => store.retryTask(put(store, 'COMPLETED').taskId)).toThrow('已完成任务不支持重试')
    expect(() => store.retryTask(put(store, 'DISCOVERED').taskId)).toThrow('状态 DISCOVERED 不支持重试')
  })
})

describe('what the phone keeps', () => {
  it('writes a change of status at once and progress a little later', () => {
    const { taskId } = put(store, 'DOWNLOADED')
    writes.mockClear()
    store.transitionTask(taskId, 'UPLOADING')
    expect(writes).toHaveBeenCalledTimes(1)
    const checkpoint = { completedPartCount: 0, totalPartCount: 10 } as UploadCheckpoint
    for (let done = 1; done <= 5; done++)
      store.saveUploadCheckpoint(taskId, { ...checkpoint, completedPartCount: done })
    expect(writes).toHaveBeenCalledTimes(1)
    // The mock doesn't write, so the test runs the callback itself. It reads the task at that
    // moment, 5 of 10 parts, and the restart joins this 0.5 to the list, which was last written
    // with the status UPLOADING.
    const [name, progress] = storage.setSoon.mock.lastCall!
    stored.set(name, progress())
    expect(start().tasks[0]).toMatchObject({ status: 'DOWNLOADED', uploadProgress: 0.5 })
  })

  it('takes up after a restart where the work was interrupted', () => {
    store.setOwner({ userId: 'u', estateId: 'e' })
    const checkpoint = { completedPartCount: 3, totalPartCount: 8 } as RecordingSyncTask['uploadCheckpoint']
    put(store, 'DOWNLOADING')
    const current = put(store, 'UPLOADING', { uploadCheckpoint: checkpoint })
    put(store, 'AUDIO_CREATE_FAILED', { fileId: 'f' })
    put(store, 'DEVICE_DELETED', { fileId: 'f', uploadRecordId: 'r' })
    put(store, 'DOWNLOAD_FAILED')
    // This also writes the list, and with it the status that the last `put` assigned.
    store.setCurrentTask(current.taskId)

    const next = start()
    // In the order of the tasks above: an interrupted download begins again, an upload returns to
    // the downloaded file, a held fileId leads back to UPLOADED, and a deleted panel file leaves
    // the cleanup to do. A failed download without ids stays failed.
    const states = ['DISCOVERED', 'DOWNLOADED', 'UPLOADED', 'LOCAL_CLEANUP', 'DOWNLOAD_FAILED']
    expect(next.tasks.map(({ status }) => status)).toEqual(states)
    expect(next.tasks.some(({ deviceFileAvailable }) => deviceFileAvailable)).toBe(false)
    // 3 of 8 parts.
    expect(next.currentTask?.uploadProgress).toBe(0.375)
    expect(next.owner).toEqual({ userId: 'u', estateId: 'e' })
  })

  it.each([
    [{ version: 2, tasks: [] }, 'STORAGE_VERSION_INCOMPATIBLE', false],
    ['broken', 'STORAGE_DATA_INVALID', true],
    [{ version: 3, tasks: [{}], currentTaskId: '' }, 'STORAGE_DATA_INVALID', true],
  ])('puts a list aside that it cannot read, says so once and works on', (snapshot, code, compatible) => {
    stored.set(key, snapshot)
    const next = start()
    expect(next).toMatchObject({ syncStatus: 'FAILED', lastError: { code }, storageCompatible: compatible })
    // A list that can't be read doesn't block writing: this replaces it under the usual key, so
    // the second start finds a valid list and reports no error.
    next.reconcileDeviceFiles(mac, [file(1)])
    expect(stored.get(UNREADABLE_SNAPSHOT_KEY)).toEqual(snapshot)
    expect(start()).toMatchObject({ syncStatus: 'IDLE', tasks: [{ fileName: 'R1.mp3' }] })
  })

  it('keeps the newest 200 completed recordings and every one that is on its way', () => {
    const done = { fileId: 'f', uploadRecordId: 'r' }
    store.reconcileDeviceFiles(
      mac,
      Array.from({ length: 205 }, (_, at) => file(at + 1)),
    )
    store.tasks.forEach(
      (task, at) => at > 0 && Object.assign(task, done, { status: 'COMPLETED', updatedAt: at }),
    )
    // Task 0 is still DISCOVERED and this one is in cleanup, which leaves 203 completed with
    // `updatedAt` 1 to 203. To make room for one more within 200, the oldest four, R2 to R5, are
    // dropped. R1, 199 older ones and this one remain: 201.
    const last = Object.assign(store.tasks[204], { status: 'LOCAL_CLEANUP' })
    store.markLocalCleanupCompleted(last.taskId)
    expect(store.taskProgress).toEqual({ total: 201, completed: 200, pending: 1 })
    expect(store.tasks[1].fileName).toBe('R6.mp3')
  })

  it('clears an error, but no state that the sync waits in', () => {
    store.setSyncStatus('WAITING_DEVICE')
    store.clearSyncError()
    expect(store.syncStatus).toBe('WAITING_DEVICE')
    store.setSyncError({ code: 'X', message: 'x' })
    store.clearSyncError()
    expect(store).toMatchObject({ syncStatus: 'IDLE', lastError: null })
    store.clearLocalSyncData()
    expect(stored.has(key)).toBe(false)
    // The store still counts as restored, so the next change is written without another restore.
    expect(store).toMatchObject({ restored: true, storageCompatible: true })
  })
})
