/*
 * Builds the periods behind the date chips and derives their request code and their text. The
 * chip's position identifies a period, and `positionOf` settles it for the others: what is not 0
 * to 7 counts as 7, the custom range.
 */
import dayjs from 'dayjs'
import { chipRange, type DateChipRange, periodChips } from '@/components/picker/periodChips'

/** Two chips share one code, so a period is told by `selectDateIndex`, the position of its chip. */
export interface StatPeriod extends DateChipRange {
  selectDateIndex: number
}

export const customPosition = 7

/**
 * Digits as text pass too, as they come from a page's query.
 */
export const isPosition = (value: unknown) => /^[0-7]$/.test(String(value))

export const positionOf = (period?: Partial<StatPeriod>) =>
  isPosition(period?.selectDateIndex) ? Number(period!.selectDateIndex) : customPosition

export const todayPeriod = (): StatPeriod => ({ ...chipRange(periodChips[1], [dayjs()]), selectDateIndex: 1 })

export const wholePeriod = (): StatPeriod => ({
  ...chipRange(periodChips[0], [dayjs('2010-01-01'), dayjs()]),
  selectDateIndex: 0,
})

/**
 * Listed by chip position: 1 and 2 are both days, 4 and 5 both months.
 */
export const periodTypeOf = (period: StatPeriod) =>
  ['ALL', 'DAY', 'DAY', 'WEEK', 'MONTH', 'MONTH', 'YEAR', 'CUSTOM'][positionOf(period)]

export const isAllDateSelected = (period?: StatPeriod) => positionOf(period) === 0

export function periodText({ startTime, endTime }: StatPeriod): string {
  const [first, last] = [startTime, endTime].map(time => dayjs(time).format('YYYY.MM.DD'))
  return first === last ? first : `${first} - ${last}`
}
