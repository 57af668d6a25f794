/** The download under way: how far it is, and the ways in which it ends. */
import type { PanelEvent } from '@/platform/backPanel'
import { identityOf, type Finished, type TransferAttempt } from './attempt'
import { CHANNEL_SETTLE_MS, STOP_TIMEOUT } from './constants'
import { recordingPause, SyncFailure } from './failure'
import { say, type Sync } from './sync'
import { waiting } from './waiting'

/** Keeps how far the staging file has grown. */
export function recordProgress(sync: Sync, attempt: TransferAttempt, data: PanelEvent['data']) {
  const { localPath, downloadedBytes, currentPacket, totalPackets } = data ?? {}
  if (!localPath || !Number.isFinite(downloadedBytes)) return
  attempt.localPath = localPath
  attempt.lastDownloadedBytes = downloadedBytes
  const task = sync.store.tasks.find(({ taskId }) => taskId === attempt.taskId)
  if (!task) return
  sync.store.updateDownloadProgress(task.taskId, {
    localPath,
    downloadedBytes,
    currentPacket: currentPacket ?? task.currentPacket,
    totalPackets: totalPackets ?? task.totalPackets,
  })
}

/** Takes the attempt out of flight; false when it was no longer in flight. */
export function drop(sync: Sync, attempt: TransferAttempt) {
  sync.phone.clock.clearTimeout(attempt.watchdog)
  if (sync.transfer.attempt !== attempt) return false
  sync.transfer.attempt = undefined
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

/** Settles when the panel confirms that its file channel has stopped. */
export function stopTransferAndWait(sync: Sync, attempt: TransferAttempt): Promise<void> {
  const { phone } = sync
  const pending = sync.transfer.stopWait
  if (pending) {
    if (pending.attempt.transferAttemptId === attempt.transferAttemptId) return pending.promise
    const failure = new SyncFailure('FILE_TRANSFER_STOP_ALREADY_PENDING', '另一个文件传输请求仍在等待停止')
    return Promise.reject(failure)
  }
  const isOldHarmony = phone.platform() === 'harmonyos' && !attempt.useWifi
  let hasReturned = false
  const wait = { attempt: identityOf(attempt), ...waiting() }
  sync.transfer.stopWait = wait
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
    if (sync.transfer.stopWait === wait) sync.transfer.stopWait = undefined
  })
}
