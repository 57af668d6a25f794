import type { SimulatedDevice } from '../simulator/devices'

/** What the simulated library finds around it; a test has its own time, bytes and devices. */
export interface PanelWorld {
  clock: { setTimeout(work: () => void, ms: number): unknown; clearTimeout(timer: unknown): void }
  os(): 'android' | 'ios' | 'harmonyos'
  panels(): SimulatedDevice[]
  bluetoothProblem(askUser: boolean): Promise<{ status: string; errorMessage: string } | undefined>
  isBluetoothOn(): boolean
  isWlanOn(): boolean
  /** False: the phone doesn't find its way into the panel's hotspot. */
  joinsHotspot?(): boolean
  /** While the phone is in the panel's hotspot, it has no internet. */
  setHotspot(isIn: boolean): void
  bytesOf(url: string, from: number): Promise<Blob>
  sizeOf(path: string): Promise<number>
  /** Without `at` the bytes replace the file. */
  write(path: string, bytes: Blob, at?: number): Promise<unknown>
  /** The device of last time, which the phone remembers over a restart, and whether it is still connected. */
  memory: { deviceId: string; isConnected: boolean }
}
