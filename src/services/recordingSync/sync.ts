import type { BackPanel, PanelEvent, ScannedPanel } from '@/platform/backPanel'
import type { DeviceStore } from '@/stores/qixDevice'
import type { RecordingSyncStore, TransferChannel } from '@/stores/qixRecordingSync'
import { SyncFailure } from './failure'
import type { ForegroundRecovery } from './foreground'
import type { SyncPhone } from './phone'
import type { AttemptIdentity, StopWait, TransferAttempt } from './attempt'
import type { UploadRun } from './upload'
import { CALL_TIMEOUT } from './constants'
import { operationQueue, within, type Clock, type Run, type Waiting } from './waiting'

export interface Wake {
  trigger: string
  retryFileList: boolean
  /** It has given a waiting recovery its tries again. */
  hasRenewed?: boolean
}

/** A stalled Bluetooth download that is tried again by itself. */
export interface BleRetryState {
  taskId: string
  deviceMac: string
  sn: number
  fileName: string
  size: number
  attempt: number
  retryAt: number
  timer?: unknown
}

/** A download that a recording has interrupted. */
export interface PausedTransfer {
  taskId: string
  channel: TransferChannel
  wifiRetryCount: number
}

/** How the next attempt goes on after one that ended in favour of another channel. */
export interface ChannelSwitchContext {
  taskId: string
  fileName: string
  deviceMac: string
  channel: TransferChannel
  wifiRetryCount: number
  localPath: string
  requiresWifiQuarantine: boolean
  requiresWifiDeviceModeRecovery: boolean
  wifiTransportEstablished: boolean
  deviceWifiStopConfirmed: boolean
  wifiDeviceModeRecoveryRequested: boolean
  wifiDeviceModeRecoveryWaiting: boolean
  settled: boolean
  fileListConfirmed: boolean
}

export interface NetworkRecoveryWait extends Waiting {
  attemptId: string
  /** Probes so far, from 1. */
  attempt: number
  isProbing: boolean
  timer?: unknown
}

/** The connection to the badge, as far as the stores don't show it. */
export interface Link {
  /** Grows with every change of the connection. */
  epoch: number
  enqueue: ReturnType<typeof operationQueue>
  scanGeneration: number
  isScanning: boolean
  scanTarget: string
  found: Map<string, ScannedPanel>
  /** The server is asked again which badge is the user's, before the next one is touched. */
  isBindingOutdated: boolean
  /** The library was connected already when the app looked; nobody has chosen this badge. */
  isLeftOver: boolean
  /** Grows when the badge is let go for another project or user: what was begun before has no say any more. */
  period: number
  /** A person looks for a badge; settles when they have ended their search. */
  personSearch?: Waiting
  autoConnect?: {
    ended: Promise<void>
    cancel(reason: unknown): void
    hear(event: PanelEvent): void
    /** Ends its search and begins a new one after the person's. */
    standBack(): void
  }
  refresh?: Promise<void>
  detailQuery?: { expects: readonly string[]; answered: Waiting }
}

/** All that one coordinator knows. A pass reads and changes it on the app's one event loop. */
export interface Sync {
  phone: SyncPhone
  store: RecordingSyncStore
  device: DeviceStore
  link: Link

  initialised: boolean
  isListening: boolean
  /** The staging folder was looked through after the start. */
  hasTidied: boolean
  run?: { token: Run; ended: Promise<void> }
  pendingWake?: Wake

  recovery?: ForegroundRecovery
  foregroundGeneration: number
  registeredGeneration: number
  isHidden: boolean
  foregroundTimer?: unknown

  isRecording: boolean
  pausedTasks: Set<string>
  pausedTransfer?: PausedTransfer
  pauseStop?: Promise<void>

  projectSwitch?: { estateId: string; ended: Promise<void>; wasShown: boolean }
  accountReset?: Promise<void>

  /** The connection on which the badge's file list was last received. */
  fileListEpoch: number
  fileListQuery?: Waiting<{ created: number; updated: number }>
  fileListRestUntil: number
  deletion?: Waiting & { sn: number; fileName: string }

  attempt?: TransferAttempt
  attemptCount: number
  stopWait?: StopWait
  preferredChannel: TransferChannel
  bleRetry?: BleRetryState
  /** A stalled Bluetooth transfer is being stopped. */
  isReleasing: boolean
  /** While the store's retry comes from the automatic one: whether it wakes the sync. */
  automaticRetry?: 'wakes' | 'silent'

  channelSwitch?: ChannelSwitchContext
  /** Wi-Fi owns the badge's link: wakes are held off. */
  hasWifiTakeover: boolean
  lastWifiStatus: string
  /** Whether the channel of the last finished Wi-Fi download has closed. */
  finishedWifi?: { attempt: AttemptIdentity; stopped: boolean }
  networkWait?: NetworkRecoveryWait
  manualSwitch?: Promise<void>

  uploading?: UploadRun
  uploadCount: number
}

/** These answer at once, or have rules of their own for a library that is silent. */
const unlimitedCalls = ['on', 'status', 'scanned', 'download', 'remove']

/** A library that never answers may not hold the sync for ever. */
function withPatience(panel: BackPanel, clock: Clock): BackPanel {
  const failure = () => new SyncFailure('BADGE_LIBRARY_SILENT', '背板没有响应')
  const calls = Object.entries(panel).map(([name, call]) => {
    if (unlimitedCalls.includes(name)) return [name, call]
    return [name, (...args: unknown[]) => within(clock, CALL_TIMEOUT, call(...args), failure)]
  })
  return Object.fromEntries(calls)
}

export const createSync = (phone: SyncPhone, store: RecordingSyncStore, device: DeviceStore): Sync => ({
  phone: { ...phone, panel: withPatience(phone.panel, phone.clock) },
  store,
  device,
  link: {
    epoch: 0,
    enqueue: operationQueue(),
    scanGeneration: 0,
    isScanning: false,
    scanTarget: '',
    found: new Map(),
    isBindingOutdated: true,
    isLeftOver: false,
    period: 0,
  },
  initialised: false,
  isListening: false,
  hasTidied: false,
  foregroundGeneration: 0,
  registeredGeneration: -1,
  isHidden: false,
  isRecording: false,
  pausedTasks: new Set(),
  fileListEpoch: -1,
  fileListRestUntil: 0,
  attemptCount: 0,
  preferredChannel: 'BLE',
  isReleasing: false,
  hasWifiTakeover: false,
  lastWifiStatus: '',
  uploadCount: 0,
})

/** The tasks are being thrown away: every step stops at its next look. */
export const isClearing = (sync: Sync) => !!sync.projectSwitch || !!sync.accountReset

/** The tasks are those of the user and project that are signed in now. */
export function isOwnersTurn({ store, phone }: Sync) {
  const owner = phone.owner()
  return !!owner && owner.userId === store.owner?.userId && owner.estateId === store.owner.estateId
}

/** Ends what a change of project or user has overtaken. */
export function keepPeriod({ link }: Sync) {
  const { period } = link
  return () => {
    if (link.period !== period) throw new SyncFailure('QIX_RECORDING_OUTDATED', '项目或账号已切换')
  }
}

export const say = ({ phone }: Pick<Sync, 'phone'>, text: string, facts?: unknown) =>
  phone.log('log', `[背板录音同步] ${text}`, facts)

export const sayFailure = ({ phone }: Pick<Sync, 'phone'>, text: string, { code, message }: SyncFailure) =>
  phone.log('warn', `${text}: errorCode=${code}, errorMessage=${message}`)
