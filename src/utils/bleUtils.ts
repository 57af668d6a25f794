/** The recording badges over Bluetooth. Every operation answers a record with a code and never rejects. */
import { badge, type Answer, type BadgeConfig, type Wifi } from '@/platform/badge'
import { bluetoothState, connectedDevices, openBluetooth, writeToDevice } from '@/platform/bluetooth'
import { reportError } from '@/platform/log'
import { PhoneError } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { modelOf } from './deviceModel'

/** One write of a command to the badge. */
export type BleCommandFrame = ArrayBuffer

/** The protocol's marker and the badge's command channel. */
const CMD = 0xa5
const commandChannel = {
  serviceId: '0000FFE0-0000-1000-8000-00805F9B34FB',
  characteristicId: '0000FFE1-0000-1000-8000-00805F9B34FB',
}
const chunkSize = 100
const initialisedKey = '_QV_BLE_INITIALISED'

let provider = ''
let deviceId = ''

export interface BleAnswer<T = any> extends Answer<T> {
  action?: string
}
const answer = <T = any>(code: number | string, msg: string, data: T = {} as T): BleAnswer<T> => ({
  code,
  data,
  msg,
})

/**
 * Command and payload as frames: marker, command, length, bytes. Of a payload over 100 bytes each chunk gets a
 * frame of its own, with a flag before the bytes that is 1 on the last.
 */
export function combineProtocol(command: number, payload: unknown = ''): BleCommandFrame[] {
  const text = typeof payload === 'string' ? payload : JSON.stringify(payload)
  // The badge reads the low byte of each character only.
  const bytes = Uint8Array.from(text, (_, at) => text.charCodeAt(at) & 0xff)
  if (bytes.length <= chunkSize) return [Uint8Array.of(CMD, command, bytes.length, ...bytes).buffer]
  const frames: BleCommandFrame[] = []
  for (let at = 0; at < bytes.length; at += chunkSize) {
    const chunk = bytes.subarray(at, at + chunkSize)
    const isLast = at + chunkSize >= bytes.length
    frames.push(Uint8Array.of(CMD, command, chunk.length + 1, Number(isLast), ...chunk).buffer)
  }
  return frames
}

export async function writeCommandFrame(frame: BleCommandFrame): Promise<BleAnswer> {
  const action = 'writeBLECharacteristicValue'
  try {
    const data = await writeToDevice({ deviceId, ...commandChannel }, frame)
    return { ...answer(0, 'success', data), action }
  } catch (thrown) {
    if (thrown instanceof PhoneError) return { ...answer(thrown.code || -1, thrown.message), action }
    return { ...answer(-1, '蓝牙操作失败', thrown), action }
  }
}

export async function getConnectedBleDevices(): Promise<BleAnswer> {
  const action = '_getConnectedBluetoothDevices'
  const failed = { ...answer('-2', '获取已连接的设备失败'), action }
  try {
    // The first question on a phone returns nothing.
    if (!storage.get<number>(initialisedKey)) {
      storage.set(initialisedKey, 1)
      return failed
    }
    const ask = () =>
      connectedDevices().then(
        devices => ({ ...answer(0, 'ok', devices), action }),
        ({ code, message }: PhoneError) => ({ ...answer(code || -1, message), action }),
      )
    const first = await ask()
    const opens = () =>
      openBluetooth().then(
        () => true,
        () => false,
      )
    return first.code === 10000 && (await opens()) ? await ask() : first
  } catch (thrown) {
    reportError('connected devices', thrown)
    return failed
  }
}

/** Chooses the maker whose badges all further operations speak to. */
export function initBadgeSdk(name: string) {
  provider = name
  return badge.init(name)
}
/** The maker chosen last. */
export const badgeProvider = () => provider

/** The badge's Bluetooth name is its number. */
export async function connectBadgeBySn(sn: string, options?: { searchTimeout?: number }) {
  const connected = await badge.connect(sn, options)
  if (connected.code === 200) deviceId = await connectedId(sn)
  return connected
}
const connectedId = async (sn: string) => {
  await openBluetooth().catch(() => {})
  const devices = await connectedDevices().catch(() => [])
  return (devices.find(({ name }) => name === sn) ?? devices[0])?.deviceId ?? ''
}

export function closeBadgeConnection() {
  deviceId = ''
  return badge.disconnect()
}

export async function getBluetoothAdapterState(): Promise<BleAnswer & { available: boolean }> {
  try {
    const state = await bluetoothState()
    return { ...answer(200, 'success', state), available: state.available }
  } catch (thrown) {
    return { ...answer(-1, (thrown as PhoneError).message), available: false }
  }
}

/** Batches of found badges; code "SEARCH_DEVICE_TIMEOUT" ends the search. */
export const searchBadges = (
  _options: Record<string, unknown>,
  found: (batch: Answer<{ name: string; deviceId: string }[]>) => void,
) => badge.search(found)

export const getBadgeConfig = () => badge.config()
export const setBadgeConfig = (config: BadgeConfig) => badge.setConfig(config)
export const rebootBadge = () => badge.restart()
export const getBadgeVersion = () => badge.version()
export const getBadgeBattery = () => badge.battery()
export const startBadgeRecording = () => badge.startRecording()
export const stopBadgeRecording = () => badge.stopRecording()
export const getBadgeRecordingState = () => badge.isRecording()
export const getBadgeWifiState = () => badge.wifi()
export const scanBadgeWifi = () => badge.scanWifi()
export const checkBadgeCommandReady = () => badge.ready()
export const getBadgeTransferStatus = () => badge.transfer()
export const getBadgeFileList = () => badge.files()

export const badgeRecModes = [
  { value: 0, label: '开机录音' },
  { value: 1, label: '开机不录音' },
  { value: 4, label: '取电录音' },
] as const

/** One of `badgeRecModes`. */
export async function getBadgeRecordMode(): Promise<Answer<number | null>> {
  const config = await badge.config()
  return config.code === 200 ? { ...config, data: config.data.rec.rectrl } : { ...config, data: null }
}

/** The badge keeps one network: the last entry that it takes. */
export async function setBadgeWifiList(list: Wifi[]): Promise<BleAnswer> {
  if (!list?.length) return answer('-1', 'Wi-Fi列表不能为空')
  if (!modelOf({ provider }).takesWifi) return answer('-1', '暂不支持此设备设置Wi-Fi列表')
  const known = await badge.config()
  if (known.code !== 200) return known
  let stored = 0
  for (const { ssid, key } of list)
    if (ssid && (await badge.setConfig({ ...known.data, wifi: { ssid, key } })).code === 200) stored++
  if (stored === list.length) return answer(200, '设置Wi-Fi列表成功')
  return answer('-1', stored ? '设置Wi-Fi列表部分成功' : '设置Wi-Fi列表失败')
}

export async function getBadgeConfiguredWifi(): Promise<BleAnswer<{ wifi?: Wifi }>> {
  if (!modelOf({ provider }).takesWifi) return answer('-1', '暂不支持此设备获取配置的Wi-Fi')
  const { code, data, msg } = await badge.config()
  if (code !== 200) return answer(code, msg || '获取配置的Wi-Fi失败')
  return answer(200, '获取配置的Wi-Fi成功', data.wifi?.ssid ? { wifi: data.wifi } : {})
}

/** Only the maker's own badges can be reset by the app. */
export const resetBadgeFactory = async (): Promise<BleAnswer> =>
  modelOf({ provider }).resets ? badge.reset() : answer('-1', '暂不支持此设备重置', '0')

export const bleUtils = {
  combineProtocol,
  writeCommandFrame,
  getConnectedBleDevices,
  initBadgeSdk,
  badgeProvider,
  connectBadgeBySn,
  closeBadgeConnection,
  getBluetoothAdapterState,
  searchBadges,
  getBadgeConfig,
  setBadgeConfig,
  rebootBadge,
  getBadgeVersion,
  getBadgeBattery,
  startBadgeRecording,
  stopBadgeRecording,
  getBadgeRecordingState,
  getBadgeRecordMode,
  getBadgeWifiState,
  scanBadgeWifi,
  checkBadgeCommandReady,
  getBadgeTransferStatus,
  getBadgeFileList,
  setBadgeWifiList,
  getBadgeConfiguredWifi,
  resetBadgeFactory,
}
