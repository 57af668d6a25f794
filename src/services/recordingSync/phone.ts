import type { TenantDeviceGroup, RecordingAudio } from '@/api/badgeSyncApi'
import type { BackPanel } from '@/platform/backPanel'
import type { FileInfo } from '@/platform/files'
import type { PartPlan, PlannedFile, PlannedPart } from '@/qv-base/utils/partUpload'
import type { SyncOwner } from '@/stores/qixRecordingSync'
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

export interface ServerAnswer<T = unknown> {
  code: number | string
  msg?: string
  data?: T
}

/** The file service; none of its answers rejects. */
export interface UploadServer {
  /** Smaller parts are for tests only. */
  partSize?: number
  prepare(file: PlannedFile): Promise<ServerAnswer<PartPlan>>
  sendPart(part: PlannedPart): Promise<ServerAnswer>
  complete(fileId: string): Promise<ServerAnswer>
  /** The uploader of HarmonyOS, which makes its own plan. */
  uploadWhole(file: {
    filePath: string
    fileName: string
    partSize: number
    stepCallback(progress: string): void
  }): Promise<ServerAnswer<UploadedFile>>
}

export interface UploadedFile {
  fileId: string
  uploadId: string
  previewUrl: string
  id: string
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
  logNote(about: string, facts?: unknown): void
  reportError(about: string, thrown: unknown): void
}
