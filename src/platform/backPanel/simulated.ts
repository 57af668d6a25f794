/*
 * Runs the simulated panel library against the phone simulator: devices and switches come from
 * `settings`, bytes from `fetch`, and downloads go to the phone's files. The result is handed to
 * `simulate` as 'backPanel', and a watcher calls `look()` when Bluetooth or a panel's nearness or
 * recording changes.
 */
import { watch } from 'vue'
import { fileInfo, writeFile } from '../files'
import { askPermissions, permissionState } from '../permissions'
import { simulate } from '../phone'
import { keepRecordings } from '../badge/recordings'
import { connection, settings } from '../simulator/state'
import { phoneFacts } from '../storage'
import { systemInfo } from '../system'
import { simulatedPanel } from './library'
import type { PanelWorld } from './panelWorld'

/** It outlives a reload: to the phone's Bluetooth the app's restart is nothing. */
const memory = new Proxy(
  { deviceId: '', isConnected: false, ...phoneFacts.get<PanelWorld['memory']>('backPanel') },
  {
    // Every assignment stores the whole object, so the library can write to `memory` like to any
    // plain object.
    set(kept, key, value) {
      Reflect.set(kept, key, value)
      phoneFacts.set('backPanel', kept)
      return true
    },
  },
)

async function bluetoothProblem(askUser: boolean) {
  if (!settings.bluetooth) return { status: 'BLUETOOTH_DISABLED', errorMessage: '手机蓝牙未开启' }
  const name = 'android.permission.BLUETOOTH'
  let state = await permissionState(name)
  // Without `askUser` a permission that is not yet decided counts as no problem.
  if (askUser && state !== 'granted')
    state = (await askPermissions([name])).granted.length ? 'granted' : 'denied'
  return state === 'denied' ? { status: 'BLE_PERMISSION_DENIED', errorMessage: '没有蓝牙权限' } : undefined
}

async function bytesOf(url: string, from: number) {
  const answer = await fetch(url, from ? { headers: { Range: `bytes=${from}-` } } : {})
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  const bytes = await answer.blob()
  // A server that ignores `Range` answers 200 with the whole file. Cutting it here makes the blob
  // begin at `from` in both cases.
  return from && answer.status !== 206 ? bytes.slice(from) : bytes
}

const panels = () => settings.devices.filter(({ kind }) => kind === 'backPanel')

const library = simulatedPanel({
  clock: {
    setTimeout: (work, ms) => setTimeout(work, ms),
    clearTimeout: timer => clearTimeout(timer as number),
  },
  os: () => systemInfo().platform,
  panels,
  bluetoothProblem,
  isBluetoothOn: () => settings.bluetooth,
  isWlanOn: () => settings.wlan,
  setHotspot: isIn => (connection.hotspot = isIn),
  bytesOf,
  // A file that can't be looked up counts as 0 bytes, so its transfer starts from the beginning.
  sizeOf: path =>
    fileInfo(path).then(
      ({ size }) => size,
      () => 0,
    ),
  write: writeFile,
  memory,
})
simulate('backPanel', { ...library })

keepRecordings(panels)
watch(
  () => [settings.bluetooth, ...panels().flatMap(({ mac, near, recording }) => [mac, near, recording])],
  () => library.look(),
  { immediate: true },
)
