import type { PanelEvent } from '@/platform/backPanel'
import type { RecordingSyncTask, TransferChannel } from '@/stores/qixRecordingSync'
import type { Finished, Switched, TransferAttempt } from './attempt'
import { retryBleLater } from './bleRetry'
import { TRANSFER_STALL_TIMEOUT } from './constants'
import { drop, failAttempt } from './currentAttempt'
import { failureOf, recordingPause, SyncFailure } from './failure'
import { isClearing, say, type Sync } from './sync'
import { waiting } from './waiting'
import { handleWifiFailure } from './wifi'

/** Asks the panel for a file from a byte on. How it ends, its events tell. */
export function startTransferAttempt(
  sync: Sync,
  { taskId, fileName, sn }: RecordingSyncTask,
  offset: number,
  channel: TransferChannel,
  wifiRetryCount: number,
): Promise<Finished | Switched> {
  const { phone, store, link } = sync
  const useWifi = channel === 'WIFI'
  store.setTransferState(channel, useWifi ? 'WIFI_OPENING' : 'BLE_ACTIVE')
  const attempt: TransferAttempt = {
    transferAttemptId: `${phone.clock.now()}-${++sync.transfer.attemptCount}`,
    taskId,
    fileName,
    sn,
    localPath: '',
    channel,
    useWifi,
    connectionEpoch: link.epoch,
    lastDownloadedBytes: offset,
    wifiRetryCount,
    wifiTransportEstablished: false,
    deviceWifiStopConfirmed: false,
    requiresWifiDeviceModeRecovery: false,
    requiresWifiQuarantine: false,
    recordingPause: false,
    outcome: waiting(),
  }
  sync.transfer.attempt = attempt
  if (useWifi) sync.wifi.hasTakeover = true
  watchAttempt(sync, attempt)
  phone.panel
    .download({ sn, fileName, useWifi, autoDelete: false, offsetInBytes: offset, keepWifiOpen: false })
    .catch(thrown => hearRefusal(sync, attempt, thrown))
  return attempt.outcome.promise
}

function hearRefusal(sync: Sync, attempt: TransferAttempt, thrown: unknown) {
  if (sync.transfer.attempt !== attempt) return
  const failure = failureOf(thrown, 'DOWNLOAD_FILE_FAILED')
  if (failure.code === 'BUSY_RECORDING') {
    const { taskId, channel, wifiRetryCount } = attempt
    failAttempt(sync, attempt, recordingPause())
    sync.recording.pausedTransfer = { taskId, channel, wifiRetryCount }
    void sync.orders.recordingStarted('sdk-busy-recording')
  } else if (attempt.useWifi) {
    handleWifiFailure(sync, attempt, refusedDownload(attempt, failure), true)
  } else {
    failAttempt(sync, attempt, failure)
  }
}

const refusedDownload = ({ sn, fileName }: TransferAttempt, { code, message }: SyncFailure): PanelEvent => ({
  type: 'downloadFileFailed',
  deviceId: '',
  errorCode: code.toUpperCase(),
  errorMessage: message,
  message,
  data: { sn, fileName, useWifi: true },
})

/** A transfer in which nothing moves any more is given up. */
export function watchAttempt(sync: Sync, attempt: TransferAttempt) {
  const { clock } = sync.phone
  clock.clearTimeout(attempt.watchdog)
  attempt.watchdog = clock.setTimeout(() => {
    if (sync.transfer.attempt !== attempt) return
    const { fileName, sn, channel, lastDownloadedBytes: downloadedBytes, useWifi } = attempt
    const facts = { fileName, sn, channel, downloadedBytes, stallTimeoutMs: TRANSFER_STALL_TIMEOUT }
    say(sync, 'Wi-Fi/文件传输触发无进度看门狗，准备主动停止', facts)
    const failure = useWifi
      ? new SyncFailure('WIFI_TRANSFER_RESPONSE_TIMEOUT', 'Wi-Fi 快传长时间没有新数据')
      : new SyncFailure('FILE_DOWNLOAD_STALL_TIMEOUT', '背板录音下载长时间没有新数据')
    if (useWifi) {
      const event = { ...refusedDownload(attempt, failure), type: 'filesException' as const }
      handleWifiFailure(sync, attempt, event, false)
    } else {
      void releaseBluetooth(sync, attempt, failure)
    }
  }, TRANSFER_STALL_TIMEOUT)
}

/** Gives up a Bluetooth transfer that has failed or fallen silent; it is tried again by itself a few times. */
export async function releaseBluetooth(sync: Sync, attempt: TransferAttempt, failure: SyncFailure) {
  if (!drop(sync, attempt)) return
  const { phone, store } = sync
  const { fileName, sn, channel, taskId } = attempt
  // The file may have left the panel: its list comes before the next try.
  sync.fileList.epoch = -1
  sync.transfer.isReleasing = true
  say(sync, '停止无响应的文件传输', { fileName, sn, channel, errorCode: failure.code })
  await phone.panel
    .stopTransfer()
    .catch(thrown => say(sync, '释放文件传输通道失败', failureOf(thrown).message))
  sync.transfer.isReleasing = false
  const task = store.tasks.find(one => one.taskId === taskId)
  if (task && !isClearing(sync)) {
    sync.channel.preferred = 'BLE'
    store.setTransferState('BLE', 'WAITING_RECONNECT')
    retryBleLater(sync, task, attempt.lastDownloadedBytes)
  }
  attempt.outcome.reject(failure)
}
