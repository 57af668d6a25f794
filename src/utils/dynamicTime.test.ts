/*
 * Checks the ranges of relative times against one fixed Sunday afternoon, from the first midnight
 * to the last second.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { localTimeRange } from './dynamicTime'

// A Sunday: the week that ends with it began six days before.
const sunday = dayjs('2026-03-01 15:30:00')

// LAST and FUTURE count today as one of the days, so 7 days back from 03-01 begin on 02-23.
it.each([
  ['LAST', 1, '03-01', '03-01'],
  ['LAST', 7, '02-23', '03-01'],
  ['FUTURE', 7, '03-01', '03-07'],
  ['YESTERDAY', 1, '02-28', '02-28'],
  ['THISWEEK', 1, '02-23', '03-01'],
  ['LASTWEEK', 1, '02-16', '02-22'],
  ['NEXTWEEK', 1, '03-02', '03-08'],
  ['LASTMONTH', 1, '02-01', '02-28'],
  ['NEXTMONTH', 1, '04-01', '04-30'],
])('%s with %i days', (type, count, start, end) => {
  expect(localTimeRange(type, count, sunday)).toEqual([`2026-${start} 00:00:00`, `2026-${end} 23:59:59`])
})

it('knows no other type', () => expect(localTimeRange('THISYEAR')).toBeUndefined())
