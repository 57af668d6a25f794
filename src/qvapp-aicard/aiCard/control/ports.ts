import type { BleAnswer } from '@/utils/bleUtils'
import type { BadgeOnlineState, RunningVisit } from '../../api/visitManager'
import type { HintPopup } from './hints'

type ServerAnswer = { code: string | number; msg?: string }
type Poll = { start(): void; stop(): void }

/** Everything the recording control does to the outside, so that its logic runs without a page. */
export interface ControlPorts {
  server: {
    /** `wifiStatus` and the next function reject on a failure. */
    wifiStatus(): Promise<BadgeOnlineState | null | undefined>
    running(): Promise<RunningVisit | null | undefined>
    start(model: number): Promise<ServerAnswer>
    stop(model: number): Promise<ServerAnswer>
  }
  badge: {
    adapter(): Promise<BleAnswer & { available: boolean }>
    open(provider: string, sn: string): Promise<BleAnswer>
    close(): Promise<BleAnswer>
    start(): Promise<BleAnswer>
    stop(): Promise<BleAnswer>
    isRecording(): Promise<BleAnswer<0 | 1>>
    wifi(): Promise<BleAnswer<{ connect: number }>>
    battery(): Promise<BleAnswer<number>>
  }
  hint: HintPopup
  /** Runs a start or an end that the hint popup offers again. */
  retry(action: () => Promise<void>): unknown
  /** Resolves when no search for the badge is under way. */
  searched(): Promise<unknown>
  isBluetoothPopupOpen(): boolean
  openBluetoothSettings(): unknown
  openGuide(): void
  toast(title: string, duration?: number): void
  vibrate(): void
  /** A recording has ended. */
  onEnded(): void
  /** Repeats `loopConnectWifi` and the re-check of a pending recording; starting one again restarts it. */
  wifiPoll: Poll
  runningPoll: Poll
  /** When the server last saw the badge online, in ms. */
  lastOnline: { get(): number | undefined; set(time: number): void }
  now(): number
  wait(ms: number): Promise<unknown>
}
