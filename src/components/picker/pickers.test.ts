/*
 * Checks the pickers' calculations without mounting a component: half-hour wheels, the columns for
 * one moment, and the grouping and search of people. The half-hour cases pass the values from
 * `valuesAt` on to `timeText` and `columnsFor`, all under one range. The cases for one moment
 * share one set of bounds. People go through `groupsOf` first, so that the search meets the joined
 * team names.
 */
import { describe, expect, it } from 'vitest'
import {
  correctValue,
  getRanges,
  valueOfParts,
  type Bounds,
  type DatetimeMode,
} from './customDatetime/columns'
import { columnsFor, timeText, valuesAfterTurn, valuesAt } from './halfHours'
import { groupsOf, searchGroups } from './people'

describe('half hours', () => {
  const range = { start: '2026-03-30 10:30', end: '2027-12-31 23:59:59' }
  // No time stands at the start of the range, minutes go down to the half hour (09:47 to 09:30),
  // and times outside move to the nearest end that a wheel can show.
  it.each([
    ['', '2026-3-30 10:30:00'],
    ['2026-04-02 09:00:00', '2026-4-2 09:00:00'],
    ['2026-04-02 09:47:00', '2026-4-2 09:30:00'],
    ['2020-01-01 08:00:00', '2026-3-30 10:30:00'],
    ['2031-01-01 08:00:00', '2027-12-31 23:30:00'],
  ])('stand at %j as %s, which the wheels hold', (time, text) => {
    const values = valuesAt(time, range)
    expect(timeText(values)).toBe(text)
    const columns = columnsFor(values, range)
    // The comparison is strict: a number 30 would not match an option '30'.
    expect(values.every((value, at) => columns[at].some(option => option.value === value))).toBe(true)
  })

  it('offers nothing before the start, and begins anew behind a turned wheel', () => {
    const values = valuesAt('', range)
    const texts = columnsFor(values, range).map(column => column[0].label)
    expect(texts).toEqual(['2026年', '3月', '30日', '10时', '30分'])
    // Turning the month (index 1) keeps year and month; day, hour and minute go back to the first
    // that April offers.
    expect(valuesAfterTurn([2026, 4, 30, 10, '30'], 1, range)).toEqual([2026, 4, 1, '00', '00'])
    expect(valuesAfterTurn([2027, 3, 30, 10, '30'], 0, range)).toEqual([2027, 1, 1, '00', '00'])
  })
})

describe('one moment', () => {
  // With a time but no zone, `Date` reads the text as local time, so the cases hold in every time
  // zone.
  const at = (text: string) => new Date(text).getTime()
  const bounds: Bounds = {
    minDate: at('2024-03-15T10:20'),
    maxDate: at('2024-05-02T08:05'),
    minHour: 8,
    maxHour: 20,
    minMinute: 0,
    maxMinute: 59,
  }
  // Hour and minute are limited separately: '23:61' becomes 20 and 59. A 0 ends at the latest date
  // like unreadable text, not at the earliest as 2020 does.
  it.each<[DatetimeMode, unknown, unknown]>([
    ['datetime', at('2024-04-01T09:00'), at('2024-04-01T09:00')],
    ['datetime', at('2020-01-01T00:00'), bounds.minDate],
    ['datetime', '2024-04-01 09:00:00', at('2024-04-01T09:00')],
    ['datetime', 'soon', bounds.maxDate],
    ['datetime', 0, bounds.maxDate],
    ['time', '', '08:00'],
    ['time', '7:5', '08:05'],
    ['time', '23:61', '20:59'],
  ])('in mode %s takes %j as %j', (mode, value, corrected) => {
    expect(correctValue(value, mode, bounds)).toBe(corrected)
  })

  // A bound narrows a column only while all columns before it stand at that bound: minutes start
  // at 20 on 15 March at 10, but at 0 a day later.
  it.each([
    [
      '2024-03-15T10:30',
      [
        [2024, 2024],
        [3, 5],
        [15, 31],
        [10, 23],
        [20, 59],
      ],
    ],
    [
      '2024-03-16T10:30',
      [
        [2024, 2024],
        [3, 5],
        [15, 31],
        [0, 23],
        [0, 59],
      ],
    ],
    [
      '2024-05-02T08:00',
      [
        [2024, 2024],
        [3, 5],
        [1, 2],
        [0, 8],
        [0, 5],
      ],
    ],
  ])('offers at %s only what lies between the bounds', (time, ranges) => {
    expect(getRanges(at(time), 'datetime', bounds).map(column => column.range)).toEqual(ranges)
  })

  it('moves the 31st of a shorter month to its last day', () => {
    expect(valueOfParts([2024, 2, 31, 9, 5], 'datetime')).toBe(at('2024-02-29T09:05'))
    expect(valueOfParts([2024, 2], 'year-month')).toBe(at('2024-02-01T00:00'))
  })
})

it('groups people by team and finds them by name or team', () => {
  const one = (userId: number, userName: string) => ({ userId, userName })
  const teams = [
    {
      teamName: '销售部',
      children: [one(1, '许诺'), { teamName: 'AB组', children: [one(2, '沈岚'), one(3, '许安')] }],
    },
    { teamName: '空组', children: [] },
  ]
  const found = (keyword: string) =>
    searchGroups(groupsOf(teams), keyword).map(({ name, people }) => [
      name,
      people.map(({ userId }) => userId),
    ])
  expect(found('')).toEqual([
    ['销售部', [1]],
    ['销售部 / AB组', [2, 3]],
  ])
  // The keyword matches through the team name that `groupsOf` gives each person, so both members
  // of the team stay.
  expect(found('ab')).toEqual([['销售部 / AB组', [2, 3]]])
  expect(found('许')).toEqual([
    ['销售部', [1]],
    ['销售部 / AB组', [3]],
  ])
})
