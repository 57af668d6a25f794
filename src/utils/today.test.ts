/*
 * Follows values derived from `today()` over two changes of day, one by timer and one without.
 */
import { computed } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { formatRecentTime } from './date'
import { noteDay, today, watchMidnight } from './today'

afterEach(() => {
  // The real clock must be back before `noteDay` reads it, or the fake day would stay noted.
  vi.useRealTimers()
  noteDay()
})

it('changes what was derived from it at midnight, and when the app comes back on another day', () => {
  vi.useFakeTimers({ now: new Date(2024, 11, 30, 15) })
  watchMidnight()
  const label = computed(() => formatRecentTime('2024-12-30 14:05:00'))
  const day = computed(() => new Date(today()).getDate())
  expect([label.value, day.value]).toEqual(['今天 14:05', 30])
  vi.advanceTimersByTime(9 * 3_600_000)
  expect([label.value, day.value]).toEqual(['昨天 14:05', 31])
  // Setting the clock runs no timers, as on a sleeping phone, so `noteDay` has to be called by
  // hand.
  vi.setSystemTime(new Date(2025, 0, 2, 8))
  noteDay()
  expect([label.value, day.value]).toEqual(['12/30 14:05', 2])
})
