import type { PanelEvent } from '@/platform/backPanel'
import type { RecordingSyncTask, TransferChannel } from '@/stores/qixRecordingSync'
import { BLE_RETRY_DELAYS, RETRYABLE_WIFI_ERRORS, WIFI_JOIN_FAILURE_CODES, WIFI_RETRIES } from './constants'
import type { Waiting } from './waiting'

type Platform = 'android' | 'ios' | 'harmonyos'

interface WifiFacts {
  wifiRetryCount: number
  /** The download had really begun over Wi-Fi. */
  wifiTransportEstablished: boolean
  deviceWifiStopConfirmed: boolean
  /** The panel must be asked to leave its Wi-Fi mode. */
  requiresWifiDeviceModeRecovery: boolean
  /** Late callbacks of the Wi-Fi request must be waited out. */
  requiresWifiQuarantine: boolean
}

export interface Finished {
  end: 'finished'
  isFinish: boolean
  localPath: string
  downloadedBytes: number
}
export interface Switched extends WifiFacts {
  end: 'switched'
  switchTo: TransferChannel
  localPath: string
}

/** The one download under way. It ends finished, switched to another channel, or with a failure. */
export interface TransferAttempt extends WifiFacts {
  transferAttemptId: string
  taskId: string
  fileName: string
  sn: number
  /** Named by the latest progress. */
  localPath: string
  channel: TransferChannel
  useWifi: boolean
  connectionEpoch: number
  watchdog?: unknown
  lastDownloadedBytes: number
  switchTo?: TransferChannel
  /** Of a Wi-Fi download whose channel is still open. */
  completedResult?: Finished
  recordingPause: boolean
  outcome: Waiting<Finished | Switched>
}

export type AttemptIdentity = Pick<TransferAttempt, 'transferAttemptId' | 'fileName' | 'sn' | 'useWifi'>

export interface StopWait extends Waiting {
  attempt: AttemptIdentity
  timer?: unknown
}

export const identityOf = ({
  transferAttemptId,
  fileName,
  sn,
  useWifi,
}: AttemptIdentity): AttemptIdentity => ({
  transferAttemptId,
  fileName,
  sn,
  useWifi,
})

/** Whether an event of the panel speaks of this download: events of ended ones still arrive. */
export function isEventOf(
  { type, data }: Pick<PanelEvent, 'type' | 'data'>,
  record: Pick<TransferAttempt, 'fileName' | 'sn' | 'useWifi'> & { localPath?: string },
  platform: Platform,
): boolean {
  if (!data) return false
  const isIos = platform === 'ios'
  const hasFile = data.sn === record.sn && data.fileName === record.fileName
  const hasChannel = !!data.useWifi === record.useWifi
  switch (type) {
    case 'filesException':
      if (platform === 'harmonyos' && data.pendingDownloadUseWifi)
        return (
          record.useWifi &&
          data.pendingDownloadSn === record.sn &&
          data.pendingDownloadName === record.fileName
        )
      return hasFile && hasChannel
    case 'fileStream':
      return hasFile && hasChannel
    case 'filesFinished':
      if (platform === 'android')
        return hasChannel && !!data.localPath && (!record.localPath || record.localPath === data.localPath)
      return hasFile && hasChannel
    case 'fileTransferDone':
      return isIos && hasFile && data.mode === (record.useWifi ? 'wifi' : 'ble')
    case 'fileTransferStopped':
      return data.source !== 'sdk-command-returned' && data.sn === record.sn && hasChannel
    case 'resumeOffsetReset':
      return hasFile
    case 'fileStreamFailed':
      return !isIos || data.sn === record.sn
    case 'downloadFileWifiOpening':
    case 'downloadFileWifiStarted':
    case 'downloadFileWifiReuse':
      return record.useWifi && (!isIos || data.sn === record.sn)
    case 'wifiStatus':
    case 'wifiOpened':
    case 'fileWifiFailed':
    case 'downloadFileFailed':
      return record.useWifi
    default:
      return false
  }
}

/** What becomes of a download after a failure over Wi-Fi. */
export function afterWifiFailure(code: string, wifiRetryCount: number) {
  const hasNotJoined = WIFI_JOIN_FAILURE_CODES.includes(code)
  const isImmediate = hasNotJoined || code === 'SYSTEM_WIFI_DISABLED'
  const isRetried = !isImmediate && RETRYABLE_WIFI_ERRORS.includes(code) && wifiRetryCount < WIFI_RETRIES
  return {
    hasNotJoined,
    /** Nothing runs that would have to be stopped first. */
    isImmediate,
    switchTo: (isRetried ? 'WIFI' : 'BLE') as TransferChannel,
    wifiRetryCount: wifiRetryCount + (isRetried ? 1 : 0),
  }
}

/** A stalled Bluetooth download that is tried again by itself. */
export interface BleRetryState {
  taskId: string
  deviceMac: string
  sn: number
  fileName: string
  size: number
  attempt: number
  retryAt: number
  timer?: unknown
}

/** The next automatic try of a stalled Bluetooth download; nothing once all are used up. */
export function nextBleRetry(
  previous: BleRetryState | undefined,
  { taskId, deviceMac, sn, fileName, size }: RecordingSyncTask,
  now: number,
): BleRetryState | undefined {
  const isSame =
    previous?.deviceMac === deviceMac &&
    previous.sn === sn &&
    previous.fileName === fileName &&
    previous.size === size
  const attempt = isSame ? previous.attempt + 1 : 1
  if (attempt > BLE_RETRY_DELAYS.length) return undefined
  return { taskId, deviceMac, sn, fileName, size, attempt, retryAt: now + BLE_RETRY_DELAYS[attempt - 1] }
}
