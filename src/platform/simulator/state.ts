import { reactive, toRaw } from 'vue'
import type { AndroidPermission, GrantState } from '../permissions'
import type { Reason } from '../phone'
import { phoneFacts } from '../storage'
import type { NetworkType } from '../system'
import type { UpdateInfo } from '../updates'
import { sampleDevices, type SimulatedDevice } from './devices'

interface Fault {
  call: string
  error: { reason?: string; code?: number | string; message?: string }
  times: number
}

/** Absent: the browser's own answer holds. */
export interface Settings {
  os?: 'android' | 'ios' | 'harmonyos'
  network?: NetworkType
  wlan: boolean
  bluetooth: boolean
  permissions: Partial<Record<AndroidPermission, GrantState>>
  devices: SimulatedDevice[]
  microphone: 'taken' | 'sample' | 'fine'
  update?: Partial<UpdateInfo>
  faults: Fault[]
  delays: Record<string, number>
}

const fresh = (): Settings => ({
  os: undefined,
  network: undefined,
  wlan: true,
  bluetooth: true,
  permissions: {},
  devices: structuredClone(sampleDevices),
  microphone: 'fine',
  update: undefined,
  faults: [],
  delays: {},
})

/** What a person or a test has set. The simulated devices' libraries watch it. */
export const settings = reactive<Settings>({ ...fresh(), ...phoneFacts.get<Settings>('simulated') })

// Once, when the page goes: watching every field of every device would cost each start its time.
addEventListener('pagehide', () => {
  const isFresh = JSON.stringify(settings) === JSON.stringify(fresh())
  phoneFacts.set('simulated', isFresh ? undefined : settings)
})

export function resetSettings() {
  Object.assign(settings, fresh())
}

/** Of now only: while the phone is in a device's hotspot, it has no internet. */
export const connection = reactive({ hotspot: false })

export const isOnline = () => settings.network !== 'none' && !connection.hotspot

/** The failure that was ordered for this call, if one was. */
export function takeFault(call: string) {
  // Every call comes by here, and hardly ever is there a fault.
  const fault = toRaw(settings).faults.length ? settings.faults.find(one => one.call === call) : undefined
  if (!fault) return undefined
  fault.times -= 1
  if (fault.times <= 0) settings.faults = settings.faults.filter(one => one !== fault)
  const { reason = 'failed', code = 0, message = `${call}:fail` } = fault.error
  return { reason: reason as Reason, code, message }
}
