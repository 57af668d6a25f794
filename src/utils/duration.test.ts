/*
 * Runs a table of function names, arguments and expected texts, then checks the wording patterns,
 * the split of minutes and the elapsed time on their own. Each table row looks its function up by
 * name in the module, so one test body covers those that take milliseconds and those that take
 * seconds. The elapsed time gets its own `now`, so no result hangs on the clock.
 */
import { describe, expect, it } from 'vitest'
import * as duration from './duration'

const hour = 3_600_000

describe('durations', () => {
  // Rows down to `durationFormData` give milliseconds, those from `formatDuration` on give
  // seconds, `msFormMin` included: 3600 is one hour there. Where whole days are dropped, 25 hours
  // read as 1, since 25 % 24 = 1; `formatHoursMinutes` keeps all 25.
  it.each([
    ['formatDurationText', [0], '00分00秒'],
    ['formatDurationText', [undefined], '00分00秒'],
    ['formatDurationText', ['abc'], '00分00秒'],
    ['formatDurationText', [65_000], '01分05秒'],
    ['formatDurationText', ['3725000'], '1小时02分05秒'],
    ['formatDurationText', [25 * hour], '1小时00分00秒'],
    ['formatDurationClock', [3_725_999], '01:02:05'],
    ['formatDurationClock', [25 * hour], '01:00:00'],
    ['formatHoursMinutes', [25 * hour], '25小时0分'],
    ['formatHoursMinutes', [7_500_000], '2小时5分'],
    ['formatCallDuration', [3_725_000], '1小时2分5秒'],
    ['formatCallDuration', [hour], '1小时0分0秒'],
    ['formatCallDuration', [999], '0秒'],
    ['formatCallDuration', [null], '0秒'],
    ['durationFormData', [59_999], '00:00:59'],
    ['durationFormData', [100 * hour], '100:00:00'],
    ['durationFormData', [0], ''],
    ['durationFormData', ['5000'], ''],
    ['durationFormData', [3_725_000, 'mm分ss'], '02分05'],
    ['formatDuration', [0, true], '00:00:00'],
    ['formatDuration', [NaN], '00:00'],
    ['formatDuration', [-5], '00:00'],
    ['formatDuration', [6005.9], '100:05'],
    ['formatDuration', [3725, true], '01:02:05'],
    ['secondFormMin', [59.5], '01:00'],
    ['secondFormMin', [61.2], '01:02'],
    ['secondFormMin', [6000], '100:00'],
    ['secondFormMin', [], '00:00'],
    ['msFormMin', [3600], '1小时0分0秒'],
    ['msFormMin', [60], '1分0秒'],
    ['msFormMin', [5], '5秒'],
    ['formatDurationShort', [0], '0s'],
    ['formatDurationShort', [7200], '2h0min'],
    ['formatDurationShort', [303], '5min3s'],
    ['formatDurationShort', [90_000], '1h0min'],
    ['formatDurationShort', [86_400], '0s'],
    ['formatDurationCn', [3725], '1时2分'],
    ['formatDurationCn', [61], '1分1秒'],
  ])('%s of %j', (name, args, text) => {
    expect((duration as any)[name](...args)).toBe(text)
  })

  it('leaves out zero parts inside a tidy text', () => {
    const tidy = (seconds: number) => duration.durationText(seconds, duration.durationWordings.tidy)
    // 3640 seconds are 1 hour, 0 minutes and 40 seconds, so the bracketed minutes go. For 0 the
    // last pattern is taken, which has no brackets and keeps its zero.
    expect([3640, 3600, 60, 65, 0].map(tidy)).toEqual(['1小时40秒', '1小时', '1分钟', '1分钟5秒', '0秒'])
  })

  it('counts on in minutes where hours are not shown', () => {
    // With `hours: false` the hour part stays 0, so the first pattern is never chosen and may be
    // empty.
    const text = (seconds: number) =>
      duration.durationText(seconds, ['', 'M分[S秒]', 'S秒'], { hours: false })
    expect([3700, 3600, 59].map(text)).toEqual(['61分40秒', '60分', '59秒'])
  })

  it('splits minutes', () => {
    expect(duration.convertMinutesToHoursAndMinutes(135)).toEqual({ hours: '2', minutes: '15' })
    expect(duration.convertMinutesToHoursAndMinutes('x')).toEqual({ hours: '0', minutes: '0' })
  })

  it('counts since a moment, hours only when there are any', () => {
    const start = new Date(2026, 0, 2, 9, 0, 0).getTime()
    const since = (seconds: number, forceHours = false) =>
      duration.formatElapsed(start, { now: start + seconds * 1000, forceHours }).text
    // The arrow keeps the index that `map` passes out of `forceHours`. 360,000 seconds are 100
    // hours, as no days are dropped here.
    expect([3599, 3600, 360_000].map(seconds => since(seconds))).toEqual(['59:59', '01:00:00', '100:00:00'])
    expect(since(59, true)).toBe('00:00:59')
    expect(duration.formatElapsed(start, { now: start - 5000 })).toEqual({ text: '00:00', elapsedSeconds: 0 })
    expect(duration.formatElapsed('', { now: start })).toEqual({ text: '00:00', elapsedSeconds: 0 })
  })
})
