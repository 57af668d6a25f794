/*
 * Reduces the various status fields of a summary record to one of five statuses, with a display
 * text for each. The presence of real text has the last word, so AVAILABLE is never given to a
 * record without content. The meta lines are built separately from whichever details the record
 * has.
 */
import type { SummaryRecord } from '@/api/staff-center-api'
import { pick, upper } from './checks'

type StaffSummaryStatus = 'PROCESSING' | 'AVAILABLE' | 'INSUFFICIENT_SAMPLE' | 'INCOMPLETE' | 'FAILED'
export type StaffSummary = SummaryRecord & { status: StaffSummaryStatus; content: string; statusText: string }

const done = ['SUCCESS', 'AVAILABLE', 'COMPLETED']
/**
 * The raw names are matched in upper case. A name listed under two statuses would go to the one
 * declared first.
 */
const states: Record<StaffSummaryStatus, { text: string; raw: string[] }> = {
  PROCESSING: {
    text: '总结生成中',
    raw: [
      'PENDING',
      'QUEUED',
      'COLLECTING_SOURCE',
      'WAITING_SOURCE',
      'GENERATING',
      'RETRY_WAIT',
      'PROCESSING',
    ],
  },
  AVAILABLE: { text: '总结已生成', raw: [...done, 'PARTIAL_SOURCE'] },
  INSUFFICIENT_SAMPLE: {
    text: '样本不足，暂未生成总结',
    raw: ['INSUFFICIENT_SAMPLE', 'NO_DATA', 'SAMPLE_NOT_ENOUGH', 'SKIPPED_NO_NEW_JOURNEY'],
  },
  INCOMPLETE: {
    text: '数据或配置不完整，暂无总结',
    raw: ['INCOMPLETE', 'CONFIG_INCOMPLETE', 'UNCONFIGURED'],
  },
  FAILED: { text: '总结生成失败', raw: ['FAILED', 'ERROR'] },
}

function statusOf(record: SummaryRecord): StaffSummaryStatus {
  const own = upper(record.summaryStatus)
  // A summaryStatus other than EMPTY outranks the task: generating with a FAILED task is still
  // PROCESSING. Otherwise taskStatus is used, then status.
  const raw = own && own !== 'EMPTY' ? own : upper(record.taskStatus || record.status || own)
  const hasContent = typeof record.content === 'string' && !!record.content.trim()
  // The task is done but its text has not arrived, so this must be tested before SUCCESS is mapped
  // to AVAILABLE.
  if (own === 'EMPTY' && done.includes(raw) && !hasContent) return 'PROCESSING'
  const known = (Object.keys(states) as StaffSummaryStatus[]).find(status => states[status].raw.includes(raw))
  // An unknown status relies on hasSummary, and the next line still requires content.
  const status = known ?? (record.hasSummary === true ? 'AVAILABLE' : 'INCOMPLETE')
  return status === 'AVAILABLE' && !hasContent ? 'INCOMPLETE' : status
}

/**
 * Content is emptied unless the status is AVAILABLE, so text sent along with a running or failed
 * summary is not shown. Available text keeps its surrounding spaces.
 */
export function normalizeStaffSummary(record: SummaryRecord): StaffSummary {
  const status = statusOf(record)
  return {
    ...record,
    ...pick(
      record,
      'generatedAt',
      'period',
      'dataStartTime',
      'dataEndTime',
      'cutoffTime',
      'templateVersion',
      'modelVersion',
      'roleVersion',
    ),
    status,
    content: status === 'AVAILABLE' ? record.content : '',
    statusText: states[status].text,
    reason: record.failureReason || record.unavailableReason || record.reason || '',
    snapshotId: record.snapshotId ?? record.summaryId ?? null,
    retryable: record.retryable === true,
  }
}

/**
 * Details that are missing give no line. A window with only one known end shows -- for the other.
 */
export const staffSummaryMetaLines = (summary: SummaryRecord): string[] =>
  [
    summary.period && `周期 ${summary.period}`,
    (summary.dataStartTime || summary.dataEndTime) &&
      `生成窗口 ${summary.dataStartTime || '--'} 至 ${summary.dataEndTime || '--'}`,
    summary.cutoffTime && `截止 ${summary.cutoffTime}`,
    summary.templateVersion && `模板 ${summary.templateVersion}`,
    summary.modelVersion && `模型 ${summary.modelVersion}`,
    summary.roleVersion && `角色 ${summary.roleVersion}`,
  ].filter(Boolean)
