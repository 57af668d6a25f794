/*
 * Finds each chip by its label, feeds its `days` a fixed moment and compares the first and last
 * millisecond and the code.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { chipRange, periodChips } from './periodChips'

// 19 May 2024 is a Sunday: (0 + 6) % 7 goes back 6 days to Monday the 13th.
it.each([
  ['本周', '2024-05-19 15:00', '2024-05-13', '2024-05-19', 2],
  ['本周', '2024-05-20 15:00', '2024-05-20', '2024-05-20', 2],
  ['上月', '2024-01-15 15:00', '2023-12-01', '2023-12-31', 4],
  ['上月', '2024-03-31 15:00', '2024-02-01', '2024-02-29', 4],
  ['昨日', '2024-03-01 00:10', '2024-02-29', '2024-02-29', 6],
  ['全部', '2024-03-01 15:00', '2015-01-01', '2024-03-01', 0],
])('%s on %s', (label, now, first, last, period) => {
  const chip = periodChips.find(one => one.label === label)!
  expect(chipRange(chip, chip.days!(dayjs(now)))).toMatchObject({
    startTime: dayjs(first).valueOf(),
    endTime: dayjs(`${last} 23:59:59.999`).valueOf(),
    period,
  })
})
