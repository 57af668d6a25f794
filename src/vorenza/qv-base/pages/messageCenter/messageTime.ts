import { fromDate, toTimestampMs } from '@/utils/date'
import { today as startOfToday } from '@/utils/today'

const day = 86_400_000
const fiveMinutes = 300_000

/** The label above a message; empty when the next, older message is close to it or either time is missing. */
export function formatMessageTime(
  sendTime?: string | number,
  nextTime?: string | number,
  now = startOfToday(),
): string {
  const time = toTimestampMs(sendTime)
  const gap = time - toTimestampMs(nextTime)
  const today = new Date(now).setHours(0, 0, 0, 0)
  const isRecent = time > today - 7 * day && time < today + day
  if (!(gap > (isRecent ? fiveMinutes : day))) return ''
  if (!isRecent) return fromDate(time, 'MM月dd日')
  return fromDate(time, time >= today ? 'hh:mm' : time >= today - day ? '昨天 hh:mm' : '星期ww hh:mm')
}
