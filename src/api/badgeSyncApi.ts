import type { HttpRequestOptions } from '@/qv-base/http/http'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface TenantDevice {
  /** For a back panel, its MAC in any letter case. */
  deviceNo: string
  deviceCategoryCode: string
  deviceCategoryName?: string
  /** 1 once a badge has been given a network. */
  initStatus?: number
  provider?: string
  recordUploadPattern?: string
}

declare module '@/platform/events' {
  interface Events {
    /** The account's badges have changed. */
    refreshDeviceList: undefined
  }
}

/** The account's devices in one project. */
export interface TenantDeviceGroup {
  estateId: string
  estateName?: string
  deviceInfoList: TenantDevice[]
}

export const fetchManagerTenantDeviceList = (options: Pick<HttpRequestOptions, 'isShowToast'> = {}) =>
  serviceGet<TenantDeviceGroup[]>({ url: '/app/visit/manager/tenant/device/list', ...options })

/** The panel's file and its project name a recording: sent again, the server answers with the record that it has. */
export interface RecordingAudio {
  estateId: string
  fileId: string
  deviceMac: string
  sn: number
  fileName: string
  size: number
  startTime: unknown
  endTime: unknown
}

export async function createRecordingAudio(recording: RecordingAudio) {
  const { error, data } = await servicePost<{ uploadRecordId?: string }>({
    prefix: servicePrefixes.VORANE_AUDIO,
    url: '/app/audios',
    params: recording,
    isShowToast: 'none',
  })
  if (!error) return { data }
  return { error: { code: error.data?.code ?? error.code, message: error.data?.message ?? error.msg } }
}
