/*
 * Tests how a live reception gathers its steps, loads reminders for them and polls while a step is
 * still being analysed. The API functions it calls are mocked and time is faked, so the number of
 * requests shows when it polls and when it stops. Most tests queue one answer per expected request
 * and then trigger a load or advance the clock.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/realTimeApi'
import { useLiveReception, type LiveReception } from './useLiveReception'

// Vitest hoists this above the imports, so the composable gets the mocks too. The module's other
// exports stay real.
vi.mock('@/api/realTimeApi', async original => ({
  ...(await original<typeof api>()),
  getRealTimeFragmentSummary: vi.fn(),
  getRealTimeSummary: vi.fn(),
  getForcingDetail: vi.fn(),
  getMissingDetail: vi.fn(),
}))

/**
 * `never` is assignable to every type, so one helper can answer all the mocked functions.
 */
const ok = (data: unknown) => ({ code: '0', msg: '', data }) as never
/**
 * The minute serves as id and as time: `step(11)` is file "11" and runs from 10:11:00 to 10:11:40.
 * Status 1 means still being analysed, 2 that it has ended.
 */
const step = (minute: number, tagValue: number[] = [], status = 2) => ({
  fileId: String(minute),
  startTime: `2026-03-01 10:${minute}:00`,
  endTime: `2026-03-01 10:${minute}:40`,
  tagValue,
  status,
})
const answer = (...infos: object[]) =>
  vi.mocked(api.getRealTimeFragmentSummary).mockResolvedValueOnce(ok([{ templateId: '1', infos }]))

let live: LiveReception
let visitId = '601'
let close: () => void
beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  vi.mocked(api.getMissingDetail).mockResolvedValue(ok({}))
  vi.mocked(api.getForcingDetail).mockResolvedValue(ok({ forcingSummary: '催得太急', status: 2 }))
  visitId = '601'
  const app = createApp({
    setup() {
      // Passed as a getter, so a test can switch to another reception by assigning `visitId`.
      live = useLiveReception({ visitId: () => visitId })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  close = () => app.unmount()
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

it('loads a reminder once for each new step that raises it', async () => {
  // Step 11 raises the reminder in the first round. Neither a changed order nor a new step without
  // the tag may load it again.
  for (const steps of [
    [step(10), step(11, [20])],
    [step(11, [20]), step(10)],
    [step(11, [20]), step(12)],
  ]) {
    answer(...steps)
    await live.fetchAudioRealTimeFragmentSummary()
    expect(api.getForcingDetail).toHaveBeenCalledOnce()
  }
  // Step 13 is new and has the tag among others, which makes the second request.
  answer(step(11, [20]), step(13, [30, 20]))
  await live.fetchAudioRealTimeFragmentSummary()
  expect([vi.mocked(api.getForcingDetail).mock.calls.length, live.realTimeRecordList[0].fileId]).toEqual([
    ...[2, '11'],
  ])
})

it('asks again for a reminder that did not load', async () => {
  vi.mocked(api.getForcingDetail).mockRejectedValueOnce({ code: '500' })
  // The failed first round leaves no time behind, so the same step asks again. After the success
  // the time is the end of step 11, 10:11:40.
  for (const time of [undefined, new Date('2026-03-01 10:11:40').getTime()]) {
    answer(step(11, [20]))
    await live.fetchAudioRealTimeFragmentSummary()
    expect(live.lastTime.forcing).toBe(time)
  }
})

it('never lets a late answer land under another reception, and keeps what is shown when a load fails', async () => {
  let late = (_: never) => {}
  vi.mocked(api.getRealTimeFragmentSummary).mockReturnValueOnce(new Promise(done => (late = done)))
  const first = live.fetchAudioRealTimeFragmentSummary()
  live.resetRealTimeData()
  visitId = '602'
  answer(step(20))
  await live.fetchAudioRealTimeFragmentSummary()
  // Answers the request of reception 601 once 602 is already on show; step 10 must not appear.
  late(ok([{ templateId: '1', infos: [step(10)] }]))
  await first
  vi.mocked(api.getRealTimeFragmentSummary).mockRejectedValueOnce({ code: '500' })
  await live.fetchAudioRealTimeFragmentSummary()
  expect([live.realTimeRecordList.map(({ fileId }) => fileId), live.recordState]).toEqual([['20'], 'ready'])
})

it('stops the fast poll for a step that never ends, until somebody sends it for another analysis', async () => {
  const asked = () => vi.mocked(api.getRealTimeFragmentSummary).mock.calls.length
  vi.mocked(api.getRealTimeFragmentSummary).mockResolvedValue(ok([{ infos: [step(10, [], 1)] }]))
  await live.fetchAudioRealTimeFragmentSummary()
  await vi.advanceTimersByTimeAsync(9 * 60_000)
  const before = asked()
  await vi.advanceTimersByTimeAsync(10_000)
  // Two requests in 10 s: after nine minutes the poll still runs every 5 s.
  expect(asked()).toBe(before + 2)
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  const last = asked()
  await live.fetchAudioRealTimeFragmentSummary()
  await vi.advanceTimersByTimeAsync(60_000)
  // The one request is the load itself. An ordinary load does not revive a poll that has given up.
  expect(asked()).toBe(last + 1)
  await live.fetchAudioRealTimeFragmentSummary({ isRetry: true })
  await vi.advanceTimersByTimeAsync(10_000)
  // One more for the retry and two for the polls at 5 s and 10 s, on top of the ordinary load
  // before.
  expect(asked()).toBe(last + 4)
})

it('follows what is still being analysed until it has ended', async () => {
  answer(step(10, [], 1))
  await live.fetchAudioRealTimeFragmentSummary()
  answer(step(10, [], 1))
  answer(step(10))
  // Long enough for six polls, yet only two happen, because the second one reports the step as
  // ended.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(api.getRealTimeFragmentSummary).toHaveBeenCalledTimes(3)
  expect(live.realTimeRecordList[0].status).toBe(2)
})

it("keeps the server's order, and toasts a failed load but not a failed poll", async () => {
  answer(step(11), step(12, [], 1), step(10))
  await live.fetchAudioRealTimeFragmentSummary()
  // Step 10 is the earliest but stays last: the list is not sorted by time.
  expect(live.realTimeRecordList.map(({ fileId }) => fileId)).toEqual(['11', '12', '10'])
  answer(step(12))
  await vi.advanceTimersByTimeAsync(5000)
  const modes = vi
    .mocked(api.getRealTimeFragmentSummary)
    .mock.calls.map(([, options]) => options?.isShowToast)
  // The load leaves the toast setting alone, while the poll turns it off.
  expect(modes).toEqual([undefined, 'none'])
})
