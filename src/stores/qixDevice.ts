import { defineStore } from 'pinia'
import type { ScannedPanel } from '@/platform/backPanel'

export type ConnectionStatus = 'disconnected' | 'connecting' | 'prepared'
export type SelectedDevice = Pick<ScannedPanel, 'deviceId' | 'mac' | 'name'> & Partial<ScannedPanel>

export interface BadgeConnectionState {
  connectionStatus: ConnectionStatus
  selectedDevice: SelectedDevice | null
  /** The back panel that the server binds to the user in a project, by its MAC; '' for none. */
  bound: { estateId: string; mac: string }
  devices: ScannedPanel[]
  scanStatus: 'scanning' | 'idle'
  errorMessage: string
  /** What the connected panel says of itself, as its library reports it. */
  details: { battery?: unknown; version?: unknown; storage?: unknown }
}

const unconnected = (): BadgeConnectionState => ({
  connectionStatus: 'disconnected',
  selectedDevice: null,
  bound: { estateId: '', mac: '' },
  devices: [],
  scanStatus: 'idle',
  errorMessage: '',
  details: {},
})

/** The connection to the back panel, shared by its pages and the sync of its recordings. */
export const qixDeviceStore = defineStore('qixDevice', {
  state: unconnected,
  getters: { serverBound: ({ bound }) => !!bound.mac },
  actions: {
    setConnectionStatus(status: ConnectionStatus) {
      this.connectionStatus = status
      if (status === 'disconnected') this.details = {}
    },
    setSelectedDevice(device: SelectedDevice | null) {
      this.selectedDevice = device
    },
    setServerBound(estateId: string, mac: string) {
      this.bound = { estateId, mac }
    },
    setDevices(devices: ScannedPanel[]) {
      this.devices = devices
    },
    setScanStatus(status: 'scanning' | 'idle') {
      this.scanStatus = status
    },
    setErrorMessage(message: string) {
      this.errorMessage = message
    },
    setDetails(details: BadgeConnectionState['details']) {
      this.details = { ...this.details, ...details }
    },
    resetConnection() {
      Object.assign(this, unconnected())
    },
  },
})
export type DeviceStore = ReturnType<typeof qixDeviceStore>
