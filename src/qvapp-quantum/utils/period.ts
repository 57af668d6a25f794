/** The ranges of the date tabs. All dates are "YYYY-MM-DD" and lie between `minDate` and today. */
import dayjs, { type Dayjs } from 'dayjs'

export type DateRange = [string, string]
export interface DateTab {
  label: string
  id: string
}

export interface DateRangeChange {
  fieldCode: string
  allTypeFieldCode: string[]
  date: DateRange
  type: DateTab
  /** Nothing was chosen: a new day has moved the dates, and what is on show is renewed in place. */
  isNewDay?: boolean
  /** The remaining fields come only with a change of the time field. */
  prevFieldCode?: string
  prevFieldLabel?: string
  shouldClearPrev?: boolean
  prevFieldDate?: string[]
}

export interface BoardTimeParams {
  /** The tab's id; requests send its word from `dateTypeWords`. */
  dateType: string
  timeType: string
  startTime: string
  endTime: string
}

export const tabLists: DateTab[] = ['日', '周', '月', '年', '总'].map((label, id) => ({ label, id: `${id}` }))
export const minDate = '2022-01-01'

export const dateText = (date: Dayjs = dayjs()) => date.format('YYYY-MM-DD')
const read = (text: string) => dayjs(String(text).slice(0, 10).replaceAll('/', '-'))

function clipped(start: Dayjs, end: Dayjs, today: string): DateRange {
  const clip = (date: string) => (date < minDate ? minDate : date > today ? today : date)
  return [clip(dateText(start)), clip(dateText(end))]
}

/** The range that a tab opens with: from `pdate` when it holds dates, else the tab's default. */
export function rangeOf(tab: string, pdate: readonly string[], today: string): DateRange {
  const now = dayjs(today)
  const start = read(pdate[0])
  if (!start.isValid()) {
    const monday = now.subtract((now.day() + 6) % 7, 'day')
    const first = [now.subtract(6, 'day'), monday, now.startOf('month'), now.startOf('year'), dayjs(minDate)]
    return clipped(first[Number(tab)] ?? now, now, today)
  }
  if (tab === '4') return [dateText(start), today]
  // The first week is cut short by `minDate`, and still ends on its Sunday.
  if (tab === '1' && dateText(start) === minDate) return clipped(start, start.day(7), today)
  if (tab === '1') return clipped(start, start.add(6, 'day'), today)
  if (tab === '2' || tab === '3') return clipped(start, start.endOf(tab === '2' ? 'month' : 'year'), today)
  return [dateText(start), dateText(read(pdate[1]).isValid() ? read(pdate[1]) : start)]
}

/** The week, month or year before (-1) or after (1) the range. */
export function stepRange(tab: string, [start, end]: DateRange, step: 1 | -1, today: string): DateRange {
  if (tab === '1') {
    const first = step < 0 ? dayjs(start).subtract(7, 'day') : dayjs(end).add(1, 'day')
    return clipped(first, first.add(6, 'day'), today)
  }
  const unit = tab === '2' ? 'month' : 'year'
  const first = dayjs(start).startOf(unit).add(step, unit)
  return clipped(first, first.endOf(unit), today)
}

export function rangeLabel(tab: string, [start, end]: DateRange, today: string): string {
  if (tab === '2') return dayjs(start).format('YYYY年MM月')
  if (tab === '3') return dayjs(start).format('YYYY年')
  if (tab === '4') return `${start.slice(0, 4)}年至${end.slice(0, 4)}年`
  if (tab === '0' && start === end) {
    if (start === today) return '今日'
    if (start === dateText(dayjs(today).subtract(1, 'day'))) return '昨日'
  }
  return [start, end].map(date => dayjs(date).format('MM月DD日')).join('至')
}

/**
 * A stored tab and range as the selector will show them, so that label and figures agree. A tab stays only with the
 * range that it showed on the day of storing; a week, month or year that was running then has grown since. What was
 * "today" on that day is today's date now.
 */
export function alignPeriod(tab: string, pdate: readonly string[], today: string, storedOn = today) {
  const range = rangeOf('0', pdate, today)
  const isStored = (other: DateRange) => other.join() === range.join()
  if (tab === '0' && isStored([storedOn, storedOn])) return { tab, range: [today, today] as DateRange }
  const shownOn = (day: string) => rangeOf(tab, tab === '4' ? [] : pdate, day)
  if (isStored(shownOn(storedOn))) return { tab, range: shownOn(today) }
  return { tab: isStored([minDate, today]) ? '4' : '0', range }
}
