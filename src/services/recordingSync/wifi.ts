import type { PanelEvent } from '@/platform/backPanel'
import type { TransferPhase } from '@/stores/qixRecordingSync'
import { afterWifiFailure, isEventOf, type Finished, type TransferAttempt } from './attempt'
import { WIFI_RETRIES } from './constants'
import { finishAttempt, recordProgress, stopTransferAndWait, switchAttempt } from './currentAttempt'
import { rememberFinishedWifi } from './network'
import { say, type Sync } from './sync'

/** Bluetooth has the panel's link again. At rest the store names the channel of the next download. */
export function endWifiTakeover(sync: Sync, phase: TransferPhase) {
  sync.wifi.hasTakeover = false
  sync.store.setTransferState(phase === 'IDLE' ? sync.channel.preferred : 'BLE', phase)
}

const isOver = ({ switchTo, recordingPause, completedResult }: TransferAttempt) =>
  !!switchTo || recordingPause || !!completedResult

/** A failure over Wi-Fi never fails the recording: it is tried again, or goes on over Bluetooth from the same byte. */
export function handleWifiFailure(
  sync: Sync,
  attempt: TransferAttempt,
  event: PanelEvent,
  hasEnded: boolean,
) {
  const { phone, store } = sync
  if (sync.transfer.attempt !== attempt || !attempt.useWifi || isOver(attempt)) return
  if (!isEventOf(event, attempt, phone.platform())) return
  phone.clock.clearTimeout(attempt.watchdog)
  recordProgress(sync, attempt, event.data)
  const otherwise = event.type === 'downloadFileFailed' ? 'DOWNLOAD_FILE_FAILED' : 'WIFI_TRANSFER_FAILED'
  const errorCode = String(event.errorCode || event.data?.exceptionType || otherwise).toUpperCase()
  const next = afterWifiFailure(errorCode, attempt.wifiRetryCount)
  attempt.switchTo = next.switchTo
  attempt.wifiRetryCount = next.wifiRetryCount
  const { fileName, sn, lastDownloadedBytes: downloadedBytes } = attempt
  const facts = {
    fileName,
    sn,
    errorCode,
    retryCount: next.wifiRetryCount,
    retryMax: WIFI_RETRIES,
    downloadedBytes,
  }
  if (next.switchTo === 'WIFI') {
    store.setTransferState('WIFI', 'SWITCHING_TO_WIFI')
    say(sync, 'Wi-Fi 快传失败，准备断点重试', facts)
  } else {
    store.setTransferState('BLE', 'SWITCHING_TO_BLE')
    say(sync, 'Wi-Fi 快传重试结束，准备从断点降级 BLE', facts)
  }
  if (next.isImmediate) {
    attempt.requiresWifiDeviceModeRecovery = next.hasNotJoined && !attempt.deviceWifiStopConfirmed
    const text = next.hasNotJoined
      ? '手机未加入设备热点，设备 Wi-Fi 模式未确认退出，直接等待 BLE 模式恢复'
      : 'Wi-Fi 未启动，立即降级 BLE'
    say(sync, text, { fileName, errorCode })
  }
  if (next.isImmediate || hasEnded) return switchAttempt(sync, attempt)
  stopTransferAndWait(sync, attempt).catch(() => {
    if (sync.transfer.attempt === attempt)
      isolateWifi(sync, attempt, '等待 Wi-Fi 请求停止超时，停止继续重试并安全降级 BLE')
  })
}

/** Nobody has confirmed the end of the Wi-Fi request: its late callbacks are waited out before Bluetooth goes on. */
export function isolateWifi(sync: Sync, attempt: TransferAttempt, text: string) {
  attempt.requiresWifiQuarantine = true
  attempt.switchTo = 'BLE'
  sync.store.setTransferState('BLE', 'SWITCHING_TO_BLE')
  say(sync, text, { fileName: attempt.fileName })
  switchAttempt(sync, attempt)
}

/** The file is whole, but it counts only once the channel has closed. */
export function closeFinishedWifi(sync: Sync, attempt: TransferAttempt, result: Finished) {
  const { phone, store } = sync
  if (attempt.completedResult)
    return say(sync, '忽略当前 Wi-Fi 请求重复的文件完成事件', { fileName: attempt.fileName })
  phone.clock.clearTimeout(attempt.watchdog)
  attempt.completedResult = result
  rememberFinishedWifi(sync, attempt)
  store.setTransferState('WIFI', 'WIFI_STOPPING')
  stopTransferAndWait(sync, attempt).catch(() => {
    if (sync.transfer.attempt !== attempt || attempt.recordingPause) return
    attempt.requiresWifiQuarantine = true
    store.setTransferState('BLE', 'SWITCHING_TO_BLE')
    say(sync, 'Wi-Fi 下载完成但停止终态超时，隔离后再恢复 BLE', { fileName: attempt.fileName })
    finishAttempt(sync, attempt, result)
  })
}

export function hearWifiStopped(sync: Sync, attempt: TransferAttempt, event: PanelEvent) {
  const { data } = event
  const isUnconfirmed = data.source === 'wifi-bounded-timeout' || !!data.requiresWifiQuarantine
  if (isUnconfirmed) attempt.requiresWifiQuarantine = true
  if (attempt.completedResult) return finishAttempt(sync, attempt, attempt.completedResult)
  if (isUnconfirmed)
    return isolateWifi(sync, attempt, '旧 Wi-Fi 通道未确认正常关闭，隔离旧回调并安全降级 BLE')
  if (attempt.switchTo) return switchAttempt(sync, attempt)
  // A stop that comes before this request has shown any sign of life belongs to an earlier one.
  if (!attempt.wifiTransportEstablished && !sync.wifi.lastStatus) return
  const stopped = { ...event, type: 'fileWifiFailed' as const, errorCode: 'WIFI_CONNECT_STOPPED' }
  handleWifiFailure(sync, attempt, stopped, true)
}

export function hearWifi(sync: Sync, event: PanelEvent) {
  const { store, phone } = sync
  const { attempt } = sync.transfer
  const isOurs = !!attempt && isEventOf(event, attempt, phone.platform())
  const status = event.type === 'wifiStatus' ? String(event.data?.wifiStatus ?? '') : ''
  if (status && !isOurs) return say(sync, '忽略非当前请求的 Wi-Fi 状态事件', event.data)
  if (!isOurs) return say(sync, '忽略非当前请求的 Wi-Fi 传输事件', event.data)
  if (status) sync.wifi.lastStatus = status
  if (attempt.switchTo || attempt.recordingPause) return
  if (attempt.completedResult) {
    if (status) store.setTransferState('WIFI', 'WIFI_STOPPING')
    return
  }
  if (event.type === 'fileWifiFailed' || event.type === 'downloadFileFailed')
    return handleWifiFailure(sync, attempt, event, event.type === 'downloadFileFailed')
  if (event.type === 'downloadFileWifiStarted' || event.type === 'downloadFileWifiReuse')
    attempt.wifiTransportEstablished = true
  store.setTransferState('WIFI', phaseOf(event.type, status))
}

function phaseOf(type: PanelEvent['type'], status: string): TransferPhase {
  if (type === 'wifiOpened' || type === 'downloadFileWifiOpening') return 'WIFI_OPENING'
  if (type !== 'wifiStatus' || status === 'CONNECTED') return 'WIFI_ACTIVE'
  return ['OPENING', 'OPENED', 'CONNECTING'].includes(status) ? 'WIFI_OPENING' : 'WIFI_STATUS'
}
