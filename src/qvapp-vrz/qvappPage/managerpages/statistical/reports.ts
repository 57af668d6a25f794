/** The channel reports of the manager statistics: requests, and what a row and the detail show. */
import { listOf } from '@/qv-base/http/dataOf'
import type { ReportProgressEvent } from '@/qvapp-vrz/util/api/customerHistory'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { type VrzPage, vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

export interface ReportRow {
  repId?: Id
  repName?: string
  repPhone?: string
  estateName?: string
  createTime?: string
  agentName?: string
  repShowStatus?: number
  repShowStatusDesc?: string
  dealStatus?: number
  interceptStatus?: number
  nearDelayFlag?: boolean | number
}

export interface AgentRepRecord extends ReportRow {
  agentPhone?: string
  knowWayDetail?: string
  repProgressResps?: ReportProgressEvent[] | null
  repField?: {
    repBaseFields?: { fieldCode?: string; fieldName?: string; fieldValue?: string }[] | null
  } | null
}

const { rep } = vrzServicePrefixes
export const fetchChannelReports = vrzEndpoint<VrzPage<ReportRow> | null>(
  'POST',
  `${rep}/report/estate-rep-record-page`,
)
export const fetchReport = vrzEndpoint<AgentRepRecord | null, { repId: Id }>(
  'POST',
  `${rep}/report/c/agent-rep-record`,
)

/**
 * The position is the status number: 待补全 is 0 and 无效 is 10. Reordering or inserting an entry would
 * shift the filter values and break the number checks in the functions below.
 */
const statusNames = [
  '待补全',
  '待确客',
  '有效',
  '已到访',
  '已认筹',
  '已认购',
  '已签约',
  '已结佣',
  '到访逾期',
  '成交逾期',
  '无效',
]

/**
 * The numbers are assigned before the filter, so leaving out 已到访 (3) does not renumber the rest:
 * 已认筹 stays 4.
 */
export const statusChips = (isVisitedOnly: boolean) =>
  statusNames.map((label, value) => ({ label, value })).filter(chip => !isVisitedOnly || chip.value !== 3)

/**
 * The first match wins, so a report that is both dealt and intercepted shows 已成交. A missing status
 * becomes NaN and matches nothing, and an invalid report (10) is not marked as nearly overdue.
 * Without a match the result is undefined.
 */
export function badgeOf({ dealStatus, interceptStatus, nearDelayFlag, repShowStatus }: ReportRow) {
  if (Number(dealStatus) === 1) return { text: '已成交', color: '#e2804c' }
  if (Number(interceptStatus) === 1) return { text: '防截客中', color: '#F65347' }
  if (nearDelayFlag && Number(repShowStatus) !== 10) return { text: '即将逾期', color: '#FFA72C' }
}

/**
 * Statuses 8 and above are orange, 2 to 7 green. The rest are red, including a missing status,
 * since comparisons with NaN are false.
 */
export function statusColors(status: unknown) {
  if (Number(status) > 7) return { textColor: '#FFA72C', bgColor: '#FFF6E9' }
  if (Number(status) >= 2) return { textColor: '#02BB6F', bgColor: '#E5F8F0' }
  return { textColor: '#F65347', bgColor: '#FEEDEC' }
}

export const withBreaks = (text: unknown) => String(text ?? '').replaceAll('<br/>', '\n')

/**
 * Folds the card type into the line of the card number: cardType 护照 and cardNo E1 give one value,
 * "护照 E1". Without a type 身份证 is used, and an empty value is shown as '-'.
 */
export function baseFieldsOf({ repField, knowWayDetail }: AgentRepRecord) {
  const fields = listOf(repField?.repBaseFields)
  const cardType = fields.find(field => field.fieldCode === 'cardType')?.fieldValue || '身份证'
  return fields
    .filter(field => !['name', 'phone', 'cardType'].includes(field.fieldCode ?? ''))
    .map(({ fieldCode, fieldName, fieldValue }) => {
      // The text for `knowWay` comes from the record itself, not from the field's own value.
      const value = fieldCode === 'knowWay' ? knowWayDetail : fieldValue
      return {
        name: fieldName,
        value: fieldCode === 'cardNo' ? `${cardType} ${value || '-'}` : withBreaks(value) || '-',
      }
    })
}
