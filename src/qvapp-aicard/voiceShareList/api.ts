/*
 * Requests for shared cases: one pages through the share records, the other reads who viewed or
 * listened to a single record. The `caseShareRecordId` of a listed record is what the second
 * request needs.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { ListPage } from '@/composables/usePagedList'

/**
 * Only `caseShareRecordId` is sure to be present, so readers need a fallback for the rest.
 */
export interface ShareCaseRecord {
  caseShareRecordId: string
  audioId?: string
  hasAll?: boolean | number
  /** An object or its JSON text. */
  shareConfig?: string | { shareSummaryId?: unknown } | null
  shareUserName?: string
  userHeadUrl?: { url?: string }
  hasRead?: boolean
  /** ms */
  shareCaseTime?: number
  remark?: string
  userName?: string
  startTime?: string
  browseNum?: number
  receiveNum?: number
  createTime?: string
}
interface CaseViewer {
  id: string
  name?: string
  avatar?: { url?: string }
  num?: number
}
/**
 * Either list may be null or absent, which differs from an empty array when looping over it.
 */
export interface CaseBrowseRecord {
  shareCaseInfoList?: CaseViewer[] | null
  saleUserList?: CaseViewer[] | null
}

const base = `${servicePrefixes.DEFAULT}/app/share/case`

/** `type` 1: shared with the user; 2: shared by the user. */
export const getShareCasePage = (params: { page: number; size: number; type: number }) =>
  POST<ListPage<ShareCaseRecord>>({ url: `${base}/page`, params })

/** `type` 1: views; 2: listens. */
export const getCaseBrowseList = (params: { caseShareRecordId: string; type: number; hasStaff: number }) =>
  GET<CaseBrowseRecord>({ url: `${base}/browse`, params })
