/** Follow-up records. */
import { storage } from '@/platform/storage'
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
  /** false hides the method icon. */
  channelIcon?: boolean
  /** Colours for a method that the app doesn't know. */
  channelColor?: string
  commentColor?: string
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

export const followStorageKeys = {
  permission: '_AI_FOLLOW_PERMISSION',
  listRecentFilter: '_AI_FOLLOW_LIST_RECENT_FILTER',
} as const

/** Loads the user's follow-up permission codes and stores them. */
export async function getFollowPermission() {
  const answer = await GET<string[] | null>({ url: `${servicePrefixes.FOLLOW}/app/follow/permission` })
  storage.set(followStorageKeys.permission, JSON.stringify(answer.data ?? []))
  return answer
}

/** The follow-ups in which a value of the profile came up. */
export const getFollowFieldHits = (params: { customerId: string; hitItem: string }) =>
  GET<{ followId?: string; followMethod?: number; beginTime?: number | string }[]>({
    url: `${servicePrefixes.FOLLOW}/app/follow/field-hits`,
    params,
  })
