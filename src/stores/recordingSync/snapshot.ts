import { buildRecordingTaskId, recordingSyncTaskStatuses, type RecordingSyncTask } from './tasks'

export const RECORDING_SYNC_STORAGE_KEY = '_QV_RECORDING_SYNC_TASKS'
/** What has moved since the last snapshot, in the one recording that moves: the whole list would cost a frame. */
export const PROGRESS_STORAGE_KEY = '_QV_RECORDING_SYNC_PROGRESS'
/** Where a snapshot goes that this version can't use. */
export const UNREADABLE_SNAPSHOT_KEY = '_QV_RECORDING_SYNC_UNREADABLE'
const version = 3

/** Whose recordings they are: a task never goes to another user or project. */
export interface SyncOwner {
  userId: string
  estateId: string
}

export interface RecordingSyncSnapshot {
  version: number
  tasks: RecordingSyncTask[]
  currentTaskId: string
  owner: SyncOwner | null
}

export const snapshotOf = (tasks: RecordingSyncTask[], currentTaskId: string, owner: SyncOwner | null) =>
  ({ version, tasks, currentTaskId, owner }) satisfies RecordingSyncSnapshot

const progressFields = [
  'downloadedBytes',
  'currentPacket',
  'totalPackets',
  'uploadProgress',
  'uploadCheckpoint',
] as const
export type TaskProgress = Pick<RecordingSyncTask, 'taskId' | (typeof progressFields)[number]>

export const progressOf = (task: RecordingSyncTask) =>
  Object.fromEntries(
    (['taskId', ...progressFields] as const).map(field => [field, task[field]]),
  ) as TaskProgress

const isTask = (task: Partial<RecordingSyncTask> | null) =>
  typeof task?.fileName === 'string' &&
  typeof task.deviceMac === 'string' &&
  recordingSyncTaskStatuses.includes(task.status!)

export type ReadSnapshot =
  | { state: 'none' }
  | { state: 'incompatible' }
  | { state: 'invalid'; message: string }
  | { state: 'read'; tasks: RecordingSyncTask[]; currentTaskId: string; owner: SyncOwner | null }

/** Every id is made anew, and no file counts as listed until the panel has sent its list. */
export function readSnapshot(stored: unknown, progress?: TaskProgress): ReadSnapshot {
  if (stored === undefined || stored === null) return { state: 'none' }
  if (typeof stored !== 'object') return { state: 'invalid', message: '背板录音同步持久化数据格式无效' }
  const snapshot = stored as Partial<RecordingSyncSnapshot>
  if (snapshot.version !== version) return { state: 'incompatible' }
  const { tasks, currentTaskId, owner = null } = snapshot
  if (!Array.isArray(tasks) || typeof currentTaskId !== 'string' || !tasks.every(isTask))
    return { state: 'invalid', message: '背板录音同步持久化字段无效' }
  const current = tasks.find(({ taskId }) => taskId === currentTaskId)
  return {
    state: 'read',
    tasks: tasks.map(task => ({
      ...task,
      ...(task.taskId === progress?.taskId && progress),
      taskId: buildRecordingTaskId(task.deviceMac, task),
      deviceFileAvailable: false,
    })),
    currentTaskId: current ? buildRecordingTaskId(current.deviceMac, current) : '',
    owner,
  }
}
