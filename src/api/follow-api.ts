/** Follow-up records. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { PagedList } from './customerApi'

export interface FollowRecord {
  lastFollowId: string
  customer?: { cusName?: string; cusPhone?: string; avatar?: string; vorId?: string }
  consultantName?: string
  /** 0 call, 1 text message, 2 chat, 3 call by chat. */
  followMethod?: number
  /** 0 the consultant began, 1 the customer. */
  followType?: number | string
  followFrequency?: number
  connectedState?: number
  duration?: number
  messagesNumber?: number
  lastFollowTime?: string | number
  [field: string]: any
}

export interface FollowListQuery {
  /** From 1. */
  page: number
  size: number
  keyword?: string
  followMethod?: (number | string)[]
  followType?: (number | string)[]
  followFrequency?: unknown
  userIds?: string[]
  startTime?: string
  endTime?: string
}

export const getFollowList = (params: FollowListQuery, options?: Pick<HttpRequestOptions, 'isShowToast'>) =>
  POST<PagedList<FollowRecord>>({ url: `${servicePrefixes.FOLLOW}/app/follow/list`, params, ...options })

/** The follow-ups in which a value of the profile came up. */
export const getFollowFieldHits = (params: { customerId: string; hitItem: string }) =>
  GET<{ followId?: string; followMethod?: number; beginTime?: number | string }[]>({
    url: `${servicePrefixes.FOLLOW}/app/follow/field-hits`,
    params,
  })
