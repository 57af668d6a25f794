import type { PanelEvent } from '@/platform/backPanel'
import type { RecordingSyncTask, TransferChannel } from '@/stores/qixRecordingSync'
import { identityOf, type Finished, type Switched, type TransferAttempt } from './attempt'
import { retryBleLater } from './bleRetry'
import { CHANNEL_SETTLE_MS, STOP_TIMEOUT, TRANSFER_STALL_TIMEOUT } from './constants'
import { failureOf, recordingPause, SyncFailure } from './failure'
import { handleRecordingStarted } from './recording'
import { isClearing, say, type Sync } from './sync'
import { waiting } from './waiting'
import { handleWifiFailure } from './wifi'

/** Asks the badge for a file from a byte on. How it ends, its events tell. */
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
    transferAttemptId: `${phone.clock.now()}-${++sync.attemptCount}`,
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
  sync.attempt = attempt
  if (useWifi) sync.hasWifiTakeover = true
  watchAttempt(sync, attempt)
  phone.panel
    .download({ sn, fileName, useWifi, autoDelete: false, offsetInBytes: offset, keepWifiOpen: false })
    .catch(thrown => hearRefusal(sync, attempt, thrown))
  return attempt.outcome.promise
}

function hearRefusal(sync: Sync, attempt: TransferAttempt, thrown: unknown) {
  if (sync.attempt !== attempt) return
  const failure = failureOf(thrown, 'DOWNLOAD_FILE_FAILED')
  if (failure.code === 'BUSY_RECORDING') {
    const { taskId, channel, wifiRetryCount } = attempt
    failAttempt(sync, attempt, recordingPause())
    sync.pausedTransfer = { taskId, channel, wifiRetryCount }
    void handleRecordingStarted(sync, 'sdk-busy-recording')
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

/** Takes the attempt out of flight; false when it was no longer in flight. */
function drop(sync: Sync, attempt: TransferAttempt) {
  sync.phone.clock.clearTimeout(attempt.watchdog)
  if (sync.attempt !== attempt) return false
  sync.attempt = undefined
  return true
}

export function failAttempt(sync: Sync, attempt: TransferAttempt, failure: unknown) {
  if (drop(sync, attempt)) attempt.outcome.reject(failure)
}

export function finishAttempt(sync: Sync, attempt: TransferAttempt, result: Finished) {
  if (drop(sync, attempt)) attempt.outcome.resolve(result)
}

export function switchAttempt(sync: Sync, attempt: TransferAttempt, localPath = attempt.localPath) {
  if (!attempt.switchTo || !drop(sync, attempt)) return
  const { wifiRetryCount, wifiTransportEstablished, deviceWifiStopConfirmed, switchTo } = attempt
  const { requiresWifiDeviceModeRecovery, requiresWifiQuarantine } = attempt
  attempt.outcome.resolve({
    end: 'switched',
    switchTo,
    localPath,
    wifiRetryCount,
    wifiTransportEstablished,
    deviceWifiStopConfirmed,
    requiresWifiDeviceModeRecovery,
    requiresWifiQuarantine,
  })
}

/** A transfer in which nothing moves any more is given up. */
export function watchAttempt(sync: Sync, attempt: TransferAttempt) {
  const { clock } = sync.phone
  clock.clearTimeout(attempt.watchdog)
  attempt.watchdog = clock.setTimeout(() => {
    if (sync.attempt !== attempt) return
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
  // The file may have left the badge: its list comes before the next try.
  sync.fileListEpoch = -1
  sync.isReleasing = true
  say(sync, '停止无响应的文件传输', { fileName, sn, channel, errorCode: failure.code })
  await phone.panel
    .stopTransfer()
    .catch(thrown => say(sync, '释放文件传输通道失败', failureOf(thrown).message))
  sync.isReleasing = false
  const task = store.tasks.find(one => one.taskId === taskId)
  if (task && !isClearing(sync)) {
    sync.preferredChannel = 'BLE'
    store.setTransferState('BLE', 'WAITING_RECONNECT')
    retryBleLater(sync, task, attempt.lastDownloadedBytes)
  }
  attempt.outcome.reject(failure)
}

/** Settles when the badge confirms that its file channel has stopped. */
export function stopTransferAndWait(sync: Sync, attempt: TransferAttempt): Promise<void> {
  const { phone } = sync
  const pending = sync.stopWait
  if (pending) {
    if (pending.attempt.transferAttemptId === attempt.transferAttemptId) return pending.promise
    const failure = new SyncFailure('FILE_TRANSFER_STOP_ALREADY_PENDING', '另一个文件传输请求仍在等待停止')
    return Promise.reject(failure)
  }
  const isOldHarmony = phone.platform() === 'harmonyos' && !attempt.useWifi
  let hasReturned = false
  const wait = { attempt: identityOf(attempt), ...waiting() }
  sync.stopWait = wait
  const timeout = isOldHarmony ? CHANNEL_SETTLE_MS : STOP_TIMEOUT
  const timer = phone.clock.setTimeout(() => {
    if (isOldHarmony && hasReturned) {
      say(sync, '旧 Harmony BLE 无停止终态，命令返回后按稳定等待释放业务操作', { settleMs: timeout })
      wait.resolve()
      if (attempt.recordingPause) failAttempt(sync, attempt, recordingPause())
      else switchAttempt(sync, attempt)
    } else {
      wait.reject(new SyncFailure('FILE_TRANSFER_STOP_TIMEOUT', '等待背板传输通道停止超时'))
    }
  }, timeout)
  phone.panel.stopTransfer().then(() => (hasReturned = true), wait.reject)
  return wait.promise.finally(() => {
    phone.clock.clearTimeout(timer)
    if (sync.stopWait === wait) sync.stopWait = undefined
  })
}
