/** Dates and times as text. Server texts without a zone are local time; nothing here throws. */
import dayjs, { type Dayjs } from 'dayjs'
import { today } from './today'

export type DateValue = number | string | Date | null | undefined

export const DATE_FORMATS = {
  FULL_DATETIME: 'YYYY-MM-DD HH:mm:ss',
  DATE_ONLY: 'YYYY-MM-DD',
  DATE_SLASH: 'YYYY/MM/DD',
  DATE_CHINESE: 'YYYY年MM月DD日',
  MONTH_DAY: 'MM/DD',
  MONTH_DAY_CHINESE: 'MM月DD日',
  YEAR_MONTH: 'YYYY/MM',
  YEAR_MONTH_CHINESE: 'YYYY年MM月',
  TIME_ONLY: 'HH:mm:ss',
  TIME_SHORT: 'HH:mm',
  DURATION_HMS: 'HH:mm:ss',
  DURATION_MS: 'mm:ss',
  DATETIME_DOT: 'YYYY.MM.DD HH:mm',
  DATETIME_SLASH: 'YYYY/MM/DD HH:mm',
} as const

const weekdays = '日一二三四五六'
const dayLength = 86_400_000

export function twoDigits(value: unknown): string {
  const number = Number(value) || 0
  return number < 10 ? `0${number}` : String(number)
}

const isNumeric = (value: unknown) =>
  typeof value === 'number' ||
  (typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value)))

/** Seconds, milliseconds, dates and date texts as milliseconds; NaN for anything else. */
export function toTimestampMs(value: unknown): number {
  if (value === null || value === undefined || value === '') return NaN
  if (value instanceof Date) return value.getTime()
  if (isNumeric(value)) return Number(value) < 1e12 ? Number(value) * 1000 : Number(value)
  return typeof value === 'string' ? dayjs(value).valueOf() : NaN
}

/** Nothing for an empty value (0 included) and for what is no date. */
function dayOf(value: unknown): Dayjs | undefined {
  if (!value || value === '0') return undefined
  const day = dayjs(isNumeric(value) ? Number(value) : (value as DateValue))
  return day.isValid() ? day : undefined
}

export const formatDate = (value: DateValue, format: string = DATE_FORMATS.FULL_DATETIME) =>
  dayOf(value)?.format(format) ?? ''

export const formatDateTime = (value: DateValue, format: string = DATE_FORMATS.DATETIME_DOT) =>
  formatDate(value, format)

/** The phone's local time without a zone, "2025-03-05T14:00:00". */
export const formatLocalDateTime = (moment: DateValue = Date.now()) =>
  formatDate(moment, 'YYYY-MM-DDTHH:mm:ss')

const fill = (format: string, values: Record<string, string | number>) =>
  Object.entries(values).reduce((text, [token, value]) => text.replace(token, () => String(value)), format)

/**
 * A time in ms written into a pattern of yyyy, MM, dd, ww (weekday), hh, mm and ss, each replaced once.
 * With `asDuration` the time is a length, counted in years, months and days of this year and month.
 */
export function fromDate(time: unknown = 0, format = 'yyyy-MM-dd ww hh:mm:ss', asDuration = false): string {
  const ms = time instanceof Date ? time.getTime() : Number(time)
  if (!Number.isFinite(ms)) return ''
  if (asDuration) return fromLength(ms, format)
  const date = new Date(ms)
  return fill(format, {
    yyyy: String(date.getFullYear()).padStart(4, '0'),
    MM: twoDigits(date.getMonth() + 1),
    dd: twoDigits(date.getDate()),
    ww: weekdays[date.getDay()],
    hh: twoDigits(date.getHours()),
    mm: twoDigits(date.getMinutes()),
    ss: twoDigits(date.getSeconds()),
  })
}

function fromLength(ms: number, format: string) {
  const now = dayjs()
  const monthDays = now.daysInMonth()
  const yearDays = now.endOf('year').diff(now.startOf('year'), 'day') + 1
  return fill(format, {
    yyyy: Math.floor(ms / (dayLength * yearDays)),
    MM: twoDigits(Math.floor(ms / (dayLength * monthDays)) % 12),
    dd: twoDigits(Math.floor(ms / dayLength) % monthDays),
    hh: twoDigits(Math.floor(ms / 3_600_000) % 24),
    mm: twoDigits(Math.floor(ms / 60_000) % 60),
    ss: twoDigits(Math.floor(ms / 1000) % 60),
  })
}

/** Calendar days from the value's day to today; negative for a future day. */
const daysAgo = (day: Dayjs, now = today()) => dayjs(now).startOf('day').diff(day.startOf('day'), 'day')

/** "今天", "昨天", else the date in the format; days of other years may have their own. */
export function dayName(value: DateValue, format: string, otherYear = format, now = today()): string {
  const day = dayOf(value)
  if (!day) return ''
  return (
    ['今天', '昨天'][daysAgo(day, now)] ?? day.format(day.isSame(dayjs(now), 'year') ? format : otherYear)
  )
}

/**
 * "今天 09:30", "昨天 09:30", else "03/05 09:30"; `checkSameYear` writes the year of other years.
 * A text that names no day of a certain year, such as "3天前", stays as it is.
 */
export function formatRecentTime(
  value: DateValue,
  { appendTime = true, checkSameYear = false }: { appendTime?: boolean; checkSameYear?: boolean } = {},
): string {
  const day = dayOf(value)
  if (typeof value === 'string' && !isNumeric(value) && !(day && /\d{4}/.test(value))) return value.trim()
  if (!day) return ''
  const label = dayName(value, 'MM/DD', checkSameYear ? 'YYYY/MM/DD' : 'MM/DD')
  return appendTime ? `${label} ${day.format('HH:mm')}` : label
}

/** When something changed: "09:30", "昨天 09:30", "5天前 09:30", "03-05 09:30". */
export function formatUpdateTime(value: DateValue): string {
  const day = dayOf(value)
  if (!day) return ''
  const time = day.format('HH:mm')
  const days = daysAgo(day)
  if (days === 0) return time
  if (days > 0 && days <= 7) return `${['昨天', '前天'][days - 1] ?? `${days}天前`} ${time}`
  return day.format(day.year() === dayjs(today()).year() ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
}

/** The time passed since then, "01:02:05". */
export function formatTimeSince(value: DateValue): string {
  const seconds = Math.max(0, Math.floor((Date.now() - (dayOf(value)?.valueOf() ?? Date.now())) / 1000))
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits).join(':')
}

/** "今天 09:30-10:15"; the end names its day when it is another one. */
export function formatTimeRange({
  startTime,
  endTime,
}: {
  startTime?: DateValue
  endTime?: DateValue
}): string {
  const [start, end] = [dayOf(startTime), dayOf(endTime)]
  const isSameDay = start && end?.isSame(start, 'day')
  return `${formatRecentTime(startTime)}-${end?.format(isSameDay ? 'HH:mm' : 'M.D HH:mm') ?? ''}`
}

/** "昨天 14:00-15:30", "3月3日 14:00-15:30". */
export function formatDayTimeRange(startTime: DateValue, endTime?: DateValue): string {
  const start = dayOf(startTime)
  if (!start) return '-'
  return `${dayName(startTime, 'M月D日', 'YYYY年M月D日')} ${start.format('HH:mm')}-${dayOf(endTime)?.format('HH:mm') ?? '-'}`
}
