/*
 * Does the arithmetic of a date and time picker made of number columns. A value comes in through
 * `correctValue`, which brings it within the bounds; `getRanges` then tells how far each column
 * reaches and `partsOf` what it shows. `valueOfParts` turns the columns' numbers back into a
 * value. Values are ms, except in `time` mode, where they are "HH:mm" texts and only the hour and
 * minute bounds count.
 */
import dayjs from 'dayjs'
import { logNote } from '@/platform/log'

export type DatetimeMode = 'datetime' | 'date' | 'year-month' | 'time'
export type ColumnType = 'year' | 'month' | 'day' | 'hour' | 'minute'
export interface Bounds {
  minDate: number
  maxDate: number
  minHour: number
  maxHour: number
  minMinute: number
  maxMinute: number
}
export interface ColumnRange {
  type: ColumnType
  range: [number, number]
}

const twoDigits = (value: number | string) => String(value).padStart(2, '0')
/**
 * Should the bounds cross, `high` wins.
 */
const hold = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)
/**
 * The order is shared: `partsOf` writes the numbers in it and `valueOfParts` reads them by
 * position. The shorter date modes are beginnings of `datetime`, so a missing column is always at
 * the end.
 */
const columnsOf: Record<DatetimeMode, ColumnType[]> = {
  datetime: ['year', 'month', 'day', 'hour', 'minute'],
  date: ['year', 'month', 'day'],
  'year-month': ['year', 'month'],
  time: ['hour', 'minute'],
}

/** What comes in, as a moment (or "HH:mm") within the bounds; what is none counts as now. `undefined`: refused. */
export function correctValue(
  value: unknown,
  mode: DatetimeMode,
  bounds: Bounds,
): number | string | undefined {
  if (mode === 'time') {
    // An empty time starts at the lower bounds, not at the present time.
    if (!value) return `${twoDigits(bounds.minHour)}:${twoDigits(bounds.minMinute)}`
    const text = String(value)
    if (!text.includes(':')) {
      logNote('time is not HH:mm', value)
      return undefined
    }
    // A part that is no number counts as 0 before it is held. With full-day bounds, "25:7" becomes
    // "23:07".
    const [hour, minute] = text.split(':').map(part => parseInt(part, 10) || 0)
    return `${twoDigits(hold(hour, bounds.minHour, bounds.maxHour))}:${twoDigits(hold(minute, bounds.minMinute, bounds.maxMinute))}`
  }
  // Values of other types read as 0 and unreadable texts as NaN; both are falsy and give way to
  // now, which is then held within the bounds too.
  const read =
    typeof value === 'number' ? value : typeof value === 'string' && value ? dayjs(value).valueOf() : 0
  return hold(read || Date.now(), bounds.minDate, bounds.maxDate)
}

/** How far each column reaches at one end of the bounds, while the value lies at that end. */
function getBoundary(type: 'min' | 'max', value: number, bounds: Bounds): Record<ColumnType, number> {
  const now = dayjs(value)
  const end = dayjs(type === 'min' ? bounds.minDate : bounds.maxDate)
  // The last day comes from the value's own month, so the day column ends at 28 or 29 in February.
  const reach =
    type === 'min'
      ? { year: end.year(), month: 1, day: 1, hour: 0, minute: 0 }
      : { year: end.year(), month: 12, day: now.daysInMonth(), hour: 23, minute: 59 }
  // A bound limits a column only while all larger units equal those of the bound. With a maximum
  // of 10 March 15:20, a value on 4 March gets month 3 and day 10 as limits, but hours up to 23
  // and minutes up to 59.
  if (now.year() !== end.year()) return reach
  reach.month = end.month() + 1
  if (now.month() !== end.month()) return reach
  reach.day = end.date()
  if (now.date() !== end.date()) return reach
  reach.hour = end.hour()
  if (now.hour() === end.hour()) reach.minute = end.minute()
  return reach
}

/**
 * The limits depend on the value, so they have to be computed again whenever a column changes it.
 */
export function getRanges(value: number | string, mode: DatetimeMode, bounds: Bounds): ColumnRange[] {
  if (mode === 'time')
    return [
      { type: 'hour', range: [bounds.minHour, bounds.maxHour] },
      { type: 'minute', range: [bounds.minMinute, bounds.maxMinute] },
    ]
  const low = getBoundary('min', Number(value), bounds)
  const high = getBoundary('max', Number(value), bounds)
  return columnsOf[mode].map(type => ({ type, range: [low[type], high[type]] }))
}

/** The numbers that the columns show for a value. */
export function partsOf(value: number | string, mode: DatetimeMode): number[] {
  if (mode === 'time') return String(value).split(':').map(Number)
  const at = dayjs(value)
  const parts = {
    year: at.year(),
    month: at.month() + 1,
    day: at.date(),
    hour: at.hour(),
    minute: at.minute(),
  }
  return columnsOf[mode].map(type => parts[type])
}

/** The value that the columns' numbers stand for; a day that its month lacks becomes the last one. */
export function valueOfParts(parts: readonly number[], mode: DatetimeMode): number | string {
  if (mode === 'time') return parts.map(twoDigits).join(':')
  const [year, month, day = 1, hour = 0, minute = 0] = parts
  // `month` counts from 1 while `Date` counts from 0, so this names day 0 of the following month,
  // which is the last day of the wanted one. The parts 2026, 2, 31 thus give 28 February.
  const last = new Date(year, month, 0).getDate()
  return new Date(year, month - 1, Math.min(day, last), hour, minute).getTime()
}

export const partText = (type: ColumnType, value: number) =>
  type === 'year' ? String(value) : twoDigits(value)
