import dayjs, { type Dayjs } from 'dayjs'

export const dayFormat = 'YYYY-MM-DD'
export const dayText = (time: unknown): string => {
  const day = time === '' || time === null || time === undefined ? undefined : dayjs(time as string)
  return day?.isValid() ? day.format(dayFormat) : ''
}

const names = ['日', '一', '二', '三', '四', '五', '六']
/** 1: weeks begin on Monday, 0: on Sunday. */
export const weekNames = (firstDay: 0 | 1) => [...names.slice(firstDay), ...names.slice(0, firstDay)]

/** The days of a month, after as many blanks as its first one stands behind the week's beginning. */
export function monthCells(month: Dayjs, firstDay: 0 | 1): (string | undefined)[] {
  const first = month.startOf('month')
  const blanks = Array<undefined>((first.day() - firstDay + 7) % 7).fill(undefined)
  const start = first.format('YYYY-MM-')
  return [
    ...blanks,
    ...Array.from({ length: month.daysInMonth() }, (_, at) => start + String(at + 1).padStart(2, '0')),
  ]
}

/** Day texts compare as texts. An empty bound is none. */
export const isWithin = (day: string, start: string, end: string) =>
  (!start || day >= start) && (!end || day <= end)

export interface DayRange {
  before: string
  after: string
}

/** The first tap sets one end, the second the other, the third begins anew. */
export function rangeAfterTap({ before, after }: DayRange, day: string): DayRange {
  if (!before || after) return { before: day, after: '' }
  return day < before ? { before: day, after: before } : { before, after: day }
}

export function daysBetween({ before, after }: DayRange): string[] {
  const days: string[] = []
  for (let day = dayjs(before); before && day.format(dayFormat) <= (after || before); day = day.add(1, 'day'))
    days.push(day.format(dayFormat))
  return days
}

/** What may be chosen beside a start: at most `years` away, and within the bounds. */
export function boundsAround(start: string, years: number, bounds: { start: string; end: string }) {
  const low = dayjs(start).subtract(years, 'year').format(dayFormat)
  const high = dayjs(start).add(years, 'year').format(dayFormat)
  return {
    start: bounds.start > low ? bounds.start : low,
    end: bounds.end && bounds.end < high ? bounds.end : high,
  }
}
