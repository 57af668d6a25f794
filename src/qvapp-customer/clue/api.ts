import type { PagedList } from '@/api/customerApi'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

const prefix = `${servicePrefixes.CUSTOMER}/clue`

/** A prospective customer: imported, and given to somebody for follow-up. */
export interface ClueRecord {
  /**
   * The id alone is certain; the other fields may be absent.
   */
  id: string
  clueName?: string
  cluePhone?: string
  internationalAreaCode?: string
  ownerName?: string
  status?: number
  followMethod?: number
  /** 0 active, 1 passive. */
  followType?: number
  followCount?: number
  lastFollowTime?: string
  connectedState?: number
  duration?: number
  messagesNumber?: number
}

/**
 * Zero is a real status, so compare with it instead of testing whether a status is set.
 */
export const INVALID = 0
export const clueStatuses = [
  { value: 1, label: '待跟进', color: 'orange' },
  { value: 2, label: '跟进中', color: 'blue' },
  { value: 3, label: '已转化', color: 'green' },
  { value: INVALID, label: '无效', color: 'gray' },
]

/**
 * clueQueryOf fills everything but page and size. It extends chosen days to full times, 00:00:00
 * for a start and 23:59:59 for an end, so the last day counts in full; a day not chosen is sent as
 * ''.
 */
export interface ClueQuery {
  keyword?: string
  statuses?: number[]
  ownerUserIds?: string[]
  importTimeStart?: string
  importTimeEnd?: string
  lastFollowTimeStart?: string
  lastFollowTimeEnd?: string
  page: number
  size: number
}

/**
 * Leaves toast and rejection at their defaults, unlike the two changes below.
 */
export const getCluePage = (params: ClueQuery) =>
  POST<PagedList<ClueRecord>>({ url: `${prefix}/page`, params })

/** 0: invalid, 1: valid again. */
export const setClueStatus = (params: { clueId: string; status: 0 | 1 }) =>
  POST({ url: `${prefix}/status`, params, isShowToast: 'none', isReject: false })

/**
 * Asks for neither toast nor rejection, so the caller must look at the answer to learn of a
 * failure and tell the user.
 */
export const convertClue = (params: { clueId: string }) =>
  POST({ url: `${prefix}/convert-customer`, params, isShowToast: 'none', isReject: false })
