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

export type PanelEventType =
  | 'deviceFound'
  | 'blePrepared'
  | 'connectFailed'
  | 'bleFailed'
  | 'battery'
  | 'version'
  | 'deviceStorage'
  | 'deviceStorageStereo'
  | 'memory'
  | 'memoryStereo'
  | 'fileList'
  | 'recordingStarted'
  | 'recordingStopped'
  | 'fileDeleted'
  | 'fileStream'
  | 'fileStreamFailed'
  | 'filesFinished'
  | 'fileTransferDone'
  | 'fileTransferStopped'
  | 'filesException'
  | 'resumeOffsetReset'
  | 'downloadFileWifiOpening'
  | 'downloadFileWifiStarted'
  | 'downloadFileWifiReuse'
  | 'downloadFileFailed'
  | 'wifiOpened'
  | 'wifiStatus'
  | 'fileWifiFailed'

export interface PanelEvent {
  type: PanelEventType
  deviceId: string
  errorCode: string
  errorMessage: string
  message: string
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
