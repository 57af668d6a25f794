/** Requests of the reception control board. */
import { GET, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'

export interface SalerStatusCard {
  id?: string
  saleId?: string
  saleName?: string
  saleAvatar?: { url?: string } | null
  /** 1 in reception, 2 free. */
  status?: number
  startVisitTime?: string
  online?: boolean
  provider?: string
  recordUploadPattern?: string
}

/**
 * `free` groups its cards under string keys, while the other two lists are flat. Each list and
 * each group may be null, so a reader needs a fallback before looping.
 */
export interface BoardState {
  inReception?: SalerStatusCard[] | null
  free?: Record<string, SalerStatusCard[] | null> | null
  receptionList?: SalerStatusCard[] | null
}

/**
 * The log entries pick their fields from `SalerStatusCard`, so renaming one there reaches the log
 * too.
 */
export interface LogDay {
  time?: string
  log?: (Pick<SalerStatusCard, 'id' | 'saleId' | 'saleName' | 'saleAvatar' | 'startVisitTime'> & {
    endVisitTime?: string
  })[]
}

const manager = `${servicePrefixes.DEFAULT}/app/visit/manager`

export const getBoardState = (options?: Pick<HttpRequestOptions, 'isShowToast'>) =>
  GET<BoardState | null>({ url: `${manager}/consultant/status`, ...options })

/** The end of the salesperson's last reception; empty when there was none. */
export const getLastVisitTime = (params: { saleId?: string }) =>
  GET<string | null>({ url: `${manager}/lastVisitTime`, params })

/**
 * Unlike the two requests above, this hands `serviceGet` a path without the service prefix that
 * `manager` starts with.
 */
export const getOperationLog = () => serviceGet<{ logs?: LogDay[] | null }>({ url: '/app/visit/manager/log' })
