/*
 * Fetches a customer's archive and prepares parts of it for display: risk dimensions can be left
 * out, and durations in milliseconds become text.
 */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { durationText } from '@/utils/duration'
import type { ArchiveCustomer } from '../api/badgeHome'

interface SaleInfo {
  saleId?: string
  saleName?: string
  saleAvatar?: { url?: string } | null
}
export interface Dimension {
  dimensionName?: string
  /** 1 sales talk, 2 demand mining, 3 risk control, 4 labels. */
  modelCategory?: number
  speechInfos?: { speechName?: string; count?: number }[] | null
}
export interface VisitInfo {
  id?: string
  thirdId?: string
  visitSpecial?: boolean
  visitTime?: string
  bindAudios?: boolean
  /** ms */
  audiosDuration?: number
  saleInfos?: SaleInfo[] | null
}
export interface CustomerArchive {
  customerInfo?: ArchiveCustomer | null
  /** The main salesperson comes first. */
  saleInfos?: SaleInfo[] | null
  labels?: (string | { name?: string })[] | null
  communicationDimensions?: Dimension[] | null
  portraitDimensions?: Dimension[] | null
  visitInfos?: VisitInfo[] | null
}

export const getCustomerArchive = (id: string) =>
  GET<CustomerArchive>({ url: `${servicePrefixes.DEFAULT}/app/customer/detail`, params: { id } })

export const dimensionListKey = 'customerOfList'
/**
 * Key 3 is titled 标签 here, while a `modelCategory` of 3 is risk control, so the two numberings
 * don't match.
 */
export const dimensionTitles: Record<string, string> = { 1: '沟通', 2: '客户标签', 3: '标签' }

/**
 * A null list gives an empty one. A dimension without a category stays visible in either case,
 * since `Number(undefined)` is NaN and differs from 3.
 */
export const visibleDimensions = (list: Dimension[] | null | undefined, isShowWarn: boolean) =>
  (list ?? []).filter(({ modelCategory }) => isShowWarn || Number(modelCategory) !== 3)

/**
 * `durationText` gets seconds, so 90000 is passed on as 90. Null counts as 0, while undefined
 * arrives as NaN.
 */
export const getTimeStr = (ms: unknown) =>
  durationText(Number(ms) / 1000, '[H小时][M分钟]S秒', { days: false })
