import type { Answer, Badge, BadgeConfig } from '../badge'
import { recordedFile, type SimulatedDevice } from '../simulator/devices'

export interface BadgeWorld {
  badges(): SimulatedDevice[]
  isBluetoothOn(): boolean
  /** What each badge is set to, by its number. */
  configs: Record<string, BadgeConfig | undefined>
}

const restartTime = 8_000
const uploadTime = 6_000

const pause = (ms: number) => new Promise<void>(done => setTimeout(done, ms))
const done = <T>(data: T, msg = 'success'): Answer<T> => ({ code: 200, data, msg })
const failed = (code: number | string, msg: string): Answer<any> => ({ code, data: null, msg })
/** Not `structuredClone`: it throws on the reactive records in which the settings are kept. */
const copy = (config: BadgeConfig): BadgeConfig => JSON.parse(JSON.stringify(config))
const offline = () => failed('DEVICE_OFFLINE', '设备已离线')

const factoryConfig = (): BadgeConfig => ({
  wifi: { ssid: '', key: '' },
  rec: { rectrl: 1, codec: 'opus', recmode: 2, compress: 8, interval: 5 },
  sys: { led: true, udisk: false, eco: 0, tranmode: 3 },
})

/** The makers' libraries over simulated badges: one connection at a time, and an answer to every question. */
export function simulatedBadge({
  badges,
  isBluetoothOn,
  configs,
}: BadgeWorld): Badge & { look(): void; connected(): SimulatedDevice | undefined } {
  const hearers = new Set<() => void>()
  /** Badges that start anew can't be reached; afterwards they have their new settings. */
  const restarting = new Set<string>()
  const joined = new Map<string, string>()
  const lastStart = new Map<string, number>()
  const lastEnd = new Map<string, number>()
  let maker = ''
  let connectedSn = ''

  const find = (sn: string) => badges().find(badge => badge.sn === sn)
  const canReach = (badge?: SimulatedDevice): badge is SimulatedDevice =>
    !!badge && isBluetoothOn() && badge.near && badge.battery > 0 && !restarting.has(badge.sn)
  const configOf = (sn: string) => {
    const { wifi, ...config } = factoryConfig()
    return (configs[sn] ??= { ...config, wifi: { ...wifi, ...find(sn)?.wifi } })
  }

  /** Joins the network that it is set to, when name and password fit. */
  function joinNetwork({ sn, networks }: SimulatedDevice) {
    const { ssid, key } = configOf(sn).wifi
    const fits = networks.some(network => network.ssid === ssid && network.key === key)
    joined.set(sn, fits ? ssid : '')
  }
  const networkOf = (badge: SimulatedDevice) => {
    if (!joined.has(badge.sn)) joinNetwork(badge)
    return joined.get(badge.sn)!
  }

  async function ask<T>(answer: (badge: SimulatedDevice) => Answer<T>): Promise<Answer<T>> {
    await pause(150)
    const badge = find(connectedSn)
    return canReach(badge) ? answer(badge) : offline()
  }
  function drop() {
    if (!connectedSn) return
    connectedSn = ''
    for (const hear of hearers) hear()
  }

  return {
    async init(name) {
      maker = name
      return badges().some(badge => badge.maker === name) ? done(null) : failed(-1, '暂不支持此设备')
    },
    async connect(sn, { searchTimeout = 10_000 } = {}) {
      if (!isBluetoothOn()) return failed(10001, '请先打开手机蓝牙')
      const until = Date.now() + searchTimeout
      await pause(800)
      while (!canReach(find(sn)) || find(sn)!.maker !== maker) {
        if (Date.now() >= until)
          return failed('SEARCH_DEVICE_TIMEOUT', '未搜索到设备，请确认工牌已开机并靠近手机')
        await pause(300)
      }
      if (find(sn)!.refuses) return failed(10003, '工牌拒绝了连接，请重启工牌后重试')
      if (connectedSn !== sn) drop()
      connectedSn = sn
      return done(null)
    },
    async disconnect() {
      connectedSn = ''
      return done(null)
    },
    onDisconnect(hear) {
      hearers.add(hear)
      return () => hearers.delete(hear)
    },
    status: async () => done(canReach(find(connectedSn)) ? 3 : 0),
    search(found) {
      void (async () => {
        for (let round = 0; round < 4; round++) {
          await pause(1_500)
          const near = badges().filter(badge => canReach(badge) && badge.maker === maker)
          const batch = near.map(({ sn, mac }) => ({ name: sn, deviceId: mac }))
          if (batch.length) found(done(batch))
        }
        found({ ...failed('SEARCH_DEVICE_TIMEOUT', '搜索结束'), data: [] })
      })()
    },
    ready: () => ask(() => done(true)),
    config: () => ask(({ sn }) => done(copy(configOf(sn)))),
    setConfig: config =>
      ask(({ sn }) => {
        configs[sn] = copy(config)
        return done(null)
      }),
    restart: () =>
      ask(badge => {
        restarting.add(badge.sn)
        drop()
        setTimeout(() => {
          restarting.delete(badge.sn)
          joinNetwork(badge)
        }, restartTime)
        return done(null)
      }),
    reset: () =>
      ask(badge => {
        configs[badge.sn] = factoryConfig()
        joined.delete(badge.sn)
        Object.assign(badge, { files: [], recording: false })
        return done(null)
      }),
    version: () => ask(({ version }) => done(version)),
    battery: () => ask(({ battery }) => done(battery)),
    startRecording: () =>
      ask(badge => {
        if (badge.recording) return failed(24, '设备正在录音')
        badge.recording = true
        lastStart.set(badge.sn, Date.now())
        return done(null)
      }),
    stopRecording: () =>
      ask(badge => {
        if (!badge.recording) return failed(25, '设备未在录音')
        lastEnd.set(badge.sn, Date.now())
        badge.recording = false
        return done(null)
      }),
    isRecording: () => ask(({ recording }) => done(recording ? 1 : 0)),
    currentFile: () =>
      ask(badge => {
        const file = badge.recording
          ? recordedFile(badge, lastStart.get(badge.sn) ?? Date.now())
          : badge.files.at(-1)
        return done(file ? `/record/${file.fileName}` : '')
      }),
    files: () => ask(({ files }) => done(files.map(({ fileName }) => ({ nm: fileName })))),
    transfer: () =>
      ask<{ code: 0 | 1 | 2 | 3; file: string }>(badge => {
        const file = badge.files.at(-1)?.fileName ?? ''
        const since = Date.now() - (lastEnd.get(badge.sn) ?? 0)
        if (since > 4 * uploadTime) return done({ code: 0, file: '' })
        if (!networkOf(badge)) return done({ code: 3, file })
        return done({ code: since < uploadTime ? 1 : 2, file })
      }),
    wifi: () =>
      ask(badge => {
        const ssid = networkOf(badge)
        return done({ connect: ssid ? (1 as const) : (0 as const), ssid })
      }),
    scanWifi: () => ask(({ networks }) => done(networks.map(({ ssid, rssi }) => ({ ssid, rssi })))),

    connected: () => {
      const badge = find(connectedSn)
      return canReach(badge) ? badge : undefined
    },
    /** A badge went out of reach. */
    look() {
      if (connectedSn && !canReach(find(connectedSn))) drop()
    },
  }
}
