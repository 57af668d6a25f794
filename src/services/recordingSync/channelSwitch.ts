import type { RecordingSyncTask } from '@/stores/qixRecordingSync'
import type { Switched, TransferAttempt } from './attempt'
import { ensureBoundBadgeReady } from './boundPanel'
import { CHANNEL_SETTLE_MS, WIFI_LEAVE_MS, WIFI_QUARANTINE_MS } from './constants'
import { failureOf } from './failure'
import { queryDeviceFileList } from './fileList'
import { isClearing, say, type ChannelSwitchContext, type Sync } from './sync'
import { prepareTakeover } from './takeover'
import { sleep, type Run } from './waiting'
import { endWifiTakeover } from './wifi'

export const planChannelSwitch = (
  { taskId, fileName, deviceMac }: RecordingSyncTask,
  { switchTo, localPath, wifiRetryCount, ...facts }: Switched,
): ChannelSwitchContext => ({
  taskId,
  fileName,
  deviceMac,
  channel: switchTo,
  wifiRetryCount,
  localPath,
  requiresWifiQuarantine: facts.requiresWifiQuarantine,
  requiresWifiDeviceModeRecovery: facts.requiresWifiDeviceModeRecovery,
  wifiTransportEstablished: facts.wifiTransportEstablished,
  deviceWifiStopConfirmed: facts.deviceWifiStopConfirmed,
  wifiDeviceModeRecoveryRequested: false,
  wifiDeviceModeRecoveryWaiting: false,
  settled: false,
  fileListConfirmed: false,
})

/** Hands the panel's link over to the other channel; true when the next attempt may start. */
export async function settleChannelSwitch(
  sync: Sync,
  run: Run,
  change: ChannelSwitchContext,
): Promise<boolean> {
  const { device, phone, store, link } = sync
  const isStopped = () => isClearing(sync) || sync.recording.isOn
  const waitForBluetooth = () => store.setTransferState('BLE', 'WAITING_RECONNECT')

  if (!change.settled) {
    if (change.requiresWifiDeviceModeRecovery && !change.wifiDeviceModeRecoveryRequested)
      await run.until(leaveWifiMode(sync, change))
    else if (change.requiresWifiQuarantine) await quarantine(sync, run, change)
    if (isStopped()) return false
    endWifiTakeover(sync, change.channel === 'WIFI' ? 'SWITCHING_TO_WIFI' : 'SWITCHING_TO_BLE')
    if (!change.requiresWifiQuarantine) await run.until(sleep(phone.clock, CHANNEL_SETTLE_MS))
    change.settled = true
  }
  if (isStopped()) return false
  if (change.wifiDeviceModeRecoveryWaiting && device.connectionStatus !== 'prepared') {
    waitForBluetooth()
    say(sync, '设备 Wi-Fi 模式尚未确认退出，等待真实 BLE 准备事件', { fileName: change.fileName })
    return false
  }
  if (!(await run.until(ensureBoundBadgeReady(sync)))) {
    waitForBluetooth()
    if (change.requiresWifiDeviceModeRecovery) change.wifiDeviceModeRecoveryWaiting = true
    const { fileName, channel, wifiRetryCount, wifiTransportEstablished, deviceWifiStopConfirmed } = change
    say(sync, '保留原文件和重试次数，等待 BLE 准备后继续', {
      fileName,
      targetChannel: channel,
      wifiRetryCount,
      wifiTransportEstablished,
      deviceWifiStopConfirmed,
    })
    return false
  }
  change.wifiDeviceModeRecoveryWaiting = false
  if (isStopped()) return false
  // This hand-over was what the wake was for.
  if (sync.passes.pendingWake?.trigger === 'blePrepared') sync.passes.pendingWake = undefined

  if (change.channel === 'WIFI') {
    await run.until(prepareTakeover(sync))
    if (isStopped()) {
      endWifiTakeover(sync, 'IDLE')
      return false
    }
    sync.wifi.hasTakeover = true
    sync.wifi.lastStatus = ''
  } else {
    if (sync.wifi.hasTakeover) endWifiTakeover(sync, 'SWITCHING_TO_BLE')
    if (!change.fileListConfirmed || sync.fileList.epoch !== link.epoch) {
      await run.until(queryDeviceFileList(sync))
      change.fileListConfirmed = true
    }
  }
  return !isStopped()
}

async function leaveWifiMode(sync: Sync, change: ChannelSwitchContext) {
  const { phone } = sync
  change.wifiDeviceModeRecoveryRequested = true
  let connected = false
  let requestErrorCode = ''
  try {
    const answer = await phone.panel.setWifi({ enabled: false, autoConnect: true })
    connected = answer.connected
    change.deviceWifiStopConfirmed = answer.deviceWifiStopConfirmed
  } catch (thrown) {
    requestErrorCode = failureOf(thrown).code
  }
  change.wifiDeviceModeRecoveryWaiting = true
  say(sync, 'Wi-Fi 失败后请求设备退出 Wi-Fi 模式', {
    fileName: change.fileName,
    requestErrorCode,
    sdkConnected: connected,
    deviceWifiStopConfirmed: change.deviceWifiStopConfirmed,
    settleMs: WIFI_LEAVE_MS,
  })
  await sleep(phone.clock, WIFI_LEAVE_MS)
}

/** The late callbacks of a Wi-Fi download whose channel nobody has seen closing. */
export async function quarantine(sync: Sync, run: Run, { fileName }: Pick<TransferAttempt, 'fileName'>) {
  say(sync, 'Wi-Fi 未确认正常停止，先隔离迟到回调', { fileName, quarantineMs: WIFI_QUARANTINE_MS })
  void closeHotspot(sync)
  await run.until(sleep(sync.phone.clock, WIFI_QUARANTINE_MS))
}

/** The phone may still be in the panel's hotspot, from where it reaches no server. */
async function closeHotspot({ phone, wifi }: Sync) {
  wifi.mayBeOpen = true
  const answer = await phone.panel.setWifi({ enabled: false, autoConnect: true }).catch(() => undefined)
  if (answer?.deviceWifiStopConfirmed) wifi.mayBeOpen = false
}

/** A panel that did not hear the request to close its hotspot gets it again with the next pass. */
export async function leaveHotspot(sync: Sync, run: Run) {
  if (!sync.wifi.mayBeOpen) return
  void closeHotspot(sync)
  await run.until(sleep(sync.phone.clock, WIFI_LEAVE_MS))
}
