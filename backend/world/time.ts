/** The sample project lives around today, whenever it is started. Times are local texts "YYYY-MM-DD HH:mm:ss". */
const two = (value: number) => (value < 10 ? `0${value}` : String(value))

export function stamp(time: Date | number | string = Date.now()) {
  const at = time instanceof Date ? time : new Date(time)
  return (
    `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())} ` +
    `${two(at.getHours())}:${two(at.getMinutes())}:${two(at.getSeconds())}`
  )
}

/** A time without its seconds. */
export const toMinute = (time = '') => time.slice(0, 16)

export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

export const msOf = (time: string) => new Date(time.replace(' ', 'T')).getTime()

/** "10:20" of a day, e.g. -1 for yesterday. */
export function dayAt(offset: number, clock: string) {
  const [hours, minutes] = clock.split(':').map(Number)
  const at = new Date()
  at.setDate(at.getDate() + offset)
  at.setHours(hours, minutes, 0, 0)
  return stamp(at)
}

export const minutesAgo = (minutes: number) => stamp(Date.now() - minutes * minute)

/** When today's work began, in ms: at the given time or, if that is still ahead, 90 minutes ago but after midnight. */
export const beganAt = (clock: string) =>
  Math.max(msOf(dayAt(0, '00:00')), Math.min(msOf(dayAt(0, clock)), Date.now() - 90 * minute))

/**
 * "09:32" of today. While that is less than four hours ago or still ahead, it is 70 minutes ago instead: there the
 * consultant's recent receptions (virtualVisits.ts) leave a gap, so that no two of them overlap.
 */
export function thisMorning(clock: string) {
  const time = dayAt(0, clock)
  return time < minutesAgo(240) ? time : minutesAgo(70)
}

export const later = (time: string, ms: number) => stamp(msOf(time) + ms)

/**
 * What a period is compared with: the stretch of the same length just before, of a running period only up to the present
 * hour. The ends are excluded. Undefined where the sample project's history, which is a year long, doesn't reach back.
 */
export function stretchBefore(start: number, end: number) {
  const from = 2 * start - end
  if (from < msOf(dayAt(-365, '00:00'))) return undefined
  return { from, to: from + Math.min(end, Date.now()) - start }
}
