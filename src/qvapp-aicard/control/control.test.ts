/*
 * Checks the board's time limits and badge texts as tables, the limits against a fixed moment,
 * then runs `useOperations` with a fake backend and a mocked host. `board` merges the host's mocks
 * with the returned operations, so a test can send a start and count the reloads it caused. Those
 * tests use fake timers to place an answer before or after the one-second wait, and `afterEach`
 * restores the real clock.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { formatDate, toTimestampMs } from '@/utils/date'
import { endLimits, startLimits, statusLine } from './rules'
import { useOperations } from './useOperations'

const now = toTimestampMs('2025-03-02 15:00:00')
const shown = (limits: object) => Object.values(limits).map(time => formatDate(time, 'DD HH:mm'))
let backend: ReturnType<typeof useBackend> | undefined
afterEach(() => {
  backend?.end()
  vi.useRealTimers()
})

// A start at 10:00 allows an end from 10:01 until four and a half hours later, 14:31. From 14:50
// that would reach 19:21, so the present, 15:00, caps it. From 14:59:40 the earliest end would be
// 15:00:40, which is pulled back to 15:00. Without a last end, the start may lie 24 hours back.
it.each([
  [endLimits, '2025-03-02 10:00:00', ['02 10:01', '02 14:31']],
  [endLimits, '2025-03-02 14:50:00', ['02 14:51', '02 15:00']],
  [endLimits, '2025-03-02 14:59:40', ['02 15:00', '02 15:00']],
  [startLimits, '', ['01 15:00', '02 15:00']],
  [startLimits, '2025-03-02 09:00:00', ['02 09:01', '02 15:00']],
  [startLimits, '2025-03-02 14:59:40', ['02 15:00', '02 15:00']],
])('limits the time %#', (limitsOf, time, expected) => expect(shown(limitsOf(time, now))).toEqual(expected))

// The `minglue` card has no `online` flag and still reads 空闲: a badge that doesn't report whether
// it is online can't count as offline.
it.each([
  [{ provider: 'hlv', recordUploadPattern: 'SIMULTANEITY' }, '当前 Wi-Fi/蓝牙不可用'],
  [{ provider: 'hlv', recordUploadPattern: 'SIMULTANEITY', online: true }, '工牌在线'],
  [{ provider: 'dudu' }, '工牌离线'],
  [{ provider: 'minglue', recordUploadPattern: 'SIMULTANEITY' }, '空闲'],
  [{ status: 1, startVisitTime: '2025-03-02 10:00:30' }, '开始接待：03/02 10:00'],
])('words the badge %o', (card, text) => expect(statusLine({ status: 2, ...card }).text).toBe(text))

function board(answer: Answers[string], canVisit: boolean) {
  backend = useBackend({ 'POST /ai-voice/app/visit/manager/start': answer })
  const host = { canVisit: () => canVisit, updateList: vi.fn(), openVisit: vi.fn() }
  return { ...host, ...useOperations(host) }
}
const card = { id: '1', saleId: '9', status: 2 }

it('goes on after a second, and still reports a late refusal', async () => {
  vi.useFakeTimers()
  const refusal = () => new Promise<object>(done => setTimeout(done, 5000, { code: '400', msg: '工牌离线' }))
  const { startOrEnd, updateList, operationOf } = board(refusal, false)
  const sending = startOrEnd(card, now)
  await vi.advanceTimersByTimeAsync(1000)
  await sending
  // The answer takes 5 s, so the delay wins the race in `startOrEnd`: the board has been reloaded
  // once and the operation stands without a failure.
  expect([updateList.mock.calls.length, operationOf(card)?.hasFailed]).toEqual([1, false])
  await vi.advanceTimersByTimeAsync(4000)
  expect([backend!.toasts, operationOf(card)?.hasFailed]).toEqual([['工牌离线'], true])
})

it('stays busy until the board shows what the server has done', async () => {
  vi.useFakeTimers()
  const success = () => new Promise<object>(done => setTimeout(done, 4000, {}))
  const { startOrEnd, updateList, forgetOutdated, operationOf } = board(success, false)
  const sending = startOrEnd(card, now)
  await vi.advanceTimersByTimeAsync(1000)
  await sending
  // After one second the operation is neither done nor failed, so this call must keep it. The
  // answer at 4 s sets `isDone` and reloads the board a second time, and only the next call drops
  // the operation.
  forgetOutdated([card])
  // The board may fail to load after the response.
  await vi.advanceTimersByTimeAsync(5000)
  expect([updateList.mock.calls.length, operationOf(card)?.hasFailed]).toEqual([2, false])
  forgetOutdated([card])
  expect(operationOf(card)).toBeUndefined()
})

it('repeats a failed start with the picked time, and forgets the failure once the reception runs', async () => {
  vi.useFakeTimers()
  const { startOrEnd, reStart, forgetOutdated, operationOf } = board({ code: '400' }, false)
  await startOrEnd(card, now - 3_600_000)
  await reStart(card)
  // Both requests must carry 14:00, an hour before `now`: `reStart` takes the time from the failed
  // operation, not from the clock.
  expect(backend!.requests.map(({ data }) => data.startVisitTime)).toEqual(
    Array(2).fill('2025-03-02 14:00:00'),
  )
  // While the status is still 2, the failed start belongs to the current state and stays. Status 1
  // means that the reception runs after all, so the failure goes.
  forgetOutdated([card])
  expect(operationOf(card)?.hasFailed).toBe(true)
  forgetOutdated([{ ...card, status: 1 }])
  expect(operationOf(card)).toBeUndefined()
})

it.each([
  [{}, 1],
  [{ code: '400' }, 0],
])('opens the visitor order only after a successful start: %o', async (answer, times) => {
  vi.useFakeTimers()
  const { startOrEnd, openVisit } = board(answer, true)
  await startOrEnd(card, now)
  expect(openVisit).toHaveBeenCalledTimes(times)
})
