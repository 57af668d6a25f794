import type { PanelEvent } from '@/platform/backPanel'
import { isEventOf } from './attempt'
import { calibrateBadgeConnection, hearDetails } from './calibration'
import { failureOf } from './failure'
import { hearFileList } from './fileList'
import { endRecording, handleRecordingStarted } from './recording'
import { hearFound } from './scan'
import { say, type Sync } from './sync'
import { releaseBluetooth } from './transfer'
import { hearFinished, hearProgress, hearStopped, hearTransferFailure } from './transferEvents'
import { hearWifi } from './wifi'

export function listenToPanel(sync: Sync) {
  if (sync.link.isListening) return
  sync.link.isListening = true
  sync.phone.panel.on(event => handleBadgeEvent(sync, event))
}

/** Progress comes too often to be worth a line. */
function logEvent({ phone }: Sync, event: PanelEvent) {
  if (event.type === 'fileStream' || event.type === 'deviceFound') return
  const { type, deviceId, errorCode, errorMessage, message, data } = event
  phone.logNote('[背板录音同步] 设备事件', { type, deviceId, errorCode, errorMessage, message, data })
}

export function handleBadgeEvent(sync: Sync, event: PanelEvent) {
  logEvent(sync, event)
  try {
    hear(sync, event)
  } catch (thrown) {
    say(sync, '设备事件处理失败', failureOf(thrown).message)
  }
  sync.link.autoConnect?.hear(event)
}

function hear(sync: Sync, event: PanelEvent) {
  switch (event.type) {
    case 'deviceFound':
      return hearFound(sync, event)
    case 'blePrepared':
    case 'connectFailed':
    case 'bleFailed':
      return void hearConnection(sync, event)
    case 'battery':
    case 'version':
    case 'deviceStorage':
    case 'deviceStorageStereo':
    case 'memory':
    case 'memoryStereo':
      return hearDetails(sync, event)
    case 'fileList':
      return hearFileList(sync, event)
    case 'recordingStarted':
      return void handleRecordingStarted(sync, event.type)
    case 'recordingStopped':
      return void endRecording(sync, event.type)
    case 'fileDeleted': {
      const { deletion } = sync.link
      if (deletion?.sn === event.data?.sn && deletion?.fileName === event.data?.fileName) deletion?.resolve()
      return
    }
    case 'fileStream':
    case 'resumeOffsetReset':
      return hearProgress(sync, event)
    case 'fileStreamFailed':
    case 'filesException':
      return hearTransferFailure(sync, event)
    case 'filesFinished':
    case 'fileTransferDone':
      return hearFinished(sync, event)
    case 'fileTransferStopped':
      return hearStopped(sync, event)
    case 'wifiStatus':
      if (!['STOPPED', 'CANCELLED'].includes(event.data?.wifiStatus)) return hearWifi(sync, event)
      if (
        sync.transfer.attempt &&
        event.data.deviceWifiStopConfirmed &&
        isEventOf(event, sync.transfer.attempt, sync.phone.platform())
      )
        sync.transfer.attempt.deviceWifiStopConfirmed = true
      return hearStopped(sync, event)
    default:
      return hearWifi(sync, event)
  }
}

/** The connection has changed, and with it perhaps a recording whose start or end nobody has reported. */
async function hearConnection(sync: Sync, { type, errorCode, errorMessage }: PanelEvent) {
  const { connected, recording } = await calibrateBadgeConnection(sync)
  const { attempt } = sync.transfer
  if (!connected) {
    const failure = failureOf({ errorCode, errorMessage }, 'BLE_CONNECTION_LOST', '背板蓝牙连接已断开')
    sync.fileList.query?.reject(failure)
    sync.link.deletion?.reject(failure)
    if (attempt && !attempt.useWifi && !attempt.recordingPause) void releaseBluetooth(sync, attempt, failure)
  }
  if (recording) return handleRecordingStarted(sync, type)
  if (sync.recording.isOn) return endRecording(sync, type)
  if (type === 'blePrepared' && connected) await sync.orders.wake('blePrepared')
}
