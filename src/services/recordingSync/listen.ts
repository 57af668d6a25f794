import type { PanelEvent } from '@/platform/backPanel'
import { calibrateBadgeConnection, hearDetails } from './calibration'
import { failureOf } from './failure'
import { hearFileList } from './fileList'
import { handleRecordingEnded, handleRecordingStarted } from './recording'
import { hearFound } from './scan'
import { say, type Sync } from './sync'
import { releaseBluetooth } from './transfer'
import { hearFinished, hearProgress, hearStopped, hearTransferFailure } from './transferEvents'
import { requestRecordingSync } from './wakes'
import { hearWifi } from './wifi'
import { isEventOf } from './attempt'

export function listenToBadge(sync: Sync) {
  if (sync.isListening) return
  sync.isListening = true
  sync.phone.panel.on(event => handleBadgeEvent(sync, event))
}

/** One JSON record an event; progress comes too often to be worth a line. */
function logEvent({ phone }: Sync, event: PanelEvent) {
  if (event.type === 'fileStream' || event.type === 'deviceFound') return
  const { type, deviceId, errorCode, errorMessage, message, data } = event
  let text: string
  try {
    text = JSON.stringify({ type, deviceId, errorCode, errorMessage, message, data })
  } catch (thrown) {
    const serializeError = (thrown as Error)?.message || '事件序列化失败'
    text = JSON.stringify({ type, errorCode, errorMessage, serializeError })
  }
  phone.log('log', '[背板录音同步] 设备事件', text)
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
      const { deletion } = sync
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
        sync.attempt &&
        event.data.deviceWifiStopConfirmed &&
        isEventOf(event, sync.attempt, sync.phone.platform())
      )
        sync.attempt.deviceWifiStopConfirmed = true
      return hearStopped(sync, event)
    default:
      return hearWifi(sync, event)
  }
}

async function endRecording(sync: Sync, trigger: string) {
  await handleRecordingEnded(sync, trigger)
  // The new recording may be listed a moment later.
  if (!sync.isRecording) await requestRecordingSync(sync, 'recording-stopped', { retryFileList: true })
}

/** The connection has changed, and with it perhaps a recording whose start or end nobody has reported. */
async function hearConnection(sync: Sync, { type, errorCode, errorMessage }: PanelEvent) {
  const { connected, recording } = await calibrateBadgeConnection(sync)
  const { attempt } = sync
  if (!connected) {
    const failure = failureOf({ errorCode, errorMessage }, 'BLE_CONNECTION_LOST', '背板蓝牙连接已断开')
    sync.fileListQuery?.reject(failure)
    sync.deletion?.reject(failure)
    if (attempt && !attempt.useWifi && !attempt.recordingPause) void releaseBluetooth(sync, attempt, failure)
  }
  if (recording) return handleRecordingStarted(sync, type)
  if (sync.isRecording) return endRecording(sync, type)
  if (type === 'blePrepared' && connected) await requestRecordingSync(sync, 'blePrepared')
}
