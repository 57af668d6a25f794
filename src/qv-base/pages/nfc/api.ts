import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface BindParams {
  deviceNo: string
  source?: string
  estateId?: string
}

export interface BindCheck {
  deviceStatus?: number
  message?: string
  /** Where the badge belongs, when that is another project. */
  tenantId?: string
  estateId?: string
}

export interface BindDetails {
  deviceNo?: string
  deviceCategoryName?: string
  userId?: string
  /** May be masked with "*". */
  userName?: string
  /** 1: the name has to be completed. */
  hasCompletion?: number
  /** 1: the server starts and ends recordings with the receptions. */
  hasInterflow?: number
}

const post = <T>(path: string, params: object) =>
  POST<T>({ url: `${servicePrefixes.SAAS}/device/${path}`, params })

export const checkBind = (params: BindParams) => post<BindCheck | null>('touch/to/touch/bind', params)
export const getBindDetails = (params: BindParams) => post<BindDetails | null>('detail/info', params)
export const takeOverBadge = (params: BindParams) => post('unbind/info', params)
export const bindBadge = (params: BindParams & Pick<BindDetails, 'userName' | 'hasInterflow'>) =>
  post('bind/info', params)
