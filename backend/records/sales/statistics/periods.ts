import dayjs from 'dayjs'
import { msOf, stamp, stretchBefore } from '../../../world/time'
import type { Fact } from './facts'

/** Milliseconds, both ends included. */
export interface Period {
  startTime: number
  endTime: number
}
export type CycleUnit = 'day' | 'week' | 'month' | 'year'

const timeOf = (value: unknown) => Number(value) || (typeof value === 'string' && msOf(value)) || 0

/** Reads `startTime` and `endTime` as milliseconds or date texts; a missing end leaves the period open. */
export const periodOf = (query: { startTime?: unknown; endTime?: unknown } = {}): Period => ({
  startTime: timeOf(query.startTime),
  endTime: timeOf(query.endTime) || dayjs().endOf('day').valueOf(),
})

export function within<T extends Pick<Fact, 'time'>>(rows: T[], { startTime, endTime }: Period): T[] {
  const [from, to] = [stamp(startTime), stamp(endTime)]
  return rows.filter(({ time }) => time >= from && time <= to)
}

/** The period with which this one is compared, if the history reaches back to it. */
export function previousOf({ startTime, endTime }: Period): Period | undefined {
  const before = stretchBefore(startTime, endTime + 1)
  return before && { startTime: before.from, endTime: before.to - 1 }
}

/** The period itself, preceded by whole days, weeks, months or years: `count` in all, oldest first. */
export function cyclesUpTo(period: Period, unit: CycleUnit, count: number): Period[] {
  const startOf = (back: number) => dayjs(period.startTime).subtract(back, unit).valueOf()
  const earlier = Array.from({ length: count - 1 }, (_, at) => count - 1 - at)
  return [...earlier.map(back => ({ startTime: startOf(back), endTime: startOf(back - 1) - 1 })), period]
}

/** The rows of each cycle, in one pass. The cycles must be in order and must not overlap. */
export function byCycle(rows: Fact[], cycles: Period[]): Fact[][] {
  const bounds = cycles.map(one => [stamp(one.startTime), stamp(one.endTime)])
  const groups = cycles.map((): Fact[] => [])
  for (const row of rows) {
    let [low, high] = [0, bounds.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (bounds[middle][1] < row.time) low = middle + 1
      else high = middle
    }
    if (bounds[low] && bounds[low][0] <= row.time) groups[low].push(row)
  }
  return groups
}
