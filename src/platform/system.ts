/*
 * Describes the phone, its network and a few small abilities by what the browser offers. The user
 * agent is parsed once and kept in `info`, while the device id comes from the phone's facts on
 * each call. Network changes are found by asking `system.networkType` again whenever an event
 * hints at one. Abilities that the browser lacks are passed over silently.
 */
import { version } from '../../package.json'
import { facility } from './phone'
import { phoneFacts } from './storage'

export interface SystemInfo {
  platform: 'android' | 'ios' | 'harmonyos'
  system: string
  osVersion: string
  romName: string
  brand: string
  model: string
  deviceType: 'phone' | 'pad'
  deviceId: string
  appVersion: string
  resourceVersion: string
  userAgent: string
}
export type NetworkType = 'wifi' | '5g' | '4g' | '3g' | '2g' | 'none' | 'unknown'

/**
 * The first matching row wins, so the order matters: a user agent with both `harmony` and `honor`
 * counts as HUAWEI.
 */
const brands: [RegExp, string][] = [
  [/huawei|harmony|\b(ALN|ELS|NOH|BRA|HBN)-/i, 'HUAWEI'],
  [/honor/i, 'HONOR'],
  [/xiaomi|redmi|\bmi \d/i, 'Xiaomi'],
  [/oppo|\bP[A-Z]{2}[MT]\d0/i, 'OPPO'],
  [/vivo|\bV\d{4}A/i, 'vivo'],
  [/samsung|\bSM-/i, 'samsung'],
]

/** A desktop browser presents itself as an Android phone. */
function readUserAgent(userAgent: string, touchPoints = 0) {
  const find = (pattern: RegExp) => pattern.exec(userAgent)?.[1] ?? ''
  // An iPad can present itself as a Macintosh; more than one touch point tells it from a Mac.
  const pad = /iPad|Tablet|\bPad\b/i.test(userAgent) || (/Macintosh/.test(userAgent) && touchPoints > 1)
  const deviceType = pad ? ('pad' as const) : ('phone' as const)
  if (/iPhone|iPad|iPod/.test(userAgent) || (pad && /Macintosh/.test(userAgent))) {
    // `iPhone OS 17_4_1` gives `17.4.1`. In `Mac OS X 10_15_7` no digit follows `OS `, so an iPad
    // posing as a Mac gets its number from `Version/17.4`.
    const osVersion = find(/(?:OS|Version)[ /]([\d_.]+)/).replaceAll('_', '.')
    return {
      platform: 'ios' as const,
      system: `iOS ${osVersion}`,
      osVersion,
      romName: '',
      brand: 'Apple',
      model: pad ? 'iPad' : 'iPhone',
      deviceType,
    }
  }
  const brand = brands.find(([pattern]) => pattern.test(userAgent))?.[1] ?? 'Android'
  // Only these marks lead to `harmonyos`. A user agent that merely says `HarmonyOS` stays
  // `android` below and shows it in `romName`.
  if (/OpenHarmony|ArkWeb/.test(userAgent)) {
    const osVersion = find(/OpenHarmony ([\d.]+)/)
    return {
      platform: 'harmonyos' as const,
      system: `HarmonyOS ${osVersion}`,
      osVersion,
      romName: 'HarmonyOS',
      brand,
      model: find(/; ([^;)]+)\) AppleWebKit/),
      deviceType,
    }
  }
  const osVersion = find(/Android ([\d.]+)/) || '14'
  // `Android 12; SM-G991B Build/X)` gives version `12`, brand `samsung` and model `SM-G991B`.
  return {
    platform: 'android' as const,
    system: `Android ${osVersion}`,
    osVersion,
    romName: /HarmonyOS/.test(userAgent) ? 'HarmonyOS' : '',
    brand,
    model: find(/Android [^;]+;(?: HarmonyOS;)? ([^;)]+?)(?: Build\/[^;)]*)?[;)]/) || 'Browser',
    deviceType,
  }
}

function deviceId() {
  const known = phoneFacts.get<string>('deviceId')
  if (known) return known
  // Padding keeps the length at 32 digits: byte 10 becomes `0a`, not `a`. As a fact of the phone,
  // the id outlives a clearing of the app's storage.
  const made = [...crypto.getRandomValues(new Uint8Array(16))]
    .map(byte => byte.toString(16).padStart(2, '0'))
    .join('')
  phoneFacts.set('deviceId', made)
  return made
}

type Connection = EventTarget & { type?: string; effectiveType?: string }
const connection = () => (navigator as Navigator & { connection?: Connection }).connection

function readNetwork(): NetworkType {
  if (!navigator.onLine) return 'none'
  const { type, effectiveType = '4g' } = connection() ?? {}
  // The last two characters turn `slow-2g` into `2g`.
  if (type === 'cellular') return effectiveType.slice(-2) as NetworkType
  // Browsers that tell no type end up here as `wifi`, as does a wired connection.
  return type === 'none' || type === 'unknown' ? type : 'wifi'
}

/** The event by which whoever lays another network over the browser's says that it has changed. */
export const networkChanged = 'phone-network'

let info: Omit<SystemInfo, 'deviceId'> | undefined

const system = facility('system', {
  systemInfo(): SystemInfo {
    info ??= {
      ...readUserAgent(navigator.userAgent, navigator.maxTouchPoints),
      appVersion: version,
      resourceVersion: version,
      userAgent: navigator.userAgent,
    }
    // A new object each time, so a caller that changes it leaves `info` as it was.
    return { ...info, deviceId: deviceId() }
  },
  async networkType(): Promise<NetworkType> {
    return readNetwork()
  },
  onNetworkChange(hook: (now: { connected: boolean; type: NetworkType }) => void): () => void {
    let last: NetworkType | undefined
    // If an event is answered first, `last` is already set, and this older answer must not replace
    // it.
    void system.networkType().then(type => (last ??= type))
    const report = async () => {
      const type = await system.networkType()
      // One change can raise several events; only the first that finds a different type calls the
      // hook.
      if (type === last) return
      last = type
      hook({ connected: type !== 'none', type })
    }
    const stop = new AbortController()
    // The controller itself serves as the listener options, because its `signal` property is what
    // `addEventListener` reads. One `abort()` then removes all the listeners.
    for (const event of ['online', 'offline', networkChanged]) addEventListener(event, report, stop)
    connection()?.addEventListener('change', report, stop)
    return () => stop.abort()
  },
  /** Really asks the server. */
  async canReachInternet(): Promise<boolean> {
    try {
      const { origin, pathname } = location
      // Any HTTP status counts as reached, since `fetch` rejects only when no answer comes.
      // `no-store` keeps the cache from answering, and five seconds of silence count as
      // unreachable.
      await fetch(origin + pathname, { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(5000) })
      return true
    } catch {
      return false
    }
  },
  async isWlanOn(): Promise<boolean> {
    return true
  },
  setBadgeNumber(count: number): void {
    // Zero or less clears the badge. Without the badge functions `done` is undefined, and a
    // refusal is ignored.
    const done = count > 0 ? navigator.setAppBadge?.(count) : navigator.clearAppBadge?.()
    done?.catch(() => {})
  },
  vibrate(): void {
    navigator.vibrate?.(15)
  },
  lockPortrait(): void {
    // Not every browser has `lock`, and those that do may refuse it outside full screen; neither
    // case reaches the caller.
    const { orientation } = screen as { orientation?: { lock?(to: string): Promise<void> } }
    orientation?.lock?.('portrait-primary').catch(() => {})
  },
})
export const {
  systemInfo,
  networkType,
  onNetworkChange,
  canReachInternet,
  isWlanOn,
  setBadgeNumber,
  vibrate,
  lockPortrait,
} = system
