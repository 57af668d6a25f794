import { facility, PhoneError } from './phone'

export interface ScannedPanel {
  deviceId: string
  mac: string
  name: string
  idMark: string
  rssi: number
  supportWifi: boolean
}

interface PanelStatus {
  connected: boolean
  connecting: boolean
  recording: boolean
  selectedDeviceId: string
  selectedDeviceName: string
  errorCode: string
  errorMessage: string
}

export interface PanelFile {
  sn: number
  fileName: string
  useWifi: boolean
}

/** In bytes. */
interface PanelStorage {
  total: number
  used: number
}

interface FileProgress extends PanelFile {
  /** In `panelFolder`. */
  localPath: string
  /** The file's size so far. */
  downloadedBytes: number
  currentPacket?: number
  totalPackets?: number
}

interface FileFailure extends PanelFile {
  /** The reason, where the event has no `errorCode`. */
  exceptionType?: string
}

/** The `data` of each event. */
export interface PanelEventData {
  deviceFound: ScannedPanel
  blePrepared: object
  connectFailed: object
  bleFailed: object
  battery: { battery: number }
  version: { version: string }
  deviceStorage: PanelStorage
  deviceStorageStereo: PanelStorage
  memory: PanelStorage
  memoryStereo: PanelStorage
  /** A row for each file, with ";" between rows and "|" between columns; `parseDeviceFileList` has the columns. */
  fileList: { items: string }
  recordingStarted: object
  recordingStopped: object
  fileDeleted: Pick<PanelFile, 'sn' | 'fileName'>
  fileStream: FileProgress
  fileStreamFailed: FileFailure
  /** Android and HarmonyOS. */
  filesFinished: FileProgress
  /** iOS. */
  fileTransferDone: FileProgress & { mode: 'wifi' | 'ble'; isFinish: boolean }
  /** With the source "sdk-command-returned" it doesn't count as stopped. */
  fileTransferStopped: PanelFile & { source?: string; requiresWifiQuarantine?: boolean }
  filesException: FileFailure & {
    /** HarmonyOS: the download that was about to start. */
    pendingDownloadUseWifi?: boolean
    pendingDownloadSn?: number
    pendingDownloadName?: string
  }
  resumeOffsetReset: PanelFile
  downloadFileWifiOpening: PanelFile
  downloadFileWifiStarted: PanelFile
  downloadFileWifiReuse: PanelFile
  downloadFileFailed: FileFailure
  wifiOpened: PanelFile
  wifiStatus: PanelFile & {
    wifiStatus: 'OPENING' | 'OPENED' | 'CONNECTING' | 'CONNECTED' | 'STOPPED' | 'CANCELLED'
    deviceWifiStopConfirmed?: boolean
  }
  fileWifiFailed: FileFailure
}
export type PanelEventType = keyof PanelEventData

export interface PanelEvent {
  type: PanelEventType
  deviceId: string
  errorCode: string
  errorMessage: string
  message: string
  /** See `PanelEventData`. The panels' libraries leave fields out, so every reader checks its own. */
  data: any
}

interface PanelReadiness {
  ready: boolean
  status: string
  errorCode: string
  errorMessage: string
}

export interface BackPanel {
  init(): Promise<void>
  on(hear: (event: PanelEvent) => void): () => void
  status(): PanelStatus
  readiness(askUser: boolean): Promise<PanelReadiness>
  startScan(filter: { manufacturerCode?: string; namePrefix: string }): Promise<void>
  stopScan(): Promise<void>
  scanned(): ScannedPanel[]
  /** `blePrepared` follows. */
  connect(deviceId: string): Promise<void>
  /** The device of last time. */
  restore(): Promise<{ connected: boolean; connecting: boolean }>
  settleConnecting(): Promise<void>
  disconnect(): Promise<void>
  /** Answered by an event; refused with "BUSY_RECORDING". */
  ask(what: 'battery' | 'version' | 'storage' | 'files'): Promise<void>
  download(file: PanelFile & { offsetInBytes: number; autoDelete: false; keepWifiOpen: false }): Promise<void>
  /** `fileTransferStopped` follows. */
  stopTransfer(): Promise<void>
  /** `fileDeleted` follows. */
  remove(file: PanelFile): Promise<void>
  setWifi(options: {
    enabled: boolean
    autoConnect: boolean
  }): Promise<{ deviceWifiStopConfirmed: boolean; connected: boolean }>
}

/** Where the panel's downloads lie, each under its file name. */
export const panelFolder = '_doc/badge'

const none = () => new PhoneError('notAvailable', '当前设备不支持录音背板', 'BACK_PANEL_UNAVAILABLE')
const absent = async () => Promise.reject(none())
const absentNow = () => {
  throw none()
}

/** No browser reaches a back panel: a shell brings the maker's library, the simulated phone has its own. */
const library: BackPanel = facility('backPanel', {
  init: absent,
  on: absentNow,
  status: absentNow,
  readiness: absent,
  startScan: absent,
  stopScan: absent,
  scanned: absentNow,
  connect: absent,
  restore: absent,
  settleConnecting: absent,
  disconnect: absent,
  ask: absent,
  download: absent,
  stopTransfer: absent,
  remove: absent,
  setWifi: absent,
})

function orElse<T>(ask: () => T, otherwise: T): T {
  try {
    return ask()
  } catch (thrown) {
    if (thrown instanceof PhoneError && thrown.reason === 'notAvailable') return otherwise
    throw thrown
  }
}

export const backPanel: BackPanel = {
  ...library,
  on: hear =>
    orElse(
      () => library.on(hear),
      () => {},
    ),
  status: () =>
    orElse(() => library.status(), {
      connected: false,
      connecting: false,
      recording: false,
      selectedDeviceId: '',
      selectedDeviceName: '',
      errorCode: '',
      errorMessage: '',
    }),
  scanned: () => orElse(() => library.scanned(), []),
}
