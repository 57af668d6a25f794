/*
 * Pins down the day arithmetic behind the calendars. One part covers ranges kept as day texts and
 * the grid of a month; the other covers the list of months, which keeps local midnights in ms.
 * They differ on an earlier second tap: `rangeAfterTap` swaps the ends, `daysAfterTap` starts
 * again from the tapped day.
 */
import dayjs from 'dayjs'
import { describe, expect, it } from 'vitest'
import { daysAfterTap, resultOf, startOfDay } from './choice'
import { boundsAround, daysBetween, monthCells, rangeAfterTap, type DayRange } from './month'

describe('a range of days', () => {
  it.each([
    ['', '', '2026-03-05', '2026-03-05', ''],
    ['2026-03-05', '', '2026-03-09', '2026-03-05', '2026-03-09'],
    ['2026-03-05', '', '2026-02-28', '2026-02-28', '2026-03-05'],
    ['2026-03-05', '', '2026-03-05', '2026-03-05', '2026-03-05'],
    ['2026-03-05', '2026-03-09', '2026-03-07', '2026-03-07', ''],
  ])('%s to %s, then a tap on %s', (before, after, day, first, last) => {
    expect(rangeAfterTap({ before, after }, day)).toEqual<DayRange>({ before: first, after: last })
  })

  it('counts every day across a month', () => {
    expect(daysBetween({ before: '2024-02-28', after: '2024-03-01' })).toEqual([
      '2024-02-28',
      '2024-02-29',
      '2024-03-01',
    ])
    expect(daysBetween({ before: '', after: '' })).toEqual([])
  })

  // A year either way from 29 February lands on the 28th, as neither 2023 nor 2025 has a 29th.
  // Bounds that lie closer than this replace it.
  it.each([
    ['', '', '2023-02-28', '2025-02-28'],
    ['2023-12-01', '2025-01-31', '2023-12-01', '2025-01-31'],
  ])('is at most a year from 29 February, within "%s" and "%s"', (start, end, first, last) => {
    expect(boundsAround('2024-02-29', 1, { start, end })).toEqual({ start: first, end: last })
  })
})

// Sunday is day 0, so a week from Monday leaves (0 - 1 + 7) % 7 = 6 blanks, and one from Sunday
// leaves none.
it.each([
  [1, 6],
  [0, 0],
] as const)(
  'puts 1 March 2026, a Sunday, after its blanks when weeks begin on day %i',
  (firstDay, blanks) => {
    const cells = monthCells(dayjs('2026-03-15'), firstDay)
    expect([cells.indexOf('2026-03-01'), cells.length]).toEqual([blanks, blanks + 31])
  },
)

describe('the list of months', () => {
  const day = (date: number) => startOfDay(`2026-3-${date}`)
  const range = { dateNum: 2, minRange: 3 }
  // With `minRange` 3, the 1st to the 3rd is two days and refused, while the 1st to the 4th is
  // three and accepted. Without it, the same day may be both ends.
  it.each([
    [[], 1, { dateNum: 1 }, [day(1)]],
    [[day(1)], 3, range, '选择间隔时间必须大于3天'],
    [[day(1)], 4, range, [day(1), day(4)]],
    [[day(5)], 4, range, [day(4)]],
    [[day(5)], 5, { dateNum: 2 }, [day(5), day(5)]],
    [[day(5), day(9)], 6, range, [day(6)]],
  ])('%j, then a tap on the %ith', (chosen, tapped, option, next) => {
    expect(daysAfterTap(chosen, day(tapped), option)).toEqual(next)
  })
  it('reports in the form that was asked for', () => {
    expect(resultOf([day(4)], 'yyyy/mm/dd')).toEqual(['2026/03/04'])
    expect(resultOf([day(4)])).toEqual([day(4)])
  })
})
