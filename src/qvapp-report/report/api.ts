/*
 * Holds the requests for analysis reports: creating a thread, starting a generation, and listing,
 * reading and deleting reports, plus the dictionary of stages. Two services are involved: threads
 * belong to one prefix, the reports themselves to the other.
 */
import { DELETE, GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { LooseRecord } from '@/utils/looseFields'

export type ReportStatus = 'COMPLETED' | 'ANALYZING' | 'FAILED'

export interface StoredReport {
  id?: string
  title?: string
  fileName?: string
  estateName?: string
  reportStatus?: ReportStatus
  reportStartTime?: string
  reportEndTime?: string
  generateTime?: string
  markdown?: string
  /**
   * Can arrive as an object or as text, so a reader has to handle both.
   */
  chartData?: LooseRecord | string | null
  downloadUrl?: string
  shareUrl?: string
}

const silent = { isShowToast: 'none', isReject: false } as const
/**
 * Encoding keeps the id within one path segment: 'a/b' becomes 'a%2Fb' instead of addressing a
 * deeper path.
 */
const report = (id: string) => `${servicePrefixes.REPORTAGENT}/${encodeURIComponent(id)}`

export const createThread = () =>
  POST({
    url: `${servicePrefixes.REPORTAIAGENT}/threads`,
    params: { metadata: {} },
    isFormatParams: false,
    ...silent,
  })

/**
 * Needs the id of an existing thread, so createThread has to have answered first.
 */
export const startGeneration = (params: {
  startTime: string
  endTime: string
  threadId: string
  reportCategory: string
}) => POST({ url: `${servicePrefixes.REPORTAGENT}/generate/start`, params })

/** Pages count from 0. */
export const listReports = (params: { page: number; size: number; reportStatus?: string }) =>
  POST({ url: `${servicePrefixes.REPORTAGENT}/list`, params })

/** The detail page shows a failure itself. */
export const getReport = (id: string) => GET<StoredReport | null>({ url: report(id), isShowToast: 'none' })

export const deleteReport = (id: string) => DELETE({ url: report(id), ...silent })

export const stageDictionary = () =>
  GET({ url: '/agent-survey/agents/dictionaries', params: { dictType: 'REPORT_CATEGORY' } })
