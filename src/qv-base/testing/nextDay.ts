import { onTestFinished, vi } from 'vitest'
import { noteDay } from '@/utils/today'

/** For the rest of the test it is the next day. After a sleep the app may notice it late. */
export function beginNextDay({ isNoticed = true } = {}) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  onTestFinished(() => {
    vi.useRealTimers()
    noteDay()
  })
  if (isNoticed) noteDay()
}
