/*
 * Drives the risk summary of one visit with fake timers and queued answers. `answer` queues one
 * reply, `open` mounts an app around the composable and lets the first request settle, and
 * advancing the clock then runs the polls. The reactive `about` is shared by the tests, so its
 * visit id is set back before each of them.
 */
import { createApp, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/realTimeApi'
import { useRiskSummary } from './useRiskSummary'

vi.mock('@/api/realTimeApi')
vi.mock('@/platform/dialogs')

const about = reactive({ visitId: '601', trackingInfo: {} })
const visible = vi.fn()
const asked = () => vi.mocked(api.getRiskSummary).mock.calls.map(([visitId]) => visitId)
let risk: ReturnType<typeof useRiskSummary>
let close = () => {}
const answer = (status: number, riskSummary = '') =>
  vi.mocked(api.getRiskSummary).mockResolvedValueOnce({
    code: '0',
    msg: '',
    data: { status, riskSummary, riskTimeRange: [], updateTime: '' },
  })
async function open() {
  const app = createApp({
    setup() {
      risk = useRiskSummary(about, visible)
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  close = () => app.unmount()
  // Advancing by nothing still lets pending promises settle, so a queued first answer is in when
  // `open` returns.
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  about.visitId = '601'
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

it('asks every 5 s while the server analyses, and hides without a risk', async () => {
  for (const status of [1, 1, 0]) answer(status)
  await open()
  expect(risk.isShown.value).toBe(true)
  // The polls at 5 s and 10 s fetch the second 1 and then the 0; the 0 ends the polling, so the
  // other 50 s add no request.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([asked().length, risk.isShown.value, visible.mock.calls.flat()]).toEqual([
    3,
    false,
    [true, true, false],
  ])
})

it('keeps a known summary when the next request fails', async () => {
  answer(1, '客户嫌贵')
  vi.mocked(api.getRiskSummary).mockRejectedValue({ code: '500' })
  await open()
  await vi.advanceTimersByTimeAsync(60_000)
  // The failed poll turns the status from 1 to -1, which ends the polling after two requests.
  expect([risk.info.value.riskSummary, risk.info.value.status, asked().length]).toEqual(['客户嫌贵', -1, 2])
})

it('shows no failure where there was nothing to show', async () => {
  answer(0)
  await open()
  vi.mocked(api.getRiskSummary).mockRejectedValue({ code: '500' })
  await risk.fetchRiskSummary(true)
  expect(risk.isShown.value).toBe(false)
})

it('drops the answer for the visit that was shown before', async () => {
  let late = (_: never) => {}
  vi.mocked(api.getRiskSummary).mockReturnValueOnce(new Promise(done => (late = done)))
  answer(2, '第二位客户')
  await open()
  about.visitId = '602'
  await vi.advanceTimersByTimeAsync(0)
  // The request for 601 is answered last, when 602 is already shown, so isLatest is false for it.
  late({ code: '0', data: { status: 2, riskSummary: '第一位客户' } } as never)
  await vi.advanceTimersByTimeAsync(0)
  expect([asked(), risk.info.value.riskSummary]).toEqual([['601', '602'], '第二位客户'])
})

it('neither asks nor hides without a visit', async () => {
  about.visitId = ''
  await open()
  await vi.advanceTimersByTimeAsync(20_000)
  // Four poll periods pass without a request, and the single true comes from the branch for a
  // missing visit id.
  expect([asked(), visible.mock.calls.flat()]).toEqual([[], [true]])
})
