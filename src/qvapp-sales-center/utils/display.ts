/*
 * Formats numbers, times, avatars and page addresses for display, with a fixed fallback where a
 * value cannot be shown. Numbers pass through numberText, which signedText extends with a plus
 * sign. Times are converted to milliseconds first; momentLabel then joins the separate day and
 * clock labels.
 */
import dayjs from 'dayjs'
import type { StaffAvatar } from '@/api/staff-center-api'
import { pageUrl } from '@/platform/pages'
import { dayName, toTimestampMs } from '@/utils/date'
import { today } from '@/utils/today'
import { numberOrNull } from './checks'

export const staffPeriodOptions = [
  { value: 'LAST_7_DAYS', label: '近7天' },
  { value: 'LAST_30_DAYS', label: '近30天' },
  { value: 'LAST_90_DAYS', label: '近90天' },
  { value: 'ALL', label: '全部' },
]
export const defaultPeriod = 'LAST_30_DAYS'

export const staffRoute = (page: string, query: Record<string, unknown>) =>
  pageUrl(`/qvapp-sales-center/pages/staff/${page}/index`, query)

/**
 * A string is returned as it is; for an object the first non-empty address wins, in the order url,
 * fullUrl, path.
 */
export const avatarUrl = (avatar?: StaffAvatar) =>
  typeof avatar === 'string' ? avatar : avatar?.url || avatar?.fullUrl || avatar?.path || ''

/**
 * Rounds to at most two decimals without padding: 3.14159 gives '3.14' and 2.5 stays '2.5'.
 * Non-numeric input gives '--'.
 */
export function numberText(value: unknown): string {
  const number = numberOrNull(value)
  return number === null ? '--' : String(Math.round(number * 100) / 100)
}

/**
 * Negative numbers bring their own minus sign and zero gets none.
 */
export const signedText = (value: number) => `${value > 0 ? '+' : ''}${numberText(value)}`

/** "今天", "昨天" or "MM/DD"; `withYear` adds the year to dates of other years. */
export function dayLabel(time: unknown, { invalid = '--', withYear = true, now = today() } = {}) {
  return dayName(toTimestampMs(time), 'MM/DD', withYear ? 'YYYY/MM/DD' : 'MM/DD', now) || invalid
}

export function timeLabel(time: unknown) {
  const moment = dayjs(toTimestampMs(time))
  return moment.isValid() ? moment.format('HH:mm') : '--:--'
}

/**
 * An absent time gives an empty string, unlike an unreadable one, which shows the dashes of both
 * labels.
 */
export const momentLabel = (time: unknown) => (time ? `${dayLabel(time)} ${timeLabel(time)}` : '')

export const oneOffId = () => `${Date.now()}_${Math.random().toString(36).slice(2, 8)}`
