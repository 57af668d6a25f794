/*
 * Turns a stored rule, such as the last 7 days, into a start and an end text counted from a given
 * day. `localTimeRange` looks the rule up, lets its `days` function pick the first and the last
 * day, and widens both to whole days. The rules may use `around` and `weekOf`, which stand below
 * them, because they call them only when a range is asked for.
 */
import dayjs, { type Dayjs, type OpUnitType } from 'dayjs'

/** Relative times that a condition keeps as a rule: by its `timeType` a label and the days it stands for. */
const rules = {
  LAST: { label: '过去', days: (today: Dayjs, count: number) => [today.subtract(count - 1, 'day'), today] },
  FUTURE: { label: '未来', days: (today: Dayjs, count: number) => [today, today.add(count - 1, 'day')] },
  TODAY: { label: '今天', days: (today: Dayjs) => [today, today] },
  YESTERDAY: { label: '昨天', days: (today: Dayjs) => around(today.subtract(1, 'day'), 'day') },
  TOMORROW: { label: '明天', days: (today: Dayjs) => around(today.add(1, 'day'), 'day') },
  THISWEEK: { label: '本周', days: (today: Dayjs) => weekOf(today) },
  LASTWEEK: { label: '上周', days: (today: Dayjs) => weekOf(today.subtract(7, 'day')) },
  NEXTWEEK: { label: '下周', days: (today: Dayjs) => weekOf(today.add(7, 'day')) },
  THISMONTH: { label: '本月', days: (today: Dayjs) => around(today, 'month') },
  LASTMONTH: { label: '上月', days: (today: Dayjs) => around(today.subtract(1, 'month'), 'month') },
  NEXTMONTH: { label: '下月', days: (today: Dayjs) => around(today.add(1, 'month'), 'month') },
} satisfies Record<string, { label: string; days(today: Dayjs, count: number): Dayjs[] }>

export type DynamicTimeType = keyof typeof rules

const around = (day: Dayjs, unit: OpUnitType) => [day.startOf(unit), day.endOf(unit)]

/** Monday to Sunday. */
export function weekOf(day: Dayjs): Dayjs[] {
  // `day()` is 0 on a Sunday, so (0 + 6) % 7 goes back 6 days; on a Monday it is 0.
  const monday = day.subtract((day.day() + 6) % 7, 'day')
  // Both keep the time of day of `day`; `localTimeRange` sets midnight and the last second.
  return [monday, monday.add(6, 'day')]
}

export const dynamicTimeTypes = Object.fromEntries(
  Object.entries(rules).map(([value, { label }]) => [value, { label, value }]),
) as Record<DynamicTimeType, { label: string; value: DynamicTimeType }>

/** The days a relative time stands for today, as date-time texts; nothing for an unknown type. */
export function localTimeRange(timeType: unknown, count = 1, today = dayjs()): [string, string] | undefined {
  // `LAST` stands in for all rules as its `days` takes the count too; the others ignore that
  // argument.
  const rule = rules[timeType as DynamicTimeType] as (typeof rules)['LAST'] | undefined
  if (!rule) return undefined
  // NaN and 0 become 1, 2.9 becomes 2 and -3 becomes 1, so a range never ends before it starts.
  const [start, end] = rule.days(today, Math.max(1, Math.floor(count) || 1))
  return [start.startOf('day').format('YYYY-MM-DD HH:mm:ss'), end.endOf('day').format('YYYY-MM-DD HH:mm:ss')]
}
