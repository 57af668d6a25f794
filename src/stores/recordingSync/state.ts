/*
 * Declares the state of the recording sync and builds its starting value. The overall status is
 * separate from the status that each task carries, and the waiting values exist only here.
 */
import type { SyncOwner } from './snapshot'
import type { RecordingSyncTask, SyncError } from './tasks'

export const recordingSyncStatuses = [
  'IDLE',
  'RUNNING',
  'DISCOVERING',
  'DOWNLOADING',
  'UPLOADING',
  'AUDIO_CREATING',
  'DEVICE_DELETE_PENDING',
  'LOCAL_CLEANUP',
  'WAITING_RECORDING_END',
  'WAITING_DEVICE',
  'WAITING_DEVICE_FILE',
  'WAITING_BLE_PREPARED',
  'WAITING_SERVER_BINDING',
  'WAITING_NETWORK',
  'COMPLETED',
  'FAILED',
] as const
/**
 * Derived from the array, so a status added there joins this type too.
 */
export type RecordingSyncStatus = (typeof recordingSyncStatuses)[number]
export type TransferChannel = 'BLE' | 'WIFI'
export type TransferPhase =
  | 'IDLE'
  | 'BLE_ACTIVE'
  | 'SWITCHING_TO_BLE'
  | 'WAITING_RECONNECT'
  | 'PAUSED_RECORDING'
  | 'SWITCHING_TO_WIFI'
  | 'WIFI_OPENING'
  | 'WIFI_STATUS'
  | 'WIFI_ACTIVE'
  | 'WIFI_STOPPING'
  | 'WIFI_UNAVAILABLE'
  | 'FAILED'

export interface RecordingSyncState {
  tasks: RecordingSyncTask[]
  /**
   * Empty when no task is current.
   */
  currentTaskId: string
  owner: SyncOwner | null
  syncStatus: RecordingSyncStatus
  transferChannel: TransferChannel
  transferPhase: TransferPhase
  wifiAvailable: boolean
  lastError: SyncError | null
  /** Counts the accepted retries. */
  retryRequestId: number
  restored: boolean
  storageCompatible: boolean
}

/**
 * A function and not a constant, so each call gets its own tasks array and no state leaks into
 * another through it.
 */
export const initialState = (): RecordingSyncState => ({
  tasks: [],
  currentTaskId: '',
  owner: null,
  syncStatus: 'IDLE',
  transferChannel: 'BLE',
  transferPhase: 'IDLE',
  wifiAvailable: false,
  lastError: null,
  retryRequestId: 0,
  restored: false,
  storageCompatible: true,
})
