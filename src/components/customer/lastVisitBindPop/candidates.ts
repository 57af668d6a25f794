import dayjs from 'dayjs'
import { DATE_FORMATS, toTimestampMs } from '@/utils/date'

/** A recording that may be bound to a visit. */
export interface CandidateAudio {
  id: string
  name?: string
  fileId?: { name?: string } | null
  hasValid?: number
  /** Visits that it is bound to already. */
  otherVisitCount?: number
  startTime?: string
  endTime?: string
  duration?: number
  user?: { avatar?: { url?: string } | null } | null
}

/** The day of the visit with one day on either side; without a visit time, the last three days. */
export function candidateWindow(visitTime?: string, now = Date.now()) {
  const visited = toTimestampMs(visitTime)
  const middle = visited ? dayjs(visited) : dayjs(now).subtract(1, 'day')
  return {
    startTime: middle.subtract(1, 'day').startOf('day').format(DATE_FORMATS.FULL_DATETIME),
    endTime: middle.add(1, 'day').endOf('day').format(DATE_FORMATS.FULL_DATETIME),
  }
}
