/*
 * Reads the server's loosely shaped answers into the stages, thread ids and list rows that the
 * report page works with. Several field names are tried for the same value, in order of
 * preference, and missing ones end as empty texts or a default. parseStages and parseReportList
 * accept an answer of unknown shape and return a list even when they find nothing.
 */
import { formatDate } from '@/utils/date'
import { firstList, firstPresent, firstText, isRecord, type LooseRecord } from '@/utils/looseFields'
import type { ReportStatus } from '../api'

export const reportStates = {
  COMPLETED: { value: 'COMPLETED', label: '已完成' },
  ANALYZING: { value: 'ANALYZING', label: '分析中' },
  FAILED: { value: 'FAILED', label: '生成失败' },
} as const

export interface ReportListItem {
  /** Identifies the row only; it is never sent to the server. */
  key: string
  /** Empty when the record has none. */
  id: string
  threadId: string
  estate: string
  title: string
  time: string
  status: { value: string; label: string }
  startTime: string
  endTime: string
  downloadUrl: string
}

export interface ReportStage {
  label: string
  value: string
  dictValue: string
  disabled: boolean
}

export const builtInStages: ReportStage[] = [
  ['蓄客期', 'ACCUMULATION'],
  ['开盘期', 'OPENING'],
  ['持销期', 'CONTINUOUS'],
].map(([label, value]) => ({ label, value, dictValue: label, disabled: false }))

export function parseStages(answer: unknown): ReportStage[] {
  const stages = (firstList(answer, 'data.data', 'data') ?? [])
    .map((entry, at) => {
      const text = (...paths: string[]) => String(firstPresent(entry, ...paths) || '')
      // NaN stands in for a missing order because Number(null) would be 0 and move the entry to
      // the front. Such an entry uses its position instead.
      const order = Number(entry?.sortOrder ?? NaN)
      // A status of 0 or '0' disables a stage, and a missing one leaves it enabled. Entries
      // without a label or value are dropped afterwards.
      return {
        label: text('dictName', 'dictValue', 'dictCode'),
        value: text('dictCode', 'dictValue', 'value'),
        dictValue: text('dictValue', 'dictCode', 'value'),
        disabled: Number(entry?.status ?? NaN) === 0,
        order: Number.isFinite(order) ? order : at,
      }
    })
    .filter(({ label, value }) => label && value)
    .sort((one, other) => one.order - other.order)
  // An empty result is replaced by the built-in stages themselves, not a copy, so callers mustn't
  // change the list.
  return stages.length ? stages : builtInStages
}

/**
 * Searches nested answers depth first, with id before the other names. { id: '', data: {
 * thread_id: 123 } } gives '123', since the empty id is skipped.
 */
export function findThreadId(value: unknown): string {
  if (typeof value === 'string' || Number.isFinite(value)) return String(value)
  if (!isRecord(value)) return ''
  return [value.id, value.thread_id, value.threadId, value.data].map(findThreadId).find(Boolean) ?? ''
}

/**
 * A side that formats to an empty text is left out together with the dash.
 */
export const periodText = (start?: string, end?: string) =>
  [start, end]
    .map(time => formatDate(time, 'YYYY/MM/DD'))
    .filter(Boolean)
    .join(' - ')

function toReportListItem(record: LooseRecord): ReportListItem {
  const id = firstText(record, 'id', 'reportId', 'taskId', 'conversationId')
  const estate = firstText(record, 'estateName', 'estate', 'projectName', 'project') || '未知案场'
  // Upper case lets 'completed' find its entry in reportStates; an unknown state gets an empty
  // value and label.
  const state = firstText(record, 'reportStatus', 'status', 'reportState', 'state').toUpperCase()
  const generatedAt = firstText(
    record,
    'generateTime',
    'generatedAt',
    'createdAt',
    'createTime',
    'updateTime',
    'finishTime',
    'reportEndTime',
  )
  // A row without an id gets a new random key at each parse, so it can't be recognised after the
  // list is read again. Its id stays empty.
  return {
    key: id || `${Date.now()}-${Math.random().toString(16).slice(2, 10)}`,
    id,
    threadId: firstText(record, 'threadId', 'id'),
    estate,
    title: firstText(record, 'fileName', 'title', 'reportTitle', 'name') || `${estate} 报告`,
    time: formatDate(generatedAt, 'YYYY-MM-DD HH:mm'),
    status: reportStates[state as ReportStatus] ?? { value: '', label: '' },
    startTime: firstText(record, 'reportStartTime', 'startTime', 'timeStart', 'start_date', 'startDate'),
    endTime: firstText(record, 'reportEndTime', 'endTime', 'timeEnd', 'end_date', 'endDate'),
    downloadUrl: firstText(record, 'downloadUrl'),
  }
}

/**
 * Entries that aren't records, such as null, are dropped before conversion.
 */
export const parseReportList = (answer: unknown) =>
  (firstList(answer, 'data.records', 'data.content', 'data', 'list') ?? [])
    .filter(isRecord)
    .map(toReportListItem)
