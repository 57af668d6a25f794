/*
 * Checks the date tabs against a fixed today, so the results don't depend on the day of the run.
 * The tables cover opening a tab, stepping to a neighbouring period and aligning a stored one.
 */
import { expect, it } from 'vitest'
import { alignPeriod, rangeLabel, rangeOf, stepRange, type DateRange } from './period'

/** A Sunday. */
const today = '2024-03-17'
/**
 * An empty text stands for no stored dates.
 */
const range = (text: string) => (text ? text.split(' ') : []) as DateRange

// Today is a Sunday, so its week began six days earlier, on 11 March. 2022-01-01 was a Saturday,
// which leaves the first week only two days.
it.each([
  ['0', '', '2024-03-11 2024-03-17', '03月11日至03月17日'],
  ['0', '2024-03-16 2024-03-16', '2024-03-16 2024-03-16', '昨日'],
  ['1', '', '2024-03-11 2024-03-17', '03月11日至03月17日'],
  ['1', '2024-03-04 2024-03-05', '2024-03-04 2024-03-10', '03月04日至03月10日'],
  ['1', '2022-01-01 2022-01-02', '2022-01-01 2022-01-02', '01月01日至01月02日'],
  ['2', '2024-02-01 2024-02-03', '2024-02-01 2024-02-29', '2024年02月'],
  ['2', 'never', '2024-03-01 2024-03-17', '2024年03月'],
  ['3', '2023-01-01', '2023-01-01 2023-12-31', '2023年'],
  ['4', '2023-01-01', '2022-01-01 2024-03-17', '2022年至2024年'],
])('opens tab %s from "%s"', (tab, pdate, expected, label) => {
  expect(rangeOf(tab, range(pdate), today)).toEqual(range(expected))
  expect(rangeLabel(tab, range(expected), today)).toBe(label)
})

it.each([
  ['1', '2022-01-03 2022-01-09', -1, '2022-01-01 2022-01-02'],
  ['1', '2022-01-01 2022-01-02', 1, '2022-01-03 2022-01-09'],
  ['2', '2024-02-01 2024-02-29', 1, '2024-03-01 2024-03-17'],
  ['3', '2024-01-01 2024-03-17', -1, '2023-01-01 2023-12-31'],
] as const)('steps tab %s from %s by %i', (tab, from, step, expected) => {
  expect(stepRange(tab, range(from), step, today)).toEqual(range(expected))
})

// The day of storing is 15 March: that day as a range meant "today" and moves to the 17th, while
// the 14th was a chosen day and stays.
it.each([
  ['2', '2024-03-01 2024-03-05', '2', '2024-03-01 2024-03-17'],
  ['2', '2022-01-01 2024-03-17', '4', '2022-01-01 2024-03-17'],
  ['1', '2024-01-05 2024-02-05', '0', '2024-01-05 2024-02-05'],
  ['0', '2024-03-15 2024-03-15', '0', '2024-03-17 2024-03-17'],
  ['0', '2024-03-14 2024-03-14', '0', '2024-03-14 2024-03-14'],
])(
  'requests what the selector shows for tab %s with %s, stored two days ago',
  (stored, pdate, tab, expected) => {
    expect(alignPeriod(stored, range(pdate), today, '2024-03-15')).toEqual({ tab, range: range(expected) })
  },
)
