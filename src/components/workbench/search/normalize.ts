/** Recording hits with the texts that cards show, and the query of the customer search. */
import type { CustomerListQuery } from '@/api/customerApi'
import type { NoteHit } from '@/api/searchApi'
import { listOf } from '@/qv-base/http/dataOf'
import { shorten } from '@/utils/cutText'
import { formatRecentTime, formatTimeRange } from '@/utils/date'
import { formatDurationText } from '@/utils/duration'
import { isEmpty, numberOf } from '@/utils/looseFields'
import { audioStatusText, recordingFlagLabels } from '@/utils/recordingLabels'

export const buildCustomerSearchParams = (keyword: string, { page, size }: { page: number; size: number }) =>
  ({ page, size, key: keyword, type: 'ALL' }) satisfies CustomerListQuery

/**
 * A hit after normalizeRecording, with defaults in place of what the server left out, so that
 * cards need no fallbacks of their own.
 */
export interface RecordingHit extends NoteHit {
  id: string
  audioStatus: number
  audioStatusText: string
  hasValid: number
  hasValidText: string
  customerCusNum: string
  displayAccount: string
  customerNameDisplay: string
  customerDisplay: string
  startTimeText: string
  timeRangeText: string
  durationText: string
  warningText: string
  hasBindVisitGroup: boolean
}

/**
 * Takes the first value that isn't empty, in the order given, and the default if there is none.
 */
const firstNumber = (otherwise: number, ...values: unknown[]) =>
  numberOf(values.find(value => !isEmpty(value)) ?? otherwise)

/**
 * 13800000001 becomes 138****0001. Below seven characters the first three and the last four would
 * overlap, so a short number stays as it is, and an empty one stays empty, which displayAccount
 * relies on.
 */
const maskedPhone = (phone: string) =>
  phone.length < 7 ? phone : `${phone.slice(0, 3)}****${phone.slice(-4)}`

/** Three characters, and a sign that there are more. */
export const shortName = (name: unknown, longest = 3) => shorten(String(name ?? '').trim(), longest)

/**
 * Builds a new object and leaves the given hit alone. A text that the server sends wins over the
 * one worked out here. The spread has to come first, or the raw fields would overwrite the
 * completed ones.
 */
export function normalizeRecording(recording: NoteHit): RecordingHit {
  const visitCustomerList = listOf(recording.visitCustomerList)
  const [first] = visitCustomerList
  // The status field counts only when audioStatus is empty; without either, the status is 0. A
  // missing hasValid counts as 1.
  const audioStatus = firstNumber(0, recording.audioStatus, recording.status)
  const hasValid = firstNumber(1, recording.hasValid)
  // The recording's own customer goes before the first visitor. An empty text falls through as
  // well, which ?? would not allow.
  const customerName = recording.customerName || first?.name || ''
  const customerPhone = recording.customerPhone || first?.phone || ''
  const customerCusNum = recording.cusNum || recording.customer?.cusNum || ''
  // The masked phone goes before the customer number. With neither, the account is empty, and
  // customerDisplay leaves out its brackets.
  const displayAccount = maskedPhone(String(customerPhone)) || String(customerCusNum)
  const customerNameDisplay = shortName(customerName) || '待匹配客户'
  return {
    ...recording,
    id: String(recording.id || recording.audioId || ''),
    audioStatus,
    audioStatusText: recording.audioStatusText || audioStatusText[audioStatus] || '未知状态',
    hasValid,
    hasValidText: recording.hasValidText || recordingFlagLabels.validity[hasValid] || '录音状态未知',
    userList: listOf(recording.userList),
    visitCustomerList,
    customerName,
    customerPhone,
    customerCusNum,
    displayAccount,
    customerNameDisplay,
    startTimeText: recording.startTimeText || formatRecentTime(recording.startTime),
    timeRangeText: recording.timeRangeText || (recording.startTime ? formatTimeRange(recording) : ''),
    durationText: recording.durationText || formatDurationText(recording.duration),
    warningText: recording.warningText || (Number(recording.warnCount) > 0 ? '风控预警' : ''),
    customerDisplay:
      recording.customerDisplay || customerNameDisplay + (displayAccount && `（${displayAccount}）`),
    hasBindVisitGroup: Boolean(recording.hasBindVisitGroup),
  }
}

/** Anything but a list answer passes unchanged. */
export function normalizeRecordingSearchPage<T extends { data?: any } | undefined>(answer: T): T {
  // Without a content array the same object is returned. Otherwise the answer and its data are
  // copied and just the content is replaced, so totals and other fields survive.
  const content = answer?.data?.content
  if (!Array.isArray(content)) return answer
  return { ...answer, data: { ...answer!.data, content: content.map(normalizeRecording) } } as T
}
