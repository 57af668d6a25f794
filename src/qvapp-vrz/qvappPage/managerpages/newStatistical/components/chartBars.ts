import dayjs from 'dayjs'
import { buildChartPoints, type StatChartPoint } from '../helpers/statFigures'
import { isAllDateSelected, type StatPeriod } from '../helpers/statPeriod'

/** The width of one bar's slot in px. The side seats put bar i in the middle at a scroll of i slots. */
export const slotWidth = 56

export const barAt = (scrollLeft: number, count: number) =>
  Math.max(0, Math.min(count - 1, Math.round(scrollLeft / slotWidth)))

/** Only the bars around an anchor are rendered. It follows the middle bar in steps, so most scroll events render nothing. */
const [reach, slack] = [12, 4]

export const barWindow = (anchor: number) => ({ from: Math.max(0, anchor - reach), to: anchor + reach + 1 })

export const nextAnchor = (anchor: number, middle: number) =>
  Math.abs(middle - anchor) < slack ? anchor : middle

/** One bar for "全部", else the points, else six empty days that end today. */
export function chartBars(list: StatChartPoint[], period: StatPeriod): StatChartPoint[] {
  if (isAllDateSelected(period)) {
    // On a new day the period ends later than the point that is still on show.
    const { startTime, endTime } = period
    const [point = { value: 0, startTime, endTime }] = list
    return [{ ...point, label: '全部' }]
  }
  if (list.length) return list
  const days = [5, 4, 3, 2, 1, 0].map(back => dayjs().subtract(back, 'day'))
  return buildChartPoints(days.map(day => ({ startTime: +day.startOf('day'), endTime: +day.endOf('day') })))
}
