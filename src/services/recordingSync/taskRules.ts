import { isFailed, type RecordingSyncTask, type RecordingSyncTaskStatus } from '@/stores/qixRecordingSync'
import { isSameMac } from './scannedBadge'

const needsNoBadge: readonly RecordingSyncTaskStatus[] = [
  'DOWNLOADED',
  'UPLOADING',
  'UPLOADED',
  'AUDIO_CREATING',
  'DEVICE_DELETED',
  'LOCAL_CLEANUP',
]
const isDownload = ({ status }: RecordingSyncTask) => status === 'DISCOVERED' || status === 'DOWNLOADING'

/** The badge that the user has now holds the file. */
export const isListed = (task: RecordingSyncTask, boundMac: string) =>
  task.deviceFileAvailable && isSameMac(task.deviceMac, boundMac)

/** Staging files lie under their names: a second one would overwrite the first. */
export const hasNameConflict = (task: RecordingSyncTask, tasks: readonly RecordingSyncTask[]) =>
  tasks.some(
    other =>
      other.taskId !== task.taskId &&
      other.fileName === task.fileName &&
      other.status !== 'COMPLETED' &&
      !!other.localPath,
  )

/** What was tried least comes first, so that one hopeless recording never keeps the others waiting. */
const byTries = (one: RecordingSyncTask, other: RecordingSyncTask) => one.retryCount - other.retryCount

export const nextTaskOnPhone = (tasks: readonly RecordingSyncTask[]) =>
  tasks.filter(({ status }) => needsNoBadge.includes(status)).sort(byTries)[0]

/** The next task that can take a step now. */
export function nextWorkableTask(tasks: readonly RecordingSyncTask[], boundMac: string, all = tasks) {
  const canMove = (task: RecordingSyncTask) => {
    if (isFailed(task) || task.status === 'COMPLETED') return false
    if (isDownload(task)) return isListed(task, boundMac) && !hasNameConflict(task, all)
    return needsNoBadge.includes(task.status) || isSameMac(task.deviceMac, boundMac)
  }
  return tasks.filter(canMove).sort(byTries)[0]
}

/** Those that can't move come last, to say why. */
export const nextTask = (tasks: readonly RecordingSyncTask[], boundMac: string) =>
  nextWorkableTask(tasks, boundMac) ?? tasks.filter(({ status }) => status !== 'COMPLETED').sort(byTries)[0]
