import type { BackPanel, PanelEvent, ScannedPanel } from '@/platform/backPanel'
import type { DeviceStore } from '@/stores/qixDevice'
import type { RecordingSyncStore, TransferChannel } from '@/stores/qixRecordingSync'
import type { AttemptIdentity, BleRetryState, StopWait, TransferAttempt } from './attempt'
import { CALL_TIMEOUT } from './constants'
import { SyncFailure } from './failure'
import type { Foreground } from './foreground'
import type { SyncPhone } from './phone'
import type { Uploader } from './upload'
import { operationQueue, within, type Clock, type Run, type Waiting } from './waiting'
import type { WakeTrigger } from './wakeRules'

export interface Wake {
  trigger: WakeTrigger
  retryFileList: boolean
  /** The tries of a waiting recovery have been reset. */
  hasRenewed?: boolean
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

/** The connection to the panel, as far as the stores don't show it. */
export interface Link {
  /** Grows with every change of the connection. */
  epoch: number
  isListening: boolean
  enqueue: ReturnType<typeof operationQueue>
  scanGeneration: number
  isScanning: boolean
  scanTarget: string
  found: Map<string, ScannedPanel>
  /** The server is asked again which panel is the user's, before the next one is touched. */
  isBindingOutdated: boolean
  /** The library was connected already when the app looked; nobody has chosen this panel. */
  isLeftOver: boolean
  /** Grows when the panel is let go for another project or user: what was begun before has no say any more. */
  period: number
  /** A person looks for a panel; settles when they have ended their search. */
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
  deletion?: Waiting & { sn: number; fileName: string }
}

/** Lets a step call the coordinator. It can't import it, because the coordinator imports the steps. */
export interface Orders {
  wake(trigger: WakeTrigger, options?: { retryFileList?: boolean }): Promise<void>
  /** The panel itself has said that it records. */
  recordingStarted(trigger: string): Promise<void>
  listen(): void
}

/** All that one coordinator knows, grouped by owner. A pass reads and changes it on the app's one event loop. */
export interface Sync extends Uploader {
  readonly orders: Orders
  readonly phone: SyncPhone
  readonly store: RecordingSyncStore
  readonly device: DeviceStore
  readonly link: Link

  readonly passes: {
    hasStarted: boolean
    run?: { token: Run; ended: Promise<void> }
    pendingWake?: Wake
    /** While the sync itself calls the store's retry: whether that wakes it. */
    automaticRetry?: 'wakes' | 'silent'
  }
  readonly foreground: Foreground
  /** The panel records, or has just done so. */
  readonly recording: {
    isOn: boolean
    /** How often the panel was found recording. */
    starts: number
    pausedTasks: Set<string>
    pausedTransfer?: PausedTransfer
    pause?: Promise<void>
  }
  readonly clearing: {
    projectSwitch?: { estateId: string; ended: Promise<void>; wasShown: boolean }
    accountReset?: Promise<void>
  }
  readonly fileList: {
    /** The connection on which the panel's file list was last received. */
    epoch: number
    query?: Waiting<{ created: number; updated: number }>
    restUntil: number
    /** How often the sync has assumed a recording, without the panel's notice, since the last file list. */
    unsureRecordings: number
  }
  readonly transfer: {
    attempt?: TransferAttempt
    attemptCount: number
    stopWait?: StopWait
    bleRetry?: BleRetryState
    /** A stalled Bluetooth transfer is being stopped. */
    isReleasing: boolean
  }
  readonly channel: {
    preferred: TransferChannel
    change?: ChannelSwitchContext
    manualSwitch?: Promise<void>
  }
  readonly wifi: {
    /** Wi-Fi owns the panel's link: wakes are held off. */
    hasTakeover: boolean
    /** The panel has not confirmed that its hotspot is closed. */
    mayBeOpen?: boolean
    lastStatus: string
    /** Whether the channel of the last finished Wi-Fi download has closed. */
    finished?: { attempt: AttemptIdentity; stopped: boolean }
    networkWait?: NetworkRecoveryWait
  }
}

/** Calls that return at once, or whose callers have a time limit of their own. */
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

export const createState = (
  phone: SyncPhone,
  store: RecordingSyncStore,
  device: DeviceStore,
): Omit<Sync, 'orders'> => ({
  phone: { ...phone, panel: withPatience(phone.panel, phone.clock) },
  store,
  device,
  link: {
    epoch: 0,
    isListening: false,
    enqueue: operationQueue(),
    scanGeneration: 0,
    isScanning: false,
    scanTarget: '',
    found: new Map(),
    isBindingOutdated: true,
    isLeftOver: false,
    period: 0,
  },
  passes: { hasStarted: false },
  foreground: { generation: 0, registeredGeneration: -1, isHidden: false },
  recording: { isOn: false, starts: 0, pausedTasks: new Set() },
  clearing: {},
  fileList: { epoch: -1, restUntil: 0, unsureRecordings: 0 },
  transfer: { attemptCount: 0, isReleasing: false },
  channel: { preferred: 'BLE' },
  wifi: { hasTakeover: false, lastStatus: '' },
  uploads: { count: 0 },
})

/** The tasks are being thrown away: every step stops at its next look. */
export const isClearing = ({ clearing }: Sync) => !!clearing.projectSwitch || !!clearing.accountReset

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
  phone.logNote(`[背板录音同步] ${text}`, facts)

export const sayFailure = ({ phone }: Pick<Sync, 'phone'>, text: string, { code, message }: SyncFailure) =>
  phone.logNote(text, { errorCode: code, errorMessage: message })
