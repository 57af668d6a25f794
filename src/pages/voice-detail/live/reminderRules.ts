/*
 * Pure rules that turn a reminder's text, analysis status and times into what is shown. They keep
 * no state, and the caller passes in the present time, so an age is only as fresh as its last
 * call.
 */
import type { RealTimeMoment } from '@/api/realTimeApi'
import { DATE_FORMATS, formatDate, toTimestampMs } from '@/utils/date'

export type ReminderView = 'text' | 'failed' | 'analysing' | 'nothing'

/** A text stays on show whatever its analysis does next. */
export function reminderView(text: string | undefined, status: number | null | undefined): ReminderView {
  if (text) return 'text'
  if (status === -1) return 'failed'
  // A status that is not known yet counts as still analysing; another number without text, such as
  // 2, shows nothing.
  return status === 0 || status === 1 || status === null || status === undefined ? 'analysing' : 'nothing'
}

export function ageText(updateTime: string | undefined, now: number): string {
  const time = toTimestampMs(updateTime)
  if (!Number.isFinite(time)) return ''
  // An update time ahead of `now` gives negative minutes and still reads 刚刚. Both divisions round
  // down: 1439 minutes are 23 hours, 1440 are one day.
  const minutes = Math.floor((now - time) / 60_000)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes}分钟前`
  return minutes < 1440 ? `${Math.floor(minutes / 60)}小时前` : `${Math.floor(minutes / 1440)}天前`
}

const clock = (time: string) => formatDate(time, DATE_FORMATS.TIME_ONLY)
export const momentText = ({ startTime, endTime }: RealTimeMoment) =>
  `${clock(startTime)} - ${clock(endTime)}`
