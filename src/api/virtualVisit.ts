/** Requests about badge receptions. */
import { isLunexEdition } from '@/config/baseUrl'
import { GET, PUT, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export const virtualVisitPrefix = servicePrefixes.DEFAULT

export interface VirtualVisitDetail {
  /** 10 while the badge records. */
  serviceStatus?: number
  customer?: {
    id?: string
    name?: string
    phone?: string
    avatar?: { url?: string }
    cusStatus?: number
    hasDeal?: unknown
  }
  visit?: {
    id?: string
    visitTime?: string
    majorSaleUser?: { id?: string; name?: string; phone?: string }
    hasVideo?: boolean
  }
}

export const getVirtualVisitDetail = (id: string, options?: Pick<HttpRequestOptions, 'isShowToast'>) =>
  GET<VirtualVisitDetail>({
    url: `${virtualVisitPrefix}/app/virtually/visit/virtually-visit-detail`,
    params: { id },
    ...options,
  })

/** Is somebody with this customer right now? */
export interface StartReception {
  title?: string
  hasReception?: boolean
  /** Somebody else receives the customer. */
  hasReceptionOther?: boolean
  /** The user takes part. */
  hasMyself?: boolean
  startVisitTime?: string
  visitId?: string
  virtuallyVisitId?: string
  /** "0" while the recording uploads. */
  receptionTime?: string
}

/** `customerId` of the badge service. */
export const checkStartReception = (
  params: { customerId: string },
  options: Pick<HttpRequestOptions, 'isShowToast'> = {},
) => {
  const prefix = isLunexEdition() ? servicePrefixes.LUNEX_AI_VOICE : virtualVisitPrefix
  return GET<StartReception>({
    url: `${prefix}/app/virtually/visit/start/reception/check`,
    params,
    ...options,
  })
}

/** Ends a reception that the badge did not end. */
export const manualEndVirtualVisit = ({ id }: { id: string }) =>
  PUT({
    url: `${virtualVisitPrefix}/app/virtually/visit/manual-end?id=${encodeURIComponent(id)}`,
    isShowToast: 'none',
  })

/** Looks once more for the recording of a reception. */
export const rematchVirtualVisit = (params: { id: string }) =>
  GET({ url: `${virtualVisitPrefix}/app/virtually/visit/re-match-virtually-visit`, params })

/** What is still to do about a reception today; no data when nothing is. */
export const getVirtuallyTodayTodo = ({ id }: { id: string }) =>
  GET<{ todoInfoList?: unknown[] } | undefined>({
    url: `${servicePrefixes.VORANE_AUDIO}/app/virtually/visit/virtually-today-todo/${encodeURIComponent(id)}`,
    isShowToast: 'none',
  })

/** The tenant's settings for receptions and customer phones. */
export interface SysConfig {
  phoneMaskRuleList?: number[]
  virtualPhoneModeList?: number[]
  audioModel?: number
  [setting: string]: any
}

export const getSysConfig = (params: object = {}) => {
  const prefix = isLunexEdition() ? servicePrefixes.LUNEX_AI_VOICE : virtualVisitPrefix
  return GET<SysConfig>({ url: `${prefix}/sysConfig`, params })
}
