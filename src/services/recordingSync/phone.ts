import type { BackPanel } from '@/platform/backPanel'
import type { FileInfo } from '@/platform/files'
import type { TenantDeviceGroup, RecordingAudio } from '@/api/badgeSyncApi'
import type { SyncOwner } from '@/stores/qixRecordingSync'
import type { UploadServer } from './upload'
import type { Clock } from './waiting'

export interface StagedFiles {
  fileInfo(path: string): Promise<Pick<FileInfo, 'size'>>
  readFile(path: string): Promise<Blob>
  removeFile(path: string): Promise<boolean>
  filesIn(folder: string): Promise<Pick<FileInfo, 'path'>[]>
}

export interface ServiceResult<T> {
  error?: any
  data?: T
}

/** All that the sync takes from the phone and the servers; a test brings its own. */
export interface SyncPhone {
  clock: Clock
  platform(): 'android' | 'ios' | 'harmonyos'
  panel: BackPanel
  files: StagedFiles
  isWlanOn(): Promise<boolean>
  canReachInternet(): Promise<boolean>
  onNetworkChange(hook: (now: { connected: boolean }) => void): void
  /** Nobody while there is no signed-in user with a project. */
  owner(): SyncOwner | undefined
  onProjectChange(listener: (previousId: string, currentId: string) => void): void
  deviceList(): Promise<ServiceResult<TenantDeviceGroup[]>>
  createAudio(recording: RecordingAudio): Promise<ServiceResult<{ uploadRecordId?: string }>>
  upload: UploadServer
  log(level: 'log' | 'info' | 'warn' | 'error', text: string, facts?: unknown): void
}
