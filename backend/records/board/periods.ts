/** The periods beside the requested one, for the strip of a drill-down page. */
import dayjs from 'dayjs'
import type { Call } from '#backend/server/service'
import { stamp } from '#backend/world/time'
import { scopeOf, type Scope } from './scope'

const earliest = '2022-01-01 00:00:00'

/** The period `steps` later (earlier when negative). A free range steps by its own length; all time has no neighbours. */
export function neighbourOf(
  { startTime, endTime }: Pick<Scope, 'startTime' | 'endTime'>,
  dateType: string,
  steps: number,
) {
  if (!steps) return { startTime, endTime }
  if (dateType === 'total') return undefined
  const unit = dateType === 'month' || dateType === 'year' ? dateType : 'day'
  const length = unit !== 'day' ? 1 : dateType === 'week' ? 7 : dayjs(endTime).diff(startTime, 'day') + 1
  const start = dayjs(startTime)
    .startOf(unit)
    .add(steps * length, unit)
  const period = { startTime: stamp(+start), endTime: stamp(+start.add(length, unit) - 1000) }
  return period.endTime > earliest && period.startTime <= stamp() ? period : undefined
}

/** One page of columns, oldest first. The left side begins with the requested period itself. */
export function columnPage<T>(call: Call, figuresOf: (scope: Scope) => T) {
  const scope = scopeOf(call)
  const { dateType, direction } = call.body
  const [offset, size] = [Number(call.body.offset) || 0, Math.min(31, Number(call.body.size) || 10)]
  const periodAt = (place: number) => neighbourOf(scope, dateType, direction === 'right' ? place + 1 : -place)
  const periods = Array.from({ length: size }, (_, index) => periodAt(offset + index) ?? []).flat()
  if (direction !== 'right') periods.reverse()
  return {
    content: periods.map(period => ({ ...period, ...figuresOf({ ...scope, ...period }) })),
    offset: offset + periods.length,
    hasMore: Boolean(periodAt(offset + size)),
  }
}
