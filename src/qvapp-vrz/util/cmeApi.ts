/*
 * Requests a consultant's card and pages of marketing content, and defines the content record that
 * the sharing requests extend.
 */
import { type VrzPage, vrzEndpoint } from '@/vorenza/qv-base/http/request'
import type { Id } from './api/records'

/** A piece of marketing content; `cmeTypeEnum` names its `cmeType`. */
export interface ContentItem {
  id?: Id
  cmeId?: Id
  cmeType?: Id
  title?: string
  imgUrl?: string
  shareImg?: string
  shareTitle?: string
  guideAbstract?: string
  shareCount?: number
}

export interface BusinessCard {
  saleName?: string
  avatar?: string
  brief?: string
}

/**
 * Both results may be null. `getCmeList` needs all four parameters, `type` in addition to
 * `cmeType`.
 */
export const cmeApi = {
  getCardInfo: vrzEndpoint<BusinessCard | null>('GET', '/api/v3/get-card'),
  getCmeList: vrzEndpoint<
    VrzPage<ContentItem> | null,
    { pageNo: number; pageSize: number; cmeType: Id; type: number }
  >('POST', '/api/v3/cme-list'),
}
