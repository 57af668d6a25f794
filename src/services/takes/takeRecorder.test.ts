/*
 * Drives createTakeRecorder with a scripted manager and fake time. The tests start, stop or
 * collect, emit what the manager would report, and move the clock to just before an answer is due
 * and then onto it. `manager` and `recorder` are made anew before each test, and the scripted
 * methods read that shared `manager`, so a test steers them by setting `leftovers`, `feature` or
 * `isRecording`.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { createListeners } from '@/utils/recorder/listeners'
import { createTakeRecorder } from './takeRecorder'

const file = (tempFilePath: string, duration = 60) => ({ tempFilePath, duration, fileSize: 9, format: 'mp3' })

/** The app's recorder, as far as a review sees it; it reports only when the test says so. */
function scriptedManager() {
  const { emit, clear: _, ...listening } = createListeners()
  return {
    ...listening,
    emit,
    feature: 'panke',
    isRecording: false,
    leftovers: [] as ReturnType<typeof file>[],
    start: vi.fn((_options: object) => 7),
    stop: vi.fn(),
    resetStartFailedState: vi.fn(),
    deleteCache: vi.fn(),
    collectLateFiles: () => [],
    hasInterruptedTake: () => manager.leftovers.length > 0,
    // Answers at once with the oldest leftover and removes it; an empty path stands for nothing
    // recorded.
    stopForUpload: (answer: (result: object) => void) => answer(manager.leftovers.shift() ?? file('', 0)),
  }
}
let manager: ReturnType<typeof scriptedManager>
let recorder: ReturnType<typeof createTakeRecorder>

beforeEach(() => {
  vi.useFakeTimers()
  manager = scriptedManager()
  recorder = createTakeRecorder('panke', undefined, manager as never)
})
afterEach(() => void vi.useRealTimers())

describe('a start', () => {
  // The number is the time in ms until the answer: 300 confirms a start, 200 is an interruption
  // within that delay, 10,000 is the limit on silence, and 0 needs no timer. The last column holds
  // the arguments of `resetStartFailedState`.
  it.each<[string, (() => void) | undefined, number, string, object[]]>([
    ['confirmed after a moment', () => manager.emit('onStart'), 300, 'recording', []],
    [
      'interrupted right away',
      () => {
        manager.emit('onStart')
        setTimeout(() => manager.emit('onInterrupt', { reason: 'unexpected_stop' }), 200)
      },
      200,
      'occupied',
      [{ stopNative: false }],
    ],
    ['without a word', undefined, 10_000, 'occupied', [{ stopNative: true }]],
    [
      'refused',
      () => manager.emit('onError', { errMsg: '录音启动失败，code: 3，msg: Permission denied' }),
      0,
      'refused',
      [{ stopNative: false }],
    ],
    [
      'failed',
      () => manager.emit('onError', { errMsg: '录音启动失败，code: 5' }),
      0,
      'occupied',
      [{ stopNative: false }],
    ],
  ])('%s', async (_, report, ms, answer, resets) => {
    const heard = vi.fn()
    recorder.onInterrupted(heard)
    const start = vi.fn()
    void recorder.start(100).then(start)
    // Lets pending promises run, so that the start has reached the manager and is listening before
    // `report` emits.
    await vi.advanceTimersByTimeAsync(0)
    expect(manager.start.mock.calls[0][0]).toMatchObject({ feature: 'panke', duration: 100_000 })
    report?.()
    if (ms) await vi.advanceTimersByTimeAsync(ms - 1)
    if (ms) expect(start).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(start).toHaveBeenCalledWith(answer)
    expect(manager.resetStartFailedState.mock.calls.flat()).toEqual(resets)
    // While a start is awaited, its reports settle that start and do not reach the interruption
    // listener.
    expect(heard).not.toHaveBeenCalled()
  })

  it.each([
    ['may take 2 s in a shell that leaves the recording to the browser', {}, 'recording'],
    ['may not take 2 s with a recorder of the shell', { recorder: {} }, 'occupied'],
  ])('%s', async (_, phoneShell, answer) => {
    vi.stubGlobal('phoneShell', phoneShell)
    // The limit is fixed when the module loads, so the import must come after the stub.
    vi.resetModules()
    const { createTakeRecorder } = await import('./takeRecorder')
    const start = createTakeRecorder('panke', undefined, manager as never).start(100)
    setTimeout(() => manager.emit('onStart'), 2000)
    // 2000 ms until the report plus 300 ms to confirm it. With a limit of 1000 ms the start has
    // already given up and no longer listens.
    await vi.advanceTimersByTimeAsync(2300)
    expect(await start).toBe(answer)
    vi.unstubAllGlobals()
  })

  it('is busy when another feature records, and throws away what a failed start has left', async () => {
    // Session 0 settles the start as occupied without waiting for the limit.
    manager.start.mockReturnValue(0)
    // Collected before the manager is asked to start; with no late-file listener set, it goes
    // nowhere.
    manager.leftovers = [file('_doc/old.mp3')]
    expect(await recorder.start(100)).toBe('occupied')
    expect(manager.leftovers).toEqual([])
  })
})

it('hands the file over a moment after the stop, and tells of every other end', async () => {
  const heard = vi.fn()
  recorder.onInterrupted(heard)
  // Otherwise `stop` would collect a leftover instead of waiting for `onStop`.
  manager.isRecording = true
  const stopped = vi.fn()
  void recorder.stop().then(stopped)
  manager.emit('onStop', file('_doc/a.mp3'))
  await vi.advanceTimersByTimeAsync(299)
  expect(stopped).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(stopped).toHaveBeenCalledWith({ path: '_doc/a.mp3', seconds: 60, isLate: false })
  expect(heard).not.toHaveBeenCalled()

  // The stop has been answered, so this report counts as an interruption; the next one comes under
  // another feature and is ignored.
  manager.emit('onInterrupt', { reason: 'mic_occupied' })
  manager.feature = 'essay'
  manager.emit('onInterrupt', { reason: 'unexpected_stop' })
  expect(heard.mock.calls).toEqual([[{ reason: 'mic_occupied' }]])
})

it('keeps the sound of a web recorder in a file, which outlives a reload', async () => {
  const putBack = standIn('files', { writeFile: async (path: string) => ({ path }) })
  // A Blob instead of a path has to be written to a file first, and its type gives the ending:
  // audio/webm becomes .webm.
  manager.leftovers = [{ ...file(''), tempFilePath: new Blob(['sound'], { type: 'audio/webm' }) as never }]
  expect((await recorder.collect()).path).toMatch(/^_doc\/recordings\/\d+\.webm$/)
  putBack()
})
