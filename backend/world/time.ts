/** The sample project lives around today, whenever it is started. Times are local texts "YYYY-MM-DD HH:mm:ss". */
const two = (value: number) => (value < 10 ? `0${value}` : String(value))

export function stamp(time: Date | number | string = Date.now()) {
  const at = time instanceof Date ? time : new Date(time)
  return (
    `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())} ` +
    `${two(at.getHours())}:${two(at.getMinutes())}:${two(at.getSeconds())}`
  )
}

export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

export const msOf = (time: string) => new Date(time.replace(' ', 'T')).getTime()

/** A visit of this morning is over, with all that was said and noted of it. */
const longestTalk = 11 * minute

/** "10:20" of a day, e.g. -1 for yesterday. What should lie behind us never lies ahead, early in the morning. */
export function dayAt(offset: number, clock: string) {
  const [hours, minutes] = clock.split(':').map(Number)
  const at = new Date()
  at.setDate(at.getDate() + offset)
  at.setHours(hours, minutes, 0, 0)
  const latest = Date.now() - longestTalk
  return stamp(offset <= 0 && at.getTime() > latest ? latest : at)
}

export const minutesAgo = (minutes: number) => stamp(Date.now() - minutes * minute)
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
