import dayjs from 'dayjs'

const spans = { week: [0, 0, 6], mouth: [0, 1, 0], year: [1, 0, 0], today: [0, 0, 0] } as const
export type QuickRange = keyof typeof spans

/** First and last day of a `Timelist` chip, as "YYYY-MM-DD". */
export function quickRangeDays(key: QuickRange, today = dayjs()) {
  const [years, months, days] = spans[key]
  // `subtract` would stop at a month's end; a month before 31 March is 3 March here.
  const first = new Date(today.year() - years, today.month() - months, today.date() - days)
  return [dayjs(first), today].map(day => day.format('YYYY-MM-DD'))
}
