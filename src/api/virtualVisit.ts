/** Requests about badge receptions. */
import { isLunexEdition } from '@/config/baseUrl'
import { GET, POST, PUT, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { VirtualVisit } from '@/utils/virtualVisit'
import type { PagedList } from './customer/records'

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

/** For the few requests that each badge line answers itself. The line changes with the tenant. */
const virtualVisitPrefix = () => (isLunexEdition() ? servicePrefixes.LUNEX_AI_VOICE : servicePrefixes.DEFAULT)

const visits = `${servicePrefixes.DEFAULT}/app/virtually/visit`
const withId = (path: string, id: string | number) => `${visits}/${path}?id=${encodeURIComponent(id)}`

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
    url: `${visits}/virtually-visit-detail`,
    params: { id },
    ...options,
  })

/** Is somebody with this customer right now? */
export interface StartReception {
  title?: string
  hasReception?: boolean
  /** The user is receiving another customer. */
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
) =>
  GET<StartReception>({
    url: `${virtualVisitPrefix()}/app/virtually/visit/start/reception/check`,
    params,
    ...options,
  })

/** Ends a reception that the badge did not end. The caller shows a failure. */
export const manualEndVirtualVisit = ({ id }: { id: string }, options?: Options) =>
  PUT({
    url: withId('manual-end', id),
    isShowToast: 'none',
    ...options,
  })

/** Looks once more for the recording of a reception. */
export const rematchVirtualVisit = (params: { id: string }) =>
  GET({ url: `${visits}/re-match-virtually-visit`, params, isChange: true })

/** What is still to do about a reception today; no data when nothing is. */
export const getVirtuallyTodayTodo = ({ id }: { id: string }) =>
  GET<{ todoInfoList?: unknown[] } | undefined>({
    url: `${servicePrefixes.VORANE_AUDIO}/app/virtually/visit/virtually-today-todo/${encodeURIComponent(id)}`,
  })

/** The tenant's settings for receptions and customer phones. */
export interface SysConfig {
  phoneMaskRuleList?: number[]
  virtualPhoneModeList?: number[]
  audioModel?: number
  recordEnableMode?: number
  /** Who writes the visitor orders: 1 the desk, 2 and 3 the salespeople. */
  visitSource?: number
  /** 1: changed prompt words of these model categories wait for an approval. */
  modelApproval?: number | string
  modelApprovalCfg?: { modelCategoryList?: (number | string)[] }
  /** Risk checks replace judgements on risk cards. */
  enableRiskCheck?: boolean
}

export const getSysConfig = (params: object = {}, options?: Options) =>
  GET<SysConfig>({ url: `${virtualVisitPrefix()}/sysConfig`, params, ...options })

/** `status` 0: only those that still wait for a match. */
export const getVirtualVisitRecords = (
  params: { page: number; size: number; status?: number },
  options?: Options,
) => POST<PagedList<VirtualVisit>>({ url: `${visits}/record`, params, ...options })

export type VirtualVisitStatusType =
  'unbind' | 'no_support' | 'no_interconnection' | 'device_type' | 'open_audio'

/** Whether the user's badge can be used for receptions. */
export const getVirtualVisitStatus = (options?: Options) =>
  GET<{ type?: VirtualVisitStatusType }>({ url: `${visits}/status`, ...options })

/** `serviceStatus` 10: the badge is recording a reception now. */
export const getVirtualVisitStatusInfo = (options?: Options) =>
  GET<{ title?: string; serviceStatus?: number; startVisitTime?: string }>({
    url: `${visits}/status/info`,
    ...options,
  })

export const closeVirtualVisit = ({ id }: { id: string }, options?: Options) =>
  PUT({ url: withId('close-virtually-visit', id), ...options })

export const ignoreVirtualVisitAudio = ({ id }: { id: string }) => PUT({ url: withId('ignore-audio', id) })

export const ignoreAllVirtualVisitAudio = (params: object = {}) =>
  PUT({ url: `${visits}/ignore-audio-all`, params })

export const getCustomerVirtualSegmentAudio = (params: object) =>
  GET({ url: `${servicePrefixes.DEFAULT}/app/customer/virtually/segment/audio`, params })

/** Recordings that may still be bound to the visit. */
export const getVirtuallyCanBindAudios = <Row = VirtualVisit>(
  params: { startTime?: string; endTime?: string; page: number; size: number; visitId?: string },
  options?: Options,
) =>
  POST<PagedList<Row>>({
    url: `${servicePrefixes.DEFAULT}/app/visit/virtually-can-bind-audios`,
    params,
    ...options,
  })

/** Whether the badge supports the interflow mode, in which the server starts and ends its recordings. */
export const hasInterflowBadge = (params: { deviceNo: string }) =>
  GET<boolean>({ url: `${visits}/v2/has/minglue`, params })

export type BindResult = 'NO_SERVICE' | 'NO_DIFFERENT' | 'ALREADY_BIND' | 'BIND_INFO' | 'THE_SAME'

/** By the `deviceStatus` of the bind check. */
export const bindResultStatus: Readonly<Record<number, BindResult | undefined>> = {
  400: 'NO_SERVICE',
  420: 'NO_DIFFERENT',
  430: 'ALREADY_BIND',
  440: 'BIND_INFO',
  450: 'BIND_INFO',
  460: 'THE_SAME',
}

/** By the way in which the badge number reached the bind page. */
export const bindSources: Readonly<Record<string, string | undefined>> = {
  list: 'APP-INPUT',
  nfc: 'APP-NFC',
  code: 'APP-CODE',
}
