/*
 * Checks the conversions between a place in a piece, the playing time without gaps and the clock
 * with them. Each case of the table goes from playing time to a place and back, then on to the
 * clock and the time of day.
 */
import { describe, expect, it } from 'vitest'
import { clockTimeOf, isAtEnd, placeAt, playingLength, playingTimeOf, timeOfDay } from './fragmentTimeline'

/** 60 s, 30 s and 45 s of sound, with gaps of 30 s and 2 min. */
const pieces = [
  { startTime: '2026-03-01 10:00:00', duration: 60_000 },
  { startTime: '2026-03-01 10:01:30', duration: 30_000 },
  { startTime: '2026-03-01 10:04:00', duration: 45_000 },
]

describe('the two axes of a reception in pieces', () => {
  // 67.5 s of playing are the 60 s of the first piece and 7.5 s of the second. That one began 90 s
  // after the first, so the clock reads 97.5 s, and the time of day drops the half second.
  it.each([
    ['the first second', 0, { index: 0, offset: 0 }, 0, '10:00:00'],
    ['the end of a piece belongs to it', 60, { index: 0, offset: 60 }, 60, '10:01:00'],
    ['the middle of the slider', 67.5, { index: 1, offset: 7.5 }, 97.5, '10:01:37'],
    ['the end', 135, { index: 2, offset: 45 }, 285, '10:04:45'],
  ])('%s', (_, time, place, clock, day) => {
    expect(placeAt(pieces, time)).toEqual(place)
    expect(playingTimeOf(pieces, place)).toBe(time)
    expect(clockTimeOf(pieces, place)).toBe(clock)
    expect(timeOfDay(pieces, place)).toBe(day)
  })

  it('finds nothing beyond the end, and has texts and numbers without pieces', () => {
    expect(playingLength(pieces)).toBe(135)
    expect(placeAt(pieces, 136)).toBeUndefined()
    expect(clockTimeOf([], { index: 0, offset: NaN })).toBe(0)
    expect(timeOfDay([], { index: 0, offset: 0 })).toBe('00:00:00')
  })

  it('goes on in the last second of a piece, never in one of unknown length', () => {
    // The piece lasts 60 s and whole seconds are compared: 58 is below 59, while 59 reaches it.
    expect([58.9, 59.2].map(at => isAtEnd(pieces[0], at))).toEqual([false, true])
    expect(isAtEnd({ ...pieces[0], duration: 0 }, 5)).toBe(false)
  })
})
