/** One follow-up and its AI analysis. */
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { FollowRecord } from './follow-api'

export interface FollowSummary {
  /** Markdown. */
  text?: string | null
}
export interface FollowTags {
  total?: number | null
  items?: { name?: string; values?: string[] | null }[] | null
}
export interface FollowAnalysisBucket {
  key?: string
  name?: string
  hit?: number | string | null
  executionRate?: number | string | null
}
export interface FollowAnalysisBuckets {
  executionRate?: number | string | null
  modelName?: string
  modelVersion?: string
  items?: FollowAnalysisBucket[] | null
}
export interface FollowDemandData {
  total?: number | null
  items?: { key?: string; speechName?: string }[] | null
}
export interface FollowDetail {
  sections?: {
    base?: Partial<FollowRecord> | null
    metrics?: Partial<FollowRecord> | null
    analysis_summary?: FollowSummary | null
    tags?: FollowTags | null
    analysis_buckets?: FollowAnalysisBuckets | null
    needs?: FollowDemandData | null
  } | null
  /** `source` is a key of `followSourceLabels`. */
  meta?: { source?: string } | null
}

const follow = `${servicePrefixes.FOLLOW}/app/follow`

export const getFollowDetail = (params: { lastFollowId: string }) =>
  POST<FollowDetail>({ url: `${follow}/detail`, params })

export const getFollowDetailSection = (params: {
  lastFollowId: string
  section: 'analysis_buckets'
  modelKey: string
}) => POST<FollowDetail>({ url: `${follow}/detail/section`, params })

export const getFollowAnalysisModels = (params: { followId: string }) =>
  POST<{ allModes?: unknown; lastAnalysisModels?: unknown } | null>({
    url: `${follow}/analysis/models`,
    params,
  })

export const reanalyseFollow = (params: { followId: string }) =>
  POST({ url: `${follow}/analysis/reanalyse`, params })

export const analyseFollowWithModels = (params: { followId: string; modelIds: string[] }) =>
  POST({ url: `${follow}/analysis/models/analyse`, params })

/** Returns a list of models, or a record that holds one. */
export const getModelExecution = (params: { dimensionId: string; followId: string }) =>
  POST<unknown>({ url: `${follow}/analysis/model-execution`, params })
