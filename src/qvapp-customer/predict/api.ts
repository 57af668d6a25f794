import type { VorId } from '@/api/customerApi'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

export interface PredictCategoryRecord {
  categoryId?: string
  categoryName?: string
  reason?: string
}
export interface PredictCategory {
  id: string
  categoryName: string
  reason?: string
}
export interface PredictSection {
  title?: string
  contents?: string | string[] | null
}
/** Fields by group title; `credence` runs from 0 to 1. */
export type PredictedPortrait = Record<
  string,
  { title?: string; complianceValue?: string; credence?: number }[] | null
>

const prefix = servicePrefixes.CUSTOMER

export const getLatestCategory = (vorId: VorId) =>
  servicePost<PredictCategoryRecord>({
    prefix,
    url: '/predict/cus-category/latest-by-vor',
    params: { vorId },
  })
export const correctCategory = (params: { vorId: VorId; categoryId: string; reason: string }) =>
  servicePost<boolean>({ prefix, url: '/predict/cus-category/add', params })
export const getCategoryDetails = (categoryId: string) =>
  serviceGet<PredictSection[]>({ prefix, url: '/predict/category/detail', params: { categoryId } })
/** True once the predicted portrait is unlocked. */
export const fetchLookTag = (vorId: VorId) =>
  serviceGet<boolean>({ prefix, url: `/predict/look-tag/${encodeURIComponent(vorId)}` })
export const getInternetPortrait = (vorId: VorId) =>
  serviceGet<PredictedPortrait>({ prefix, url: `/predict/portrait/${encodeURIComponent(vorId)}` })
