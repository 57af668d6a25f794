/** Requests of the reception console and its to-do sheet. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import type { VisitWithCustomer } from '@/api/visitor-order'
import type { VirtualVisit } from '@/utils/virtualVisit'

/**
 * Lets callers change the toast behaviour and nothing else; `quiet` fits this type.
 */
type Options = Pick<HttpRequestOptions, 'isShowToast'>
/**
 * Two services share the path /app/virtually/visit. This one starts, closes and changes receptions
 * and knows the running one; the audio service below answers the visitor and to-do lookups. Using
 * the wrong constant sends a request to the other service.
 */
const visits = `${servicePrefixes.DEFAULT}/app/virtually/visit`
const details = `${servicePrefixes.VORANE_AUDIO}/app/virtually/visit`
const settings = `${servicePrefixes.VORANE_AUDIO}/sysConfig`

/** For requests that a timer repeats. */
export const quiet = { isShowToast: 'none' } as const

export const getRunningReception = (params: { customerId?: string }) =>
  GET<VirtualVisit | null>({ url: `${visits}/running`, params, ...quiet })

/**
 * Both flags are required, so each caller has to decide about them; the customer and level2Type
 * may be left out.
 */
export interface StartReceptionRequest {
  hasCreateVisit: boolean
  hasCloseLast: boolean
  customerId?: string
  level2Type?: string[]
}
export const startReception = (params: StartReceptionRequest) =>
  POST({ url: `${visits}/virtually-visit/start`, params })

/**
 * The reception's id is called virtuallyId here, id in changeReceptionTime and virtuallyVisitId in
 * the binding requests. All have the same type, so the compiler catches a wrong key but not a
 * wrong reception.
 */
export const closeReception = (params: { virtuallyId: VirtualVisit['id'] }) =>
  POST({ url: `${visits}/virtually-visit/close`, params })

/**
 * Differs from getVisitsDuringReception only in the end of the URL, but takes no reception id,
 * returns a plain visit and shows no toast.
 */
export const getArrivedCustomer = () =>
  GET<VisitWithCustomer | null>({ url: `${details}/virtually-visit-detail:range-of`, ...quiet })

export interface LastVisitDetail {
  popupType?: 'RECEIVE_IMMEDIATELY' | 'RECEPTION_BY_OTHERS'
  visitDetailRespVo?: VisitWithCustomer | null
  virtuallyVisitId?: string
}
export const getVisitsDuringReception = (params: { id: VirtualVisit['id'] }) =>
  GET<LastVisitDetail | null>({ url: `${details}/virtually-visit-detail:range-of-all`, params })

export interface ReceptionTime {
  id: VirtualVisit['id']
  startTime: string
  endTime: string
}
export const changeReceptionTime = (params: ReceptionTime) =>
  POST({ url: `${visits}/change-time`, params, isFormatParams: true })

/**
 * Passes no prefix and so leaves that choice to serviceGet.
 */
export const getCommunicationCodes = () =>
  serviceGet<string[]>({ url: '/communication', params: { type: 1 } })

/**
 * The last `params` is an empty field of the request body itself, not the option of the same name
 * around it. It stands after the spread together with the fixed type 'PAGE' before it, so callers
 * supply just name, icon and path.
 */
export const pinPage = (params: { name: string; icon: string; path: string }) =>
  POST({ url: `${visits}/top`, params: { type: 'PAGE', ...params, params: '' } })

/**
 * Takes a pin away although it is sent as a GET. It needs the appTopUpId of the pin; the path
 * given to pinPage does not identify it here.
 */
export const unpinPage = (params: { appTopUpId: string }) =>
  GET({ url: `${visits}/app-page-config/cancel`, params, isChange: true })

export const getPrivacyAgreement = () => GET<string | null>({ url: `${settings}/agreement` })

export const getAutoReceive = () => GET<boolean>({ url: `${settings}/auto-receive`, ...quiet })

export const setAutoReceive = (params: { enabled: boolean }) =>
  POST({ url: `${settings}/auto-receive`, params })

/** A visitor who was registered during somebody else's recording; `id` is the visitor's own reception. */
export interface ReceptionTodoVisit {
  id?: VirtualVisit['id']
  visitInfo?: { id?: string; isSpecial?: boolean } | null
  customerInfo?: {
    name?: string
    phone?: string
    customerAvatar?: { url?: string } | null
    cusStatus?: number
  } | null
  startVisitTime?: string
  preCutStartTime?: string
  preCutEndTime?: string
}
/**
 * Either list can be null or absent, so a reader has to treat both as possibly empty.
 */
export interface ReceptionTodo {
  /** The reception that holds the recording. */
  relevanceVisit?: VirtualVisit | null
  visitList?: ReceptionTodoVisit[] | null
  sameGroupVisitList?: ReceptionTodoVisit[] | null
}

/** The to-dos of one reception, or all of today's. */
export async function getReceptionTodos(id = '', options?: Options): Promise<ReceptionTodo[]> {
  const { data } = await GET<{ todoInfoList?: ReceptionTodo[] | null } | null>({
    url: `${details}/virtually-today-todo${id ? `/${encodeURIComponent(id)}` : ':all'}`,
    params: { id },
    ...options,
  })
  // Null data and a null list both become an empty array, so callers can loop over the result
  // without a check.
  return data?.todoInfoList ?? []
}

export async function getLongReceptions(options?: Options): Promise<VirtualVisit[]> {
  const { data } = await GET<VirtualVisit[] | null>({ url: `${details}/virtually-big-audio`, ...options })
  return data ?? []
}

/**
 * One visitor's slice of a recording. The virtuallyVisitId here is the visitor's own reception,
 * while the one in BindGroupAudioRequest is the reception that holds the recording: the test of
 * RecordingConfirmList binds '甲' and '乙' under '1'.
 */
export interface BindAudioReqItem {
  virtuallyVisitId: VirtualVisit['id']
  matchVisitId?: string
  /**
   * Times travel as text, such as '2025-03-01 11:20:00'.
   */
  startVisitTime: string
  endVisitTime: string
}
export interface BindGroupAudioRequest {
  virtuallyVisitId: VirtualVisit['id']
  bindAudioReq: BindAudioReqItem[]
}
export const bindGroupAudio = (params: BindGroupAudioRequest) =>
  POST({ url: `${visits}/group-bind-audios`, params })
