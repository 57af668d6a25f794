import dayjs from 'dayjs'

const spans = { week: [6, 'day'], mouth: [1, 'month'], year: [1, 'year'], today: [0, 'day'] } as const
export type QuickRange = keyof typeof spans

/** First and last day of a `Timelist` chip, as "YYYY-MM-DD". */
export function quickRangeDays(key: QuickRange, today = dayjs()) {
  const [count, unit] = spans[key]
  return [today.subtract(count, unit), today].map(day => day.format('YYYY-MM-DD'))
}
