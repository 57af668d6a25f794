import dayjs from 'dayjs'
import type { RecordingCutRequest } from '@/api/noteApi'

/** A person chooses minutes; the seconds of both ends stay. */
export const minuteFormat = 'YYYY/MM/DD HH:mm'
const secondsOf = (time: string) => dayjs(time).format('ss')

export interface CutTimes {
  /** To the minute. */
  startTime: string
  endTime: string
  /** The recording's own times, to the second. */
  startTimeBefore: string
  endTimeBefore: string
}

/** What to send; "same" when nothing has changed, "wrong" when nothing would be left. */
export function cutRequestOf(id: string, times: CutTimes): RecordingCutRequest | 'same' | 'wrong' {
  const { startTime, endTime, startTimeBefore, endTimeBefore } = times
  const before = [startTimeBefore, endTimeBefore].map(time => dayjs(time).format(minuteFormat))
  if (startTime === before[0] && endTime === before[1]) return 'same'
  if (!dayjs(startTime).isBefore(dayjs(endTime))) return 'wrong'
  const withSeconds = (time: string, seconds: string) =>
    `${dayjs(time).format('YYYY-MM-DD HH:mm')}:${secondsOf(seconds)}`
  return {
    id,
    endTime: withSeconds(endTime, endTimeBefore),
    startTime: withSeconds(startTime, startTimeBefore),
  }
}
