/** The state of the recording control, and the rules that need neither the server nor the badge. */
import { toTimestampMs } from '@/utils/date'
import { modelOf, type CardActionType } from '@/utils/deviceModel'
import type { BadgeDevice, RunningVisit } from '../../api/visitManager'
import type { HintType } from './hints'

export const Link = { unknown: -1, offline: 0, wifi: 1, bluetooth: 2 } as const
export const IDLE = 1
export const RECORDING = 2

export interface ControlState {
  cardDevices: BadgeDevice
  cardActionType: CardActionType
  /** One of `Link`. */
  cardDeviceStatus: number
  /** 1 idle, 2 recording, 5 and 6 a reception that runs on the server. */
  behavioralState: number
  /** The end action is allowed. */
  releaseRealInteraction: boolean
  cardActionLoading: boolean
  /** The page may control the badge. */
  cardAuth: boolean
  loopWifi: boolean
  /** An online poll may drop the Bluetooth link; false during a start or an end. */
  breakDisBlue: boolean
  battery?: number
  /** ms; 0 while the clock is stopped. */
  startVisitTime: number
  /** The server may not have received the start. */
  isStartUnsure: boolean
  currentRunningId: string
  /** The badge itself is on a Wi-Fi network, as read over Bluetooth. */
  wifiConnect: number
  /** Why the last connection, start or end failed. */
  failure: string
}

export const resetFields = {
  cardDeviceStatus: Link.unknown,
  behavioralState: IDLE,
  releaseRealInteraction: true,
  cardActionLoading: false,
  cardAuth: false,
  loopWifi: false,
  breakDisBlue: true,
  startVisitTime: 0,
  isStartUnsure: false,
} satisfies Partial<ControlState>

export const initialState = (): ControlState => ({
  ...resetFields,
  cardDevices: {},
  cardActionType: '',
  battery: undefined,
  currentRunningId: '',
  wifiConnect: 0,
  failure: '',
})

/** An incomplete record, or another model of a known provider, keeps the current mode. */
export function updateCardActionType(current: CardActionType, device: BadgeDevice): CardActionType {
  if (!device.provider || !device.recordUploadPattern) return current
  const { reachedBy, drivenAs } = modelOf(device)
  return reachedBy ? drivenAs || current : ''
}

/** The server is still starting or ending the recording. */
export const isPending = (running?: RunningVisit | null) => [3, 4].includes(Number(running?.serviceStatus))

/** What a running-recording response changes. */
export function runningChange(running: RunningVisit, now: number): Partial<ControlState> {
  const startVisitTime = toTimestampMs(running.startVisitTime) || now
  const currentRunningId = running.id ?? ''
  const settled = { releaseRealInteraction: true, cardActionLoading: false }
  const changes: Record<number, Partial<ControlState>> = {
    1: { ...settled, behavioralState: RECORDING, startVisitTime },
    2: { ...settled, behavioralState: IDLE },
    3: { ...settled, behavioralState: RECORDING, releaseRealInteraction: false },
    4: { behavioralState: RECORDING, cardActionLoading: true, startVisitTime },
    5: { ...settled, behavioralState: 5, currentRunningId },
    6: { ...settled, behavioralState: 6, currentRunningId, startVisitTime },
  }
  return changes[Number(running.serviceStatus)] ?? {}
}

/** The hint that tells whether recordings are reaching the server. */
export function syncHint({ cardDevices, cardDeviceStatus, wifiConnect }: ControlState): HintType | undefined {
  const mode = modelOf(cardDevices).drivenAs
  const isOnline = mode === 'ble' ? !!wifiConnect : cardDeviceStatus === Link.wifi
  if (!mode) return undefined
  if (mode === 'wifi') return isOnline ? 'dudu-connected' : 'dudu-not-connected'
  return isOnline ? 'connect-success' : 'not-synced'
}
