import dayjs from 'dayjs'

export interface CalendarOption {
  /** "yyyy/mm/dd"; without one the days come as ms. */
  formatter?: string
  minDate?: string | number
  maxDate?: string | number
  /** 1: one day, 2: a range. */
  dateNum?: number
  /** Least distance in days between the two ends; 0: none. */
  minRange?: number
  /** Once the first end is chosen, days further away than this are disabled. */
  maxRange?: number
  isShowClear?: boolean
}

const day = 86_400_000
const halfYear = 183 * day
const dashes = (value: unknown) => (typeof value === 'string' ? value.replace(/-/g, '/') : value)

export const startOfDay = (time: unknown) =>
  dayjs(dashes(time) as string)
    .startOf('day')
    .valueOf()

function boundOf(value: unknown, otherwise: number) {
  const time = value ? dayjs(dashes(value) as string) : undefined
  return time?.isValid() ? time.valueOf() : otherwise
}

export const boundsOf = ({ minDate, maxDate }: CalendarOption, now = Date.now()) => ({
  minDate: boundOf(minDate, now - halfYear),
  maxDate: boundOf(maxDate, now + halfYear),
})

/** The first day of every month between the two, both included. */
export function monthsBetween(minDate: number, maxDate: number): number[] {
  const months: number[] = []
  for (let month = dayjs(minDate).startOf('month'); month.valueOf() <= maxDate; month = month.add(1, 'month'))
    months.push(month.valueOf())
  return months
}

/** The chosen days after a tap, as local midnights; a text says why nothing changes. */
export function daysAfterTap(
  chosen: readonly number[],
  tapped: number,
  option: CalendarOption,
): number[] | string {
  if (option.dateNum === 1 || chosen.length !== 1 || tapped < chosen[0]) return [tapped]
  const { minRange = 0 } = option
  // A day of the change to summer time is an hour short.
  if (minRange > 0 && dayjs(tapped).diff(chosen[0], 'day', true) < minRange - 0.1)
    return `选择间隔时间必须大于${minRange}天`
  return [chosen[0], tapped]
}

export function resultOf(days: readonly number[], formatter = ''): (string | number)[] {
  if (!formatter) return [...days]
  const pattern = formatter.replace('yyyy', 'YYYY').replace('mm', 'MM').replace('dd', 'DD')
  return days.map(time => dayjs(time).format(pattern))
}
