/** The customer's journey as the CRM tells it, by kind and day. */
import { formatDate, toTimestampMs } from '@/utils/date'

interface JourneyEvent {
  locusTime?: string
  locusTitle?: string
  locusDesc?: string
}
export interface JourneyGroup {
  locusType: number | string
  locusName?: string
  locus?: { dateStr: string; locus?: JourneyEvent[] }[]
}
export interface JourneyItem {
  date: string
  time: string
  action: string
  description: string
  /**
   * The sort key: the event's own time text, or the current time in milliseconds when it has none.
   * Both forms go through `toTimestampMs`.
   */
  datetime: string | number
  originalData: JourneyEvent
}

/** A time that is missing or unreadable counts as now. */
export const dayText = (time?: string) => formatDate(time, 'MM/DD') || formatDate(Date.now(), 'MM/DD')

/**
 * Picks the group of the active tab, drops days that have no list of events and sorts the events
 * within each day newest first. The days themselves keep the order in which they came.
 */
export function journeyDays(groups: readonly JourneyGroup[], activeJourneyTab: string) {
  // The type may be a number or a string while the tab is a string, so 1 has to match "1".
  const group = groups.find(({ locusType }) => String(locusType) === activeJourneyTab)
  return (group?.locus ?? [])
    .filter(({ locus }) => Array.isArray(locus))
    .map(({ dateStr, locus }) => ({
      dateStr,
      items: locus!
        .map((event): JourneyItem => ({
          date: dayText(event.locusTime),
          time: formatDate(event.locusTime, 'HH:mm'),
          action: event.locusTitle || '',
          description: event.locusDesc || '',
          datetime: event.locusTime || Date.now(),
          originalData: event,
        }))
        .sort((a, b) => toTimestampMs(b.datetime) - toTimestampMs(a.datetime)),
    }))
}
