/** The road of one recording from the panel to the server, as a state machine without a phone around it. */

export const recordingSyncTaskStatuses = [
  'DISCOVERED',
  'DOWNLOADING',
  'DOWNLOADED',
  'DOWNLOAD_FAILED',
  'UPLOADING',
  'UPLOADED',
  'UPLOAD_FAILED',
  'AUDIO_CREATING',
  'AUDIO_CREATED',
  'AUDIO_CREATE_FAILED',
  'DEVICE_DELETE_PENDING',
  'DEVICE_DELETED',
  'DEVICE_DELETE_FAILED',
  'LOCAL_CLEANUP',
  'LOCAL_CLEANUP_FAILED',
  'COMPLETED',
] as const
export type RecordingSyncTaskStatus = (typeof recordingSyncTaskStatuses)[number]

export interface SyncError {
  code: string
  message: string
}

export interface UploadCheckpoint {
  fileId: string
  uploadId: string
  previewUrl: string
  fileSize: number
  partSize: number
  totalPartCount: number
  completedPartCount: number
  preSignedUrls: string[]
  headers: Record<string, string>
}

/** A file as the panel lists it. */
export interface DeviceFile {
  sn: number
  fileName: string
  size: number
  scene: unknown
  startTime: unknown
  endTime: unknown
}

export interface RecordingSyncTask extends DeviceFile {
  taskId: string
  /** In a list that the panel has sent since the app started. */
  deviceFileAvailable: boolean
  deviceMac: string
  localPath: string
  downloadedBytes: number
  currentPacket: number
  totalPackets: number
  /** The file that the staging file belongs to. */
  downloadIdentity: DownloadIdentity | null
  /** 0 to 1. */
  uploadProgress: number
  uploadCheckpoint: UploadCheckpoint | null
  fileId: string
  uploadRecordId: string
  audioProcessingStatus: string
  status: RecordingSyncTaskStatus
  retryCount: number
  lastError: SyncError | null
  createdAt: number
  updatedAt: number
}

export interface DownloadIdentity {
  deviceMac: string
  sn: number
  fileName: string
  size: number
  localPath: string
}

/** The start belongs to it: a panel may give a name and a number again once the old file is gone. */
export const buildRecordingTaskId = (deviceMac: string, { sn, fileName, startTime }: DeviceFile) =>
  [deviceMac.toUpperCase(), sn, fileName, startTime].join('|')

export const newTask = (deviceMac: string, file: DeviceFile, now: number): RecordingSyncTask => ({
  taskId: buildRecordingTaskId(deviceMac, file),
  deviceMac,
  ...fileFields(file),
  deviceFileAvailable: true,
  localPath: '',
  downloadedBytes: 0,
  currentPacket: 0,
  totalPackets: 0,
  downloadIdentity: null,
  uploadProgress: 0,
  uploadCheckpoint: null,
  fileId: '',
  uploadRecordId: '',
  audioProcessingStatus: '',
  status: 'DISCOVERED',
  retryCount: 0,
  lastError: null,
  createdAt: now,
  updatedAt: now,
})

export const fileFields = ({ sn, fileName, size, scene, startTime, endTime }: DeviceFile): DeviceFile => ({
  sn,
  fileName,
  size,
  scene,
  startTime,
  endTime,
})

export const noStagingFile = {
  localPath: '',
  downloadIdentity: null,
  downloadedBytes: 0,
  currentPacket: 0,
  totalPackets: 0,
}

const moves: Record<RecordingSyncTaskStatus, readonly RecordingSyncTaskStatus[]> = {
  DISCOVERED: ['DOWNLOADING'],
  DOWNLOADING: ['DOWNLOADED', 'DOWNLOAD_FAILED'],
  // Back to the start: the staging file is gone, and the panel still has the recording.
  DOWNLOADED: ['UPLOADING', 'DISCOVERED'],
  DOWNLOAD_FAILED: ['DISCOVERED'],
  UPLOADING: ['UPLOAD_FAILED', 'DISCOVERED'],
  UPLOADED: ['AUDIO_CREATING'],
  UPLOAD_FAILED: ['DOWNLOADED'],
  AUDIO_CREATING: ['AUDIO_CREATE_FAILED'],
  AUDIO_CREATED: ['DEVICE_DELETE_PENDING'],
  AUDIO_CREATE_FAILED: ['AUDIO_CREATING'],
  DEVICE_DELETE_PENDING: ['DEVICE_DELETED', 'DEVICE_DELETE_FAILED'],
  DEVICE_DELETED: ['LOCAL_CLEANUP'],
  DEVICE_DELETE_FAILED: ['DEVICE_DELETE_PENDING'],
  LOCAL_CLEANUP: ['COMPLETED'],
  LOCAL_CLEANUP_FAILED: ['LOCAL_CLEANUP'],
  COMPLETED: [],
}
export const canMove = (from: RecordingSyncTaskStatus, to: RecordingSyncTaskStatus) =>
  moves[from].includes(to)

/** Where a failed step starts again; past the upload the ids that the task holds decide. */
export const taskRetryTargets: Partial<Record<RecordingSyncTaskStatus, RecordingSyncTaskStatus>> = {
  DOWNLOAD_FAILED: 'DISCOVERED',
  UPLOAD_FAILED: 'DOWNLOADED',
}

export const isFailed = ({ status }: RecordingSyncTask) => status.endsWith('_FAILED')

/** The phone has a piece of it at most. */
export const isOnlyOnPanel = ({ status }: Pick<RecordingSyncTask, 'status'>) =>
  ['DISCOVERED', 'DOWNLOADING', 'DOWNLOAD_FAILED'].includes(status)

const isOffThePanel = (status: RecordingSyncTaskStatus) =>
  ['DEVICE_DELETED', 'LOCAL_CLEANUP', 'LOCAL_CLEANUP_FAILED'].includes(status)

export function retryTarget({ status, fileId, uploadRecordId }: RecordingSyncTask) {
  if (uploadRecordId) return isOffThePanel(status) ? 'LOCAL_CLEANUP' : 'DEVICE_DELETE_PENDING'
  return fileId ? 'AUDIO_CREATING' : taskRetryTargets[status]
}

/** What a restart leaves of a task; nothing when it stays as it is. */
export function recovered(task: RecordingSyncTask): Partial<RecordingSyncTask> | undefined {
  const { status, fileId, uploadRecordId, uploadCheckpoint: checkpoint } = task
  if (status === 'COMPLETED') return undefined
  if (uploadRecordId) return { status: retryTarget(task), lastError: null }
  if (fileId) return { status: 'UPLOADED', lastError: null }
  if (status === 'DOWNLOADING') return { status: 'DISCOVERED' }
  if (status === 'UPLOADING')
    return {
      status: 'DOWNLOADED',
      uploadProgress: checkpoint ? checkpoint.completedPartCount / checkpoint.totalPartCount : 0,
    }
  return undefined
}
