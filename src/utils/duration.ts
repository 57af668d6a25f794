import { toTimestampMs, twoDigits } from './date'

/**
 * Texts of a duration. H, M and S stand for hours, minutes and seconds, doubled for two digits; what stands
 * in brackets is left out when it is zero. Three patterns: from an hour on, from a minute on, below.
 */
type Wording = string | [hours: string, minutes: string, seconds: string]

export const durationWordings = {
  clock: 'HH:MM:SS',
  text: '[H小时]MM分SS秒',
  hoursMinutes: 'H小时M分',
  spoken: ['H小时M分S秒', 'M分S秒', 'S秒'],
  /** Zero parts are left out wherever they stand. */
  tidy: ['H小时[M分钟][S秒]', 'M分钟[S秒]', 'S秒'],
  short: ['HhMmin', 'MminSs', 'Ss'],
  cn: ['H时M分', 'M分S秒', 'S秒'],
  thinking: '[M 分 ]S 秒',
} satisfies Record<string, Wording>

const number = (value: unknown) => {
  const read = Number(value)
  return Number.isFinite(read) && read > 0 ? read : 0
}

/** `days: false` drops whole days, as lists of recordings do; `hours: false` counts on in minutes. */
export function durationText(
  seconds: unknown,
  wording: Wording,
  { days = true, hours: hasHours = true } = {},
): string {
  const all = Math.floor(number(seconds))
  const hours = hasHours ? Math.floor(all / 3600) : 0
  const parts: Record<string, number> = {
    H: days ? hours : hours % 24,
    M: Math.floor(all / 60) - hours * 60,
    S: all % 60,
  }
  const pattern = typeof wording === 'string' ? wording : wording[parts.H ? 0 : parts.M ? 1 : 2]
  return pattern
    .replace(/\[([HMS])\1?[^\]]*\]/g, (part, unit) => (parts[unit] ? part.slice(1, -1) : ''))
    .replace(/([HMS])(\1?)/g, (_, unit, padded) => (padded ? twoDigits(parts[unit]) : String(parts[unit])))
}

const inSeconds = (ms: unknown) => number(ms) / 1000
const minuteClock = (seconds: number) => durationText(seconds, 'MM:SS', { hours: false })

// from milliseconds

export const formatDurationText = (ms: unknown) =>
  durationText(inSeconds(ms), durationWordings.text, { days: false })

export const formatDurationClock = (ms: unknown) =>
  durationText(inSeconds(ms), durationWordings.clock, { days: false })

export const formatHoursMinutes = (ms: unknown) => durationText(inSeconds(ms), durationWordings.hoursMinutes)

export const formatCallDuration = (ms: unknown) => durationText(inSeconds(ms), durationWordings.spoken)

/** Writes the length into a format of "hh", "mm" and "ss"; no length, no text. */
export function durationFormData(ms: unknown = 0, format = 'hh:mm:ss'): string {
  if (typeof ms !== 'number' || !number(ms)) return ''
  const [hours, minutes, seconds] = durationText(inSeconds(ms), durationWordings.clock).split(':')
  return format.replace('hh', hours).replace('mm', minutes).replace('ss', seconds)
}

// from seconds

/** "HH:mm:ss", or "mm:ss" with minutes that may pass 99. */
export const formatDuration = (seconds: unknown, withHours = false) =>
  withHours ? durationText(seconds, durationWordings.clock) : minuteClock(Math.floor(number(seconds)))

/** "mm:ss" of the seconds rounded up. */
export const secondFormMin = (seconds: unknown = 0) => minuteClock(Math.ceil(number(seconds)))

export const msFormMin = (seconds: unknown = 0) => durationText(seconds, durationWordings.spoken)

export const formatDurationShort = (seconds: unknown) =>
  durationText(seconds, durationWordings.short, { days: false })

export const formatDurationCn = (seconds: unknown) =>
  durationText(seconds, durationWordings.cn, { days: false })

// from minutes, and since a moment

export function convertMinutesToHoursAndMinutes(minutes: unknown) {
  const all = number(minutes)
  return { hours: String(Math.floor(all / 60)), minutes: String(all % 60) }
}

export function formatElapsed(
  start: unknown,
  { now, forceHours = false }: { now?: unknown; forceHours?: boolean } = {},
) {
  const passed = Number(now ?? Date.now()) - toTimestampMs(start)
  if (Number.isNaN(passed)) return { text: '00:00', elapsedSeconds: 0 }
  const elapsedSeconds = Math.floor(inSeconds(passed))
  const withHours = forceHours || elapsedSeconds >= 3600
  return { text: formatDuration(elapsedSeconds, withHours), elapsedSeconds }
}
