import type { PanelEvent } from '@/platform/backPanel'
import type { RecordingSyncStatus } from '@/stores/qixRecordingSync'
import { DETAIL_TIMEOUT } from './constants'
import { failureOf } from './failure'
import { isSameMac } from './scannedPanel'
import { sayFailure, type Sync } from './sync'
import { waiting } from './waiting'

const busyStates: readonly RecordingSyncStatus[] = [
  'RUNNING',
  'DISCOVERING',
  'DOWNLOADING',
  'UPLOADING',
  'AUDIO_CREATING',
  'DEVICE_DELETE_PENDING',
  'LOCAL_CLEANUP',
]

export interface Calibration {
  connected: boolean
  connecting: boolean
  recording: boolean
  ready: boolean
}

/** Brings what the app believes of the connection in line with what the panel's library reports. */
export async function calibrateBadgeConnection(sync: Sync): Promise<Calibration> {
  const { device, link, store, phone } = sync
  const { panel } = phone
  const wasPrepared = device.connectionStatus === 'prepared'
  let status = panel.status()
  const isBusy =
    status.connected && (status.recording || busyStates.includes(store.syncStatus) || wasPrepared)
  if (status.connected && status.connecting && !isBusy) {
    await panel.settleConnecting().catch(() => {})
    status = panel.status()
  }
  const { connected, recording } = status
  const connecting = status.connecting && !isBusy
  if (status.errorCode || status.errorMessage)
    phone.logNote('[背板连接校准] SDK状态包含残留错误，继续采用真实状态', {
      errorCode: status.errorCode,
      errorMessage: status.errorMessage,
      connected,
      connecting,
      recording,
    })

  const previous = device.connectionStatus
  if (connecting) {
    if (previous !== 'connecting') link.epoch++
    device.setConnectionStatus('connecting')
  } else if (connected) {
    if (previous === 'disconnected' || link.epoch === 0) link.epoch++
    device.setConnectionStatus('prepared')
    const selected = device.selectedDevice
    // The library may have connected another panel by itself after the selected one refused.
    const isOther = !!selected?.deviceId && !isSameMac(selected.deviceId, status.selectedDeviceId)
    const known = isOther ? undefined : selected
    if (status.selectedDeviceId && (!known?.mac || !known.deviceId)) {
      link.isLeftOver = true
      device.setSelectedDevice({
        ...known,
        deviceId: known?.deviceId || status.selectedDeviceId,
        mac: known?.mac || status.selectedDeviceId,
        name: known?.name || status.selectedDeviceName || '录音背板',
      })
    }
    // Not awaited: it waits for the pass of the sync that may be asking here.
    if (previous !== 'prepared' && !isBusy)
      refreshBadgeDetails(sync).catch(thrown => sayFailure(sync, '刷新背板详情失败', failureOf(thrown)))
  } else {
    if (previous !== 'disconnected') link.epoch++
    device.setConnectionStatus('disconnected')
  }
  return { connected, connecting, recording, ready: connected && !connecting }
}

const details = [
  { name: '查询背板电量', what: 'battery', expects: ['battery'] },
  { name: '查询背板版本', what: 'version', expects: ['version'] },
  {
    name: '查询背板存储',
    what: 'storage',
    expects: ['deviceStorage', 'deviceStorageStereo', 'memory', 'memoryStereo'],
  },
] as const

/** Battery, version and storage of a panel that has just become ready, one question at a time. */
export function refreshBadgeDetails(sync: Sync): Promise<void> {
  const { link, device, phone } = sync
  link.refresh ??= link
    .enqueue(async () => {
      for (const { name, what, expects } of details) {
        if (device.connectionStatus !== 'prepared') return
        const answered = waiting()
        link.detailQuery = { expects, answered }
        const timer = phone.clock.setTimeout(() => {
          phone.logNote(`[背板设备详情] ${name}回调超时，继续后续流程`)
          answered.resolve()
        }, DETAIL_TIMEOUT)
        phone.panel.ask(what).catch(answered.reject)
        await answered.promise.catch(thrown => sayFailure(sync, name, failureOf(thrown)))
        phone.clock.clearTimeout(timer)
        link.detailQuery = undefined
      }
    })
    .finally(() => (link.refresh = undefined))
  return link.refresh
}

export function hearDetails({ link, device }: Sync, { type, data }: PanelEvent) {
  const detail = details.find(({ expects }) => (expects as readonly string[]).includes(type))
  if (!detail) return
  device.setDetails({ [detail.what]: data })
  if (link.detailQuery?.expects.includes(type)) link.detailQuery.answered.resolve()
}
