/*
 * Feeds five wheels that choose a time in half-hour steps within a range. `valuesAt` finds where
 * they stand for a given time, `columnsFor` lists what each may show, and `valuesAfterTurn`
 * adjusts the later wheels when one is turned. Each list depends on the values before it, so
 * values are settled from the year downwards.
 */
import dayjs, { type Dayjs, type OpUnitType } from 'dayjs'
import type { WheelOption } from './Wheels.vue'

export interface TimeRange {
  start: string | Dayjs
  end: string | Dayjs
}
/** Year, month, day, hour, minute. */
export type TimeValues = [number, number, number, string | number, string]

const upTo = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, at) => from + at)
/**
 * Gives a text below 10 and a number from 10 on. The hour list and `valuesAt` both use it, so
 * their values have the same type and can be matched.
 */
const hourText = (hour: number) => (hour < 10 ? `0${hour}` : hour)
const halves = ['00', '30']

/**
 * Widens both ends to the whole unit. If the range starts on 10 March at 14:20, March is offered
 * although its first day lies earlier; at 14 o'clock, "00" is not offered but "30" is.
 */
function isOffered(time: Dayjs, { start, end }: TimeRange, unit: OpUnitType) {
  const [first, last] = [dayjs(start), dayjs(end)]
  return !time.isBefore(first.startOf(unit)) && !time.isAfter(last.endOf(unit))
}

/** The five lists that `values` can stand in. */
function listsOf([year, month, day, hour]: readonly unknown[], range: TimeRange) {
  const at = (m = 1, d = 1, h = 0, minute = 0) => dayjs(new Date(Number(year), m - 1, d, h, minute))
  const [m, d, h] = [Number(month), Number(day), Number(hour)]
  return [
    upTo(dayjs(range.start).year(), dayjs(range.end).year()),
    upTo(1, 12).filter(one => isOffered(at(one), range, 'month')),
    upTo(1, at(m).daysInMonth()).filter(one => isOffered(at(m, one), range, 'day')),
    upTo(0, 23)
      .filter(one => isOffered(at(m, d, one), range, 'hour'))
      .map(hourText),
    halves.filter(one => isOffered(at(m, d, h, Number(one)), range, 'minute')),
  ] as [number[], number[], number[], (string | number)[], string[]]
}

/** Turning a wheel resets the wheels behind it. */
export function valuesAfterTurn(values: readonly unknown[], turned: number, range: TimeRange): TimeValues {
  const now = [...values]
  // Each list is built from `now` with the columns already reset. With a range from 10 March 2026
  // 14:20, turning the year to 2026 gives month 3, day 10, hour 14 and "30".
  for (let column = turned + 1; column < 5; column++) now[column] = listsOf(now, range)[column][0]
  return now as TimeValues
}

/** The half hour at which the wheels stand for a time; one outside the range moves to the nearest within it. */
export function valuesAt(time: string, range: TimeRange): TimeValues {
  const [first, last] = [dayjs(range.start), dayjs(range.end)]
  // An empty or unreadable time counts as the start of the range.
  const wanted = time && dayjs(time).isValid() ? dayjs(time) : first
  const held = wanted.isBefore(first) ? first : wanted.isAfter(last) ? last : wanted
  const whole = held.minute(held.minute() < 30 ? 0 : 30).second(0)
  // Rounding down can fall before the start: 14:20 becomes 14:00 and moves on to 14:30. Adding to
  // the moment also carries into the next hour or day, as 23:40 becomes 00:00.
  const within = whole.isBefore(first, 'minute') ? whole.add(30, 'minute') : whole
  return [
    within.year(),
    within.month() + 1,
    within.date(),
    hourText(within.hour()),
    halves[within.minute() < 30 ? 0 : 1],
  ]
}

const units = ['年', '月', '日', '时', '分']
export function columnsFor(values: readonly unknown[], range: TimeRange): WheelOption[][] {
  return listsOf(values, range).map((list, column) =>
    (list as unknown[]).map(value => ({ label: `${value}${units[column]}`, value })),
  )
}

/**
 * Month and day stay without a leading zero, as in "2026-3-9 08:30:00".
 */
export const timeText = ([year, month, day, hour, minute]: readonly unknown[]) =>
  `${year}-${month}-${day} ${hour}:${minute}:00`
