/** What customer cards say of phones, receptions, follow-ups and times. */
import { toTimestampMs } from './date'
import { durationText, durationWordings } from './duration'
import { dynamicTimeTypes, type DynamicTimeType } from './dynamicTime'
import { splitByKeyword, type TextSegment } from './highlight'
import { textOf } from './looseFields'

const grouped = /^([\d*]{3})([\d*]{4})([\d*]{4})$/

/** A mobile number in groups of 3, 4 and 4, masked or not; anything else as it is. */
export const customerPhoneText = (cusPhone: unknown) => textOf(cusPhone).replace(grouped, '$1 $2 $3')

/** The phone in pieces, the keyword marked at its first place unless the name already holds it. */
export const getCusPhone = (
  { cusName, cusPhone }: { cusName?: unknown; cusPhone?: unknown },
  keyword?: unknown,
): TextSegment[] => splitByKeyword([cusName, cusPhone], keyword)[1]

/** The same pieces with the gaps of `customerPhoneText`: who types "1381" finds "138 1". */
export function spacedPhone(segments: TextSegment[]): TextSegment[] {
  if (!grouped.test(segments.map(segment => segment.text).join(''))) return segments
  let at = 0
  return segments.map(segment => ({
    ...segment,
    text: [...segment.text].map(digit => ([3, 7].includes(at++) ? ` ${digit}` : digit)).join(''),
  }))
}

/** What the texts read of a customer's record. */
export interface ReceptionRecord {
  aivoicePropertyV2?: {
    interflow?: unknown
    audioDuration?: unknown
    noAudioReasonEnums?: unknown
    virtuallyAudioStatus?: string
  } | null
  lastVisit?: { specialVisit?: unknown; specialReason?: unknown } | null
}
export type ReceptionStatus =
  'audioing' | 'syncing' | 'specialVisit' | 'abnormalAudio' | 'nodata' | 'done' | false

const lengthOf = (value: unknown) => {
  const length = Number(value)
  return Number.isFinite(length) && length > 0 ? length : 0
}

/** How the last reception and its recording stand; false when nothing is known of it. */
export function getTimeStatus({ aivoicePropertyV2: facts, lastVisit }: ReceptionRecord): ReceptionStatus {
  const interflow = Number(facts?.interflow)
  if (!facts || Number.isNaN(interflow)) return false
  const state = interflow === 1 ? facts.virtuallyAudioStatus : undefined
  const missing = facts.noAudioReasonEnums ? 'abnormalAudio' : 'nodata'
  if (state === 'IN_SERVICE') return 'audioing'
  if (state === 'IN_SYNC') return 'syncing'
  if (lastVisit?.specialVisit === 1) return 'specialVisit'
  if (state === 'NO_AUDIO') return missing
  return lengthOf(facts.audioDuration) ? 'done' : missing
}

/** "46分钟", "无录音", "接待中"; `duration` in ms counts when the record has none. */
export function receptionStatusText(duration: unknown, record: ReceptionRecord): string {
  switch (getTimeStatus(record)) {
    case 'specialVisit':
      return `特殊来访：${textOf(record.lastVisit?.specialReason)}`
    case 'nodata':
      return '无录音'
    case 'audioing':
      return '接待中'
    case 'syncing':
      return '同步中'
  }
  const length = lengthOf(record.aivoicePropertyV2?.audioDuration) || lengthOf(duration)
  if (!length) return ''
  return durationText(length / 1000, ['', 'M分钟', 'S秒'], { hours: false })
}

/** How long ago something was, from two hours on: "距今5小时", "距今9天", "距今2年". */
export function formatFollowDistance(time: unknown, { now = Date.now() }: { now?: number } = {}): string {
  const hours = Math.floor((now - toTimestampMs(time)) / 1000) / 3600
  if (!(hours >= 2)) return ''
  const days = Math.floor(hours / 24)
  if (!days) return `距今${Math.floor(hours)}小时`
  return days < 365 ? `距今${days}天` : `距今${Math.floor(days / 365)}年`
}

interface DynamicTime {
  timeType?: unknown
  variable?: unknown
}

/** "过去7天" of a condition with a relative time; "" for any other. */
export function formatDynamicsTimeLabel(condition?: {
  dynamicsTime?: (DynamicTime & { item?: DynamicTime }) | null
}): string {
  const { item, timeType, variable } = condition?.dynamicsTime ?? {}
  const type = dynamicTimeTypes[(timeType || item?.timeType) as DynamicTimeType] as
    { label: string } | undefined
  if (!type) return ''
  const days = variable || item?.variable
  return days ? `${type.label}${textOf(days)}天` : type.label
}

const calls = [0, 3, 5]

/** What came of a clue's latest follow-up: "未接通", "2分5秒", "3条". */
export function clueFollowSummary(follow: {
  followMethod?: unknown
  connectedState?: unknown
  duration?: unknown
  messagesNumber?: unknown
}): string {
  if (!calls.includes(Number(follow.followMethod ?? NaN))) return `${Number(follow.messagesNumber) || 0}条`
  const state = Number(follow.connectedState ?? NaN)
  if (state === 0) return '未接通'
  if (state === 2 || state === -1) return '未知'
  const length = lengthOf(follow.duration)
  if (!length) return '录音丢失'
  if (length % 60_000 === 0) return `${length / 60_000}分钟`
  return durationText(length / 1000, durationWordings.spoken, { hours: false })
}
