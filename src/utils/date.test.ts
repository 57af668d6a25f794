import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  formatDate,
  formatDayTimeRange,
  formatRecentTime,
  formatTimeRange,
  formatTimeSince,
  formatUpdateTime,
  fromDate,
  toTimestampMs,
} from './date'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 11, 20, 12, 0, 0) }))
afterEach(() => void vi.useRealTimers())

it('reads seconds, milliseconds and local date texts', () => {
  expect(toTimestampMs(999_999_999_999)).toBe(999_999_999_999_000)
  expect(toTimestampMs('1000000000000')).toBe(1e12)
  expect(toTimestampMs('2024-12-20 12:00:00')).toBe(Date.now())
  expect(toTimestampMs('2024-12-20')).toBe(new Date(2024, 11, 20).getTime())
  for (const nothing of ['', undefined, null, 'soon', {}]) expect(toTimestampMs(nothing)).toBeNaN()
})

it('writes a time into a pattern, each token once', () => {
  const friday = new Date(2024, 2, 1, 14, 5, 9).getTime()
  expect(fromDate(friday)).toBe('2024-03-01 五 14:05:09')
  expect(fromDate(String(friday), 'MM/dd dd')).toBe('03/01 dd')
  expect(fromDate('soon')).toBe('')
  expect(fromDate(3 * 86_400_000 + 3_661_000, 'dd hh:mm:ss', true)).toBe('03 01:01:01')
  expect(formatDate(0)).toBe('')
  expect(formatDate('no date')).toBe('')
})

it.each([
  ['2024-12-20 23:00:00', '今天 23:00', '23:00'],
  ['2024-12-19 23:59:00', '昨天 23:59', '昨天 23:59'],
  ['2024-12-18 08:00:00', '12/18 08:00', '前天 08:00'],
  ['2024-12-13 08:00:00', '12/13 08:00', '7天前 08:00'],
  ['2024-12-12 08:00:00', '12/12 08:00', '12-12 08:00'],
  ['2023-12-12 08:00:00', '12/12 08:00', '2023-12-12 08:00'],
  ['2024-12-21 08:00:00', '12/21 08:00', '12-21 08:00'],
])('names the day of %s', (time, recent, updated) => {
  expect(formatRecentTime(time)).toBe(recent)
  expect(formatUpdateTime(time)).toBe(updated)
})

it.each([
  ['3天前', '3天前'],
  ['12-12 08:00', '12-12 08:00'],
  [' ', ''],
  ['0', ''],
  [Number.NaN, ''],
])('keeps the text %s, which names no certain day', (time, shown) => {
  expect(formatRecentTime(time, { checkSameYear: true })).toBe(shown)
})

it('writes ranges and the time passed', () => {
  expect(formatRecentTime('2023-12-12 08:00:00', { checkSameYear: true, appendTime: false })).toBe(
    '2023/12/12',
  )
  expect(formatTimeRange({ startTime: '2024-12-19 23:50:00', endTime: '2024-12-20 00:20:00' })).toBe(
    '昨天 23:50-12.20 00:20',
  )
  expect(formatTimeRange({ startTime: '2024-12-20 09:30:00', endTime: '2024-12-20 10:15:00' })).toBe(
    '今天 09:30-10:15',
  )
  expect(formatDayTimeRange('2023-03-03 14:00:00', '2023-03-03 15:30:00')).toBe('2023年3月3日 14:00-15:30')
  expect(formatDayTimeRange('2024-12-20 09:05:00')).toBe('今天 09:05--')
  expect(formatTimeSince('2024-12-18 11:59:58')).toBe('48:00:02')
  expect(formatTimeSince('2024-12-21 11:59:58')).toBe('00:00:00')
})
