import type { PanelEvent } from '@/platform/backPanel'
import { identityOf, isEventOf, type TransferAttempt } from './attempt'
import { NETWORK_PROBE_INTERVAL } from './constants'
import { SyncFailure } from './failure'
import { say, type NetworkRecoveryWait, type Sync } from './sync'
import { waiting } from './waiting'

/** After a download over the panel's hotspot the phone needs a while to be on the internet again. */
export function waitForInternet(sync: Sync, attempt: TransferAttempt): Promise<void> {
  const { wifi } = sync
  const known = wifi.networkWait
  if (known) {
    if (known.attemptId === attempt.transferAttemptId) return known.promise
    const failure = new SyncFailure('WIFI_RECOVERY_ALREADY_PENDING', '上一条 Wi-Fi 下载仍在等待手机公网恢复')
    return Promise.reject(failure)
  }
  const wait: NetworkRecoveryWait = {
    ...waiting(),
    attemptId: attempt.transferAttemptId,
    attempt: 1,
    isProbing: false,
  }
  wifi.networkWait = wait
  sync.store.setSyncStatus('WAITING_NETWORK')
  say(sync, 'Wi-Fi 下载完成，等待热点关闭和手机公网恢复', {
    fileName: attempt.fileName,
    wifiStatus: wifi.lastStatus,
  })
  const isStopped =
    wifi.finished?.attempt.transferAttemptId === attempt.transferAttemptId && wifi.finished.stopped
  if (isStopped || attempt.requiresWifiQuarantine) void probe(sync, attempt.fileName)
  return wait.promise.finally(() => {
    sync.phone.clock.clearTimeout(wait.timer)
    if (wifi.networkWait === wait) wifi.networkWait = undefined
  })
}

async function probe(sync: Sync, fileName: string) {
  const { phone, wifi } = sync
  const wait = wifi.networkWait
  if (!wait || wait.isProbing) return
  wait.isProbing = true
  const isReachable = await phone.canReachInternet().catch(() => false)
  wait.isProbing = false
  if (wifi.networkWait !== wait) return
  if (isReachable) {
    say(sync, '手机公网已恢复，允许开始服务器上传', { fileName, attempt: wait.attempt })
    return wait.resolve()
  }
  wait.attempt++
  say(sync, '手机公网尚未恢复，保留完整文件等待重试', {
    fileName,
    attempt: wait.attempt,
    retryAfterMs: NETWORK_PROBE_INTERVAL,
  })
  wait.timer = phone.clock.setTimeout(() => void probe(sync, fileName), NETWORK_PROBE_INTERVAL)
}

/** Whether the event tells that the channel of the last finished Wi-Fi download has closed. */
export function markWifiStopped(sync: Sync, event: PanelEvent) {
  const { phone } = sync
  const { finished, networkWait } = sync.wifi
  if (!finished || !isEventOf(event, finished.attempt, phone.platform())) return false
  finished.stopped = true
  if (networkWait?.attemptId === finished.attempt.transferAttemptId && !networkWait.timer)
    void probe(sync, finished.attempt.fileName)
  return true
}

export const rememberFinishedWifi = (sync: Sync, attempt: TransferAttempt) =>
  (sync.wifi.finished = { attempt: identityOf(attempt), stopped: false })
