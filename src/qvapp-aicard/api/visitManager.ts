/** The server side of a salesperson's badge: which one it is, whether it is online, and its recordings. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

type Options = Pick<HttpRequestOptions, 'isShowToast'>

const manager = `${servicePrefixes.DEFAULT}/app/visit/manager`

/** The server waits for the badge before it answers; the caller decides what a failure shows. */
const badgeCommand = { timeout: 27_000, isShowToast: 'none', isReject: false } as const

export interface BadgeDevice {
  /** Also its Bluetooth name; empty when the user has no badge. */
  sn?: string
  provider?: string
  recordUploadPattern?: string
  deviceCategoryCode?: string
}

export interface BadgeOnlineState {
  /** 1: online over Wi-Fi or 4G. */
  onlineStatus?: number
  /** Percent. */
  electricity?: number
  rssi?: number
  deviceNo?: string
  deviceCategoryCode?: string
}

export interface RunningVisit {
  /** 1 recording, 2 idle, 3 starting, 4 ending, 5 and 6 receptions that were started elsewhere. */
  serviceStatus?: number
  id?: string
  startVisitTime?: string
}

export interface ManagerVisitTimes {
  id?: string
  saleId?: string
  startVisitTime?: string
  endVisitTime?: string
}

/** No data: the user has no badge. */
export const getManagerWifiStatus = (params: object = {}, options?: Options) =>
  GET<BadgeOnlineState | null>({ url: `${manager}/wifi-status`, params, ...options })

export const getManagerDeviceProvide = (params: object = {}) =>
  GET<BadgeDevice | null>({ url: `${manager}/device/provide`, params })

export const getVisitAudioRunning = (params: object = {}, options?: Options) =>
  GET<RunningVisit | null>({ url: `${manager}/visit-audio-running`, params, ...options })

export const sendNoConnectNotice = (params: object = {}) => GET({ url: `${manager}/msg-no-connote`, params })

export const startManagerVisit = (params: ManagerVisitTimes) =>
  POST({ url: `${manager}/start`, params, ...badgeCommand })

export const endManagerVisit = (params: ManagerVisitTimes) =>
  POST({ url: `${manager}/end`, params, ...badgeCommand })

/** `model` 1: the server commands the badge; 2: the phone has done so over Bluetooth. */
export const startVisitAudio = (params: { model: number }) =>
  GET({ url: `${manager}/start-visit-audio`, params, isChange: true, ...badgeCommand })

export const stopVisitAudio = (params: { model: number }) =>
  GET({ url: `${manager}/stop-visit-audio`, params, isChange: true, ...badgeCommand })
