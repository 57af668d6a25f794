import { asPhoneError, facility, PhoneError } from './phone'

export interface Answer<T = null> {
  /** 200 is success. */
  code: number | string
  data: T
  msg: string
}
export interface Wifi {
  ssid: string
  key: string
}
export interface BadgeConfig {
  wifi: Wifi
  /** 0 records from power-on, 1 does not, 4 records while powered. */
  rec: { rectrl: number; codec?: string; recmode?: number; compress?: number; interval?: number }
  sys: { led: boolean; udisk: boolean; eco: number; tranmode?: number }
}

export interface Badge {
  /** The maker as the server's device record names it. */
  init(maker: string): Promise<Answer>
  /** The badge's Bluetooth name is its number. */
  connect(sn: string, options?: { searchTimeout?: number }): Promise<Answer>
  disconnect(): Promise<Answer>
  onDisconnect(hear: () => void): () => void
  /** 3 connected. */
  status(): Promise<Answer<0 | 3>>
  /** Batches of what was found; "SEARCH_DEVICE_TIMEOUT" ends it. */
  search(found: (batch: Answer<{ name: string; deviceId: string }[]>) => void): void
  /** Whether it accepts commands. */
  ready(): Promise<Answer<boolean>>
  config(): Promise<Answer<BadgeConfig>>
  /** The whole record. */
  setConfig(config: BadgeConfig): Promise<Answer>
  /** Gone for some 8 s, and then to be connected again. */
  restart(): Promise<Answer>
  /** Factory settings. */
  reset(): Promise<Answer>
  version(): Promise<Answer<string>>
  /** Percent. */
  battery(): Promise<Answer<number>>
  /** 24: records already; "DEVICE_OFFLINE". */
  startRecording(): Promise<Answer>
  /** Refused while it is idle. */
  stopRecording(): Promise<Answer>
  isRecording(): Promise<Answer<0 | 1>>
  /** A path. */
  currentFile(): Promise<Answer<string>>
  /** The second "_" piece of a name: 14 digits of its start. */
  files(): Promise<Answer<{ nm: string }[]>>
  /** 0 idle, 1 running, 2 done, 3 failed. */
  transfer(): Promise<Answer<{ code: 0 | 1 | 2 | 3; file: string }>>
  wifi(): Promise<Answer<{ connect: 0 | 1; ssid: string }>>
  scanWifi(): Promise<Answer<{ ssid: string; rssi: number }[]>>
}

const none = () => new PhoneError('notAvailable', '当前设备不支持智能工牌', 'BADGE_UNAVAILABLE')
const absent = async () => Promise.reject(none())
const absentNow = () => {
  throw none()
}

/** The makers' libraries: a shell brings them, the simulated phone has its own. */
const library: Badge = facility('badge', {
  init: absent,
  connect: absent,
  disconnect: absent,
  onDisconnect: absentNow,
  status: absent,
  search: absentNow,
  ready: absent,
  config: absent,
  setConfig: absent,
  restart: absent,
  reset: absent,
  version: absent,
  battery: absent,
  startRecording: absent,
  stopRecording: absent,
  isRecording: absent,
  currentFile: absent,
  files: absent,
  transfer: absent,
  wifi: absent,
  scanWifi: absent,
})

function refusal(thrown: unknown): Answer<any> {
  const { code, message } = asPhoneError(thrown)
  return { code: code || -1, data: null, msg: message }
}

const answers = Object.fromEntries(
  Object.entries(library).map(([name, ask]) => [name, (...args: any[]) => ask(...args).catch(refusal)]),
) as unknown as Badge

/** Every call answers a record, also where there is no badge library at all. */
export const badge: Badge = {
  ...answers,
  onDisconnect(hear) {
    try {
      return library.onDisconnect(hear)
    } catch {
      return () => {}
    }
  },
  search(found) {
    try {
      library.search(found)
    } catch (thrown) {
      found({ ...refusal(thrown), data: [] })
    }
  },
}
