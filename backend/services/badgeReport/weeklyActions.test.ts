// @vitest-environment node
import { afterEach, expect, it, vi } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { hour, later, stamp } from '#backend/world/time'
import weeklyActions from './weeklyActions'

afterEach(() => void vi.useRealTimers())

it('pushes a report at the time that was planned last', async () => {
  // Date is faked together with setTimeout because the service works out its wait from Date.now();
  // with only one of them faked, the wait and the timer would run on different clocks.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] })
  const { ask, as } = backendOf(weeklyActions)
  const [reportId, manager] = ['9211010', as('9002')]
  const plan = (hours: number) => {
    const pushTime = later(stamp(), hours * hour)
    return ask('POST /ai-voice/app/report/push-timing', { reportId, pushTime }, manager)
  }
  const isPushed = async () =>
    (await ask(`GET /ai-voice/out/report/base-info?reportId=${reportId}`, undefined, manager)).data
      .operateIfPush

  expect(await plan(1)).toMatchObject({ code: '0' })
  expect(await plan(3)).toMatchObject({ code: '0' })
  // At two hours the first plan's timer has already run, but the time stored by then is the second
  // one, three hours on, so nothing may be pushed yet.
  vi.advanceTimersByTime(2 * hour)
  expect(await isPushed()).toBe(false)
  vi.advanceTimersByTime(hour)
  expect(await isPushed()).toBe(true)
})
