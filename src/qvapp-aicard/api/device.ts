/** A device's server record and its Wi-Fi configuration. */
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

const device = '/app/visit/manager/device'

export interface BadgeDeviceDetail {
  deviceNo?: string
  deviceCategoryCode?: string
  deviceCategoryName?: string
  provider?: string
  /** Percent. */
  electricity?: number
  tenantName?: string
  estateId?: string
  /** Mobile signal of a 4G badge; higher is better. */
  rssi?: number
  /** 1: charging. */
  chargingState?: number
  /** 1 idle, 2 recording. */
  audioState?: number
}

/** Each is the JSON text of `{ wifiList: [{ name, password }] }`. */
export interface BadgeWifiConfig {
  projectConfig?: string
  personalConfig?: string
}

export interface DeviceConfigParams {
  deviceNo: string
  estateId?: string
  userId?: string
}

export const fetchDeviceDetail = (
  params: { deviceNo: string },
  options?: Pick<HttpRequestOptions, 'isShowToast'>,
) => serviceGet<BadgeDeviceDetail>({ url: `${device}/detail`, params, ...options })

export const fetchDeviceConfig = (params: DeviceConfigParams) =>
  serviceGet<BadgeWifiConfig>({ url: `${device}/config`, params })

/** Replaces the user's whole list of networks. */
export const saveDeviceUserConfig = (params: DeviceConfigParams & { personalConfig: string }) =>
  servicePost({ url: `${device}/user-config`, params, isFormatParams: true })

export const updateDeviceInitStatus = (params: { deviceNo: string; initStatus: 1 }) =>
  servicePost({ url: `${device}/init-status`, params, isFormatParams: true })

export const checkDeviceOwnership = (params: { deviceNo: string; estateId: string }) =>
  servicePost<{ deviceStatus?: string; message?: string }>({
    prefix: servicePrefixes.SAAS,
    url: '/device/info/check',
    params: { ...params, source: 'APP-INPUT' },
  })
