import {
  isFailed,
  isOnlyOnPanel,
  type RecordingSyncTask,
  type RecordingSyncTaskStatus,
} from '@/stores/qixRecordingSync'
import { isSameMac } from './scannedPanel'

const needsNoPanel: readonly RecordingSyncTaskStatus[] = [
  'DOWNLOADED',
  'UPLOADING',
  'UPLOADED',
  'AUDIO_CREATING',
  'DEVICE_DELETED',
  'LOCAL_CLEANUP',
]
const isDownload = ({ status }: RecordingSyncTask) => status === 'DISCOVERED' || status === 'DOWNLOADING'

/** The panel that the user has now holds the file. An empty one is not written yet, or has nothing to send. */
export const isListed = (task: RecordingSyncTask, boundMac: string) =>
  task.deviceFileAvailable && task.size > 0 && isSameMac(task.deviceMac, boundMac)

/** Staging files lie under their names: a second one would overwrite the first. */
export const namesakesOf = (task: RecordingSyncTask, tasks: readonly RecordingSyncTask[]) =>
  tasks.filter(
    other =>
      other.taskId !== task.taskId &&
      other.fileName === task.fileName &&
      other.status !== 'COMPLETED' &&
      !!other.localPath,
  )

/** The server has the recording, or it is but a piece of one on a panel that the user no longer has. */
export const isDispensable = (task: RecordingSyncTask, boundMac: string) =>
  !!task.uploadRecordId || (isOnlyOnPanel(task) && !isSameMac(task.deviceMac, boundMac))

/** What was tried least comes first, so that one hopeless recording never keeps the others waiting. */
const byTries = (one: RecordingSyncTask, other: RecordingSyncTask) => one.retryCount - other.retryCount

export const nextTaskOnPhone = (tasks: readonly RecordingSyncTask[]) =>
  tasks.filter(({ status }) => needsNoPanel.includes(status)).sort(byTries)[0]

/** The next task that can take a step now. */
export function nextWorkableTask(tasks: readonly RecordingSyncTask[], boundMac: string, all = tasks) {
  const canMove = (task: RecordingSyncTask) => {
    if (isFailed(task) || task.status === 'COMPLETED') return false
    if (isDownload(task))
      return isListed(task, boundMac) && namesakesOf(task, all).every(other => isDispensable(other, boundMac))
    return needsNoPanel.includes(task.status) || isSameMac(task.deviceMac, boundMac)
  }
  return tasks.filter(canMove).sort(byTries)[0]
}

/** Those that can't move come last, to say why: a failure before what waits. A panel that is gone has no say. */
export const nextTask = (tasks: readonly RecordingSyncTask[], boundMac: string) =>
  nextWorkableTask(tasks, boundMac) ??
  tasks.find(isFailed) ??
  tasks.find(({ status, deviceMac }) => status !== 'COMPLETED' && isSameMac(deviceMac, boundMac))
