import type { TransferChannel } from '@/stores/qixRecordingSync'
import type { TransferAttempt } from './attempt'
import { MANUAL_SWITCH_SETTLE_MS } from './constants'
import { stopTransferAndWait } from './currentAttempt'
import { SyncFailure } from './failure'
import { say, type Sync } from './sync'
import { prepareTakeover } from './takeover'
import { sleep } from './waiting'
import { endWifiTakeover, isolateWifi } from './wifi'

const wlanIsOff = () => new SyncFailure('SYSTEM_WIFI_DISABLED', '请先打开手机 WLAN 后再开启快传')

/** The user's choice on the panel's page; a running download goes on over the other channel from the same byte. */
export async function switchTransferChannel(sync: Sync, useWifi: boolean): Promise<void> {
  if (typeof useWifi !== 'boolean') throw new SyncFailure('INVALID_TRANSFER_CHANNEL', '下载通道参数无效')
  const channel: TransferChannel = useWifi ? 'WIFI' : 'BLE'
  const { attempt } = sync.transfer
  if (!attempt) return chooseChannel(sync, channel)
  if (attempt.channel === channel) return
  if (sync.channel.manualSwitch) {
    if (!useWifi && attempt.useWifi) turnBack(sync, attempt)
    return sync.channel.manualSwitch
  }
  const done = (useWifi ? toWifi(sync, attempt) : toBluetooth(sync, attempt)).finally(
    () => (sync.channel.manualSwitch = undefined),
  )
  sync.channel.manualSwitch = done
  return done
}

async function chooseChannel(sync: Sync, channel: TransferChannel) {
  const { phone, store } = sync
  const { change } = sync.channel
  if (change) {
    change.channel = channel
    sync.channel.preferred = channel
    return store.setTransferState('BLE', 'WAITING_RECONNECT')
  }
  if (channel === 'WIFI') {
    if (!(await phone.isWlanOn())) {
      const failure = wlanIsOff()
      store.setWifiAvailable(false)
      store.setTransferState('WIFI', 'WIFI_UNAVAILABLE')
      store.setSyncError(failure)
      throw failure
    }
    store.setWifiAvailable(true)
  }
  sync.channel.preferred = channel
  store.clearSyncError()
  store.setSyncStatus('IDLE')
  store.setTransferState(channel, 'IDLE')
}

function turnBack(sync: Sync, attempt: TransferAttempt) {
  attempt.switchTo = 'BLE'
  sync.channel.preferred = 'BLE'
  sync.store.setTransferState('BLE', 'SWITCHING_TO_BLE')
  stopTransferAndWait(sync, attempt).catch(() => {})
}

async function toWifi(sync: Sync, attempt: TransferAttempt) {
  const { device, phone, store } = sync
  const refuse = (failure: SyncFailure) => {
    store.setTransferState('WIFI', 'WIFI_UNAVAILABLE')
    return failure
  }
  if (device.selectedDevice?.supportWifi === false) {
    store.setWifiAvailable(false)
    throw refuse(new SyncFailure('WIFI_TRANSFER_UNSUPPORTED', '当前背板不支持 Wi-Fi 快传'))
  }
  if (!(await phone.isWlanOn())) throw refuse(wlanIsOff())
  store.setWifiAvailable(true)
  sync.wifi.hasTakeover = true
  sync.wifi.lastStatus = ''
  store.setTransferState('WIFI', 'SWITCHING_TO_WIFI')
  try {
    await prepareTakeover(sync)
    await stopFor(sync, attempt, 'WIFI')
  } catch (thrown) {
    if (sync.transfer.attempt?.channel !== 'WIFI') endWifiTakeover(sync, 'IDLE')
    throw thrown
  }
  await sleep(phone.clock, MANUAL_SWITCH_SETTLE_MS)
  say(sync, 'BLE 通道释放稳定等待完成', { settleMs: MANUAL_SWITCH_SETTLE_MS })
}

async function toBluetooth(sync: Sync, attempt: TransferAttempt) {
  sync.store.setTransferState('BLE', 'SWITCHING_TO_BLE')
  await stopFor(sync, attempt, 'BLE')
}

async function stopFor(sync: Sync, attempt: TransferAttempt, channel: TransferChannel) {
  // It may have ended while the phone was asked: the next one starts on the chosen channel.
  sync.channel.preferred = channel
  if (sync.transfer.attempt !== attempt) return
  attempt.switchTo = channel
  try {
    await stopTransferAndWait(sync, attempt)
  } catch (thrown) {
    if (sync.transfer.attempt === attempt) {
      sync.channel.preferred = 'BLE'
      isolateWifi(sync, attempt, '手动切换等待传输停止失败，隔离后安全回到 BLE')
    }
    throw thrown
  }
}
