import { fromDate } from '@/utils/date'
import { today } from '@/utils/today'

const day = 86_400_000

/** `seconds` since the epoch as a chat shows them; the current time when absent. */
export function messageTime(seconds: number | undefined, now = today()) {
  const time = seconds ? seconds * 1000 : Date.now()
  const midnight = new Date(now).setHours(0, 0, 0, 0)
  if (time >= midnight) return fromDate(time, 'hh:mm')
  return fromDate(time, time >= midnight - day ? '昨天 hh:mm' : 'yyyy年MM月dd日 hh:mm')
}
