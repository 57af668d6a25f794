/** The lists of the badge home. */
import type { PagedList } from '@/api/customer/records'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, type ServiceOptions, servicePut } from '@/qv-base/http/serviceRequest'
import type { VirtualVisit } from '@/utils/virtualVisit'

/**
 * Every field is optional, so a reader has to cope with a missing one.
 */
export interface ArchiveCustomer {
  /** In the badge service. */
  id?: string
  vorId?: string
  name?: string
  phone?: string
  gender?: number
  avatar?: { url?: string }
  lastVisitTime?: string
  visitCount?: number
  /** Visit-stage id, 31 to 35. */
  cusStatus?: number
  intentLevelAi?: string
  dealStatus?: number
  isShare?: boolean
  saleId?: string
  saleUser?: { name?: string; avatar?: { url?: string } }
}

/**
 * `customer` may be absent altogether, apart from its own fields being optional.
 */
export interface BadgeVisit {
  id?: string
  customer?: ArchiveCustomer
  visitTime?: string
  visitCount?: number
  /** 1: a special visit, which needs no recording. */
  visitSpecial?: number
  /** ms */
  duration?: number
  hasAudio?: boolean
  hasWarn?: boolean
  /** Percent of the sales talk that was covered. */
  compRate?: number
  majorSaleUser?: { id?: string; name?: string; avatar?: { url?: string } }
}

/**
 * `POST` gets the whole url, so the service prefix is written out here, whereas the `serviceGet`
 * and `servicePut` calls below pass a bare path.
 */
export const getBadgeVisitPage = (params: object) =>
  POST<PagedList<BadgeVisit>>({ url: `${servicePrefixes.DEFAULT}/app/visit/page`, params })

/**
 * The options are spread last, so a setting given by the caller wins over one made here.
 */
export const fetchPhoneAudioSupportApi = (options?: ServiceOptions) =>
  serviceGet<{ supportPhoneAudio?: boolean }>({ url: '/app/visit/phone-audio/support', ...options })

export const getCommunicationTypes = () =>
  serviceGet<{ name: string; code: string }[]>({ url: '/communication/v2', params: { type: 1 } })

const waiting = '/app/visit/waiting-audio'

/**
 * `page` counts from 1. `useWaitingVisits` calls this through its `badge` source.
 */
export const getWaitingVisitAudioPage = (params: { page: number; size: number }) =>
  serviceGet<PagedList<VirtualVisit>>({ url: `${waiting}/page`, params })

/**
 * The answer is unwrapped by the caller, which rebuilds its list afterwards.
 */
export const ignoreWaitingVisitAudio = (params: { id: string }) =>
  servicePut({ url: `${waiting}/ignore`, params })

/**
 * Sends no ids, so it is not limited to the rows that are loaded; `onIgnoreAll` asks the user
 * before calling it.
 */
export const ignoreAllWaitingVisitAudio = () => servicePut({ url: `${waiting}/ignore-all` })
