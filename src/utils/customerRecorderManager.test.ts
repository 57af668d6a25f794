/*
 * Drives the shared recorder with a scripted device and fake timers, and checks what listeners and
 * upload callbacks receive. Each test loads fresh modules, then plays the device's part:
 * `device.report` sends a status, and calling an entry of `device.stops` answers that stop
 * request. Calling `load` again within a test stands for a reload, which replaces the device and
 * the recorder but leaves localStorage as it was. Most rules concern ownership: a file belongs to
 * the feature and account that recorded it, however late it arrives.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { RecordedFile, RecordingDevice } from '@/platform/recorder'

type Report = Parameters<RecordingDevice['start']>[1]

/** A recording device that reports and answers only when the test says so. */
function scriptedDevice() {
  // Each start replaces `report`, so a status goes to the newest start. Stop callbacks pile up
  // instead, so a test can answer an old one late, twice or not at all.
  const device = {
    report: (() => {}) as Report,
    starts: [] as { rate: number; format?: string }[],
    stops: [] as ((file: Partial<RecordedFile>) => void)[],
    deleted: 0,
    start(options: { rate: number }, report: Report) {
      device.starts.push(options)
      device.report = report
    },
    stop: (answer: (file: Partial<RecordedFile>) => void, _filePath?: string) =>
      void device.stops.push(answer),
    pause: (answer: () => void) => answer(),
    resume: (answer: () => void) => answer(),
    deleteCache(answer?: () => void) {
      device.deleted += 1
      answer?.()
    },
    onElapsed() {},
  }
  return device
}

/**
 * `file` is a recording as the device describes it, `result` the same one as the recorder hands it
 * over: `filePath` turns into `tempFilePath` and `size` into `fileSize`.
 */
const file = (name: string, duration = 60) => ({
  filePath: `_doc/${name}.mp3`,
  duration,
  size: 1000,
  format: 'mp3',
})
const result = (name: string) => ({
  tempFilePath: `_doc/${name}.mp3`,
  duration: 60,
  fileSize: 1000,
  format: 'mp3',
})

/**
 * `load` reassigns these four, so a reference taken before a reload still points at the old device
 * or recorder.
 */
let device: ReturnType<typeof scriptedDevice>
let recorderAccount: typeof import('./recorder/account').recorderAccount
let takes: typeof import('./recorder/takes')
let recorder: (typeof import('./customerRecorderManager'))['customerRecorderManager']

/** As after a reload: the modules are new, the phone's storage is not. */
async function load() {
  // Without the reset the imports below would return the recorder that already exists, with its
  // state.
  vi.resetModules()
  device = scriptedDevice()
  const { standIn } = await import('@/platform/phone')
  standIn('recorder', { recordingDevice: () => device })
  standIn('files', { removeFile: async () => true })
  recorderAccount = (await import('./recorder/account')).recorderAccount
  takes = await import('./recorder/takes')
  recorder = (await import('./customerRecorderManager')).customerRecorderManager
}

/** What listeners hear, in order. */
function listen() {
  const heard: unknown[] = []
  recorder.onStart(() => heard.push('start'))
  recorder.onStop(stopped => heard.push(stopped))
  recorder.onError(error => heard.push(error.errMsg))
  recorder.onInterrupt(({ reason }) => heard.push(reason))
  return heard
}
/**
 * The array is returned at once and fills when the answer comes, so it can stay empty until the
 * test lets the device speak.
 */
const collect = (feature?: Parameters<typeof recorder.stopForUpload>[1]) => {
  const answers: unknown[] = []
  recorder.stopForUpload(answer => answers.push(answer), feature)
  return answers
}
/**
 * Code 2 is the device's word that it records; until then the start is only asked for and no start
 * event is heard.
 */
function record(feature: 'panke' | 'essay' | 'phone-record') {
  const session = recorder.start({ feature, sampleRate: 16_000 })
  device.report({ code: 2 })
  return session
}

beforeEach(async () => {
  vi.useFakeTimers()
  // Cleared before `load`, or the new recorder would find the previous test's take.
  localStorage.clear()
  await load()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('one recording', () => {
  it('starts once, stops once, and hands over its file a moment after the answer', () => {
    const heard = listen()
    record('panke')
    device.report({ code: 2 })
    expect(device.starts).toMatchObject([{ rate: 16_000, format: 'mp3', encode: 16 }])
    recorder.stop()
    // After a stop was asked for, neither status may count: code 2 is no second start, and code 1
    // is no unexpected stop.
    device.report({ code: 2 })
    device.report({ code: 1 })
    // The recorder stays busy until the stop is announced, 200 ms after the device's answer, so
    // 199 ms bring nothing and one more brings the file.
    expect(recorder.isRecording).toBe(true)
    device.stops[0](file('a'))
    device.stops[0](file('again'))
    vi.advanceTimersByTime(199)
    expect(heard).toEqual(['start'])
    vi.advanceTimersByTime(1)
    expect(heard).toEqual(['start', result('a')])
    expect(recorder.isRecording).toBe(false)
  })

  it('announces one file however often it is told to stop', () => {
    const heard = listen()
    recorder.onLateFile(() => heard.push('late file'))
    record('panke')
    recorder.stop()
    recorder.stop()
    // However many stop requests reached the device, all of them get the same file.
    for (const answer of device.stops) answer(file('a'))
    vi.runAllTimers()
    expect(heard).toEqual(['start', result('a')])
  })

  it('ends without a file when the device stays silent, and keeps what it brings later for who recorded', () => {
    const heard = listen()
    recorderAccount.id = () => 'ann'
    record('panke')
    recorder.durationSeconds = 42
    // The account is gone before the stop. The late file must still go to the one who was there at
    // the start.
    recorderAccount.id = () => ''
    recorder.stop()
    // After 3 s of silence the stop is announced without a file; its duration comes from the
    // counter, here 42.
    vi.advanceTimersByTime(3000)
    const error = 'native_stop_callback_timeout'
    const none = { tempFilePath: '', duration: 42, fileSize: 0, format: 'mp3', error }
    expect(heard).toEqual(['start', none])
    device.stops[0](file('late'))
    vi.runAllTimers()
    // The late file causes no second stop event. It waits in storage until its owner collects it.
    expect(heard).toHaveLength(2)
    recorderAccount.id = () => 'ann'
    expect(collect()).toEqual([result('late')])
  })

  it.each([
    [{ code: 1 }, 'unexpected_stop'],
    [{ code: 101 }, 'mic_occupied'],
    [{ code: 3, msg: 'Permission denied' }, '录音启动失败，code: 3，msg: Permission denied'],
    [{ code: 4 }, '录音启动失败，code: 4，msg: 未知错误'],
  ])('reports %o as "%s"', (status, told) => {
    // The status comes before any code 2, so the error is all that is heard. A status without
    // `msg` is told with a fixed text in its place.
    const heard = listen()
    recorder.start({ feature: 'panke' })
    device.report(status)
    expect(heard).toEqual([told])
    expect(recorder.isRecording).toBe(false)
  })

  it('counts its seconds once, however many views ask and whatever becomes of the clock', () => {
    const first = vi.fn()
    const second = vi.fn()
    recorder.startDurationTimer(first)
    recorder.startDurationTimer(second)
    vi.advanceTimersByTime(2000)
    // Measured by the wall clock, the third tick would add 14,401 seconds instead of 1.
    vi.setSystemTime(Date.now() + 4 * 3600_000)
    vi.advanceTimersByTime(1000)
    expect(first.mock.calls).toEqual([[1], [2], [3]])
    // While a timer runs, a further call returns early and its callback is dropped.
    expect(second).not.toHaveBeenCalled()
  })
})

describe('whose recording it is', () => {
  it('lets one listener upload the result of a session', () => {
    const session = recorder.beginSession('phone-record')
    // A start for the feature that opened the session joins it instead of counting a new one.
    expect(recorder.start({ feature: 'phone-record' })).toBe(session)
    expect([0, session - 1, session, session].map(recorder.markUploaded)).toEqual([false, false, true, false])
    recorder.endSession()
    // Ending a session keeps its number but clears the uploaded mark, so the same number can be
    // marked again.
    expect(recorder.markUploaded(session)).toBe(true)
  })

  it('refuses every other feature until the stop is announced', () => {
    record('panke')
    // The order counts: `start()` names no feature and returns 0 only because the `beginSession`
    // before it was refused.
    const refused = () => [
      recorder.beginSession('essay'),
      recorder.start(),
      recorder.start({ feature: 'essay' }),
      recorder.feature,
    ]
    expect(refused()).toEqual([0, 0, 0, 'panke'])
    // The refused feature cleans up after its failed start. That must not stop the recording of
    // the feature that holds the device.
    recorder.resetStartFailedState({ stopNative: true })
    expect(recorder.isRecording).toBe(true)
    // The feature that records gets its running session back, without a second start at the
    // device.
    expect(recorder.start({ feature: 'panke' })).toBe(1)
    expect(device.stops).toHaveLength(0)
    recorder.stop()
    device.stops[0](file('a'))
    // The device has answered, but the announcement is still 200 ms away, and until then the
    // others stay refused.
    expect(refused()).toEqual([0, 0, 0, 'panke'])
    vi.advanceTimersByTime(200)
    expect(recorder.start({ feature: 'essay' })).toBe(2)
    expect(device.starts).toHaveLength(2)
  })

  it('keeps a late stop answer from ending the next recording', () => {
    record('panke')
    recorder.stop()
    // A pending stop blocks its own feature too; the timeout after 3 s frees the recorder.
    expect(recorder.beginSession('panke')).toBe(0)
    vi.advanceTimersByTime(3000)
    expect(recorder.beginSession('panke')).toBe(2)
    const heard = listen()
    recorder.start()
    // This answers the later request without a file, so the new recording can begin. The first
    // request is answered only after that and must leave it running.
    device.stops[1]({})
    device.report({ code: 2 })
    device.stops[0](file('old'))
    vi.runAllTimers()
    expect(heard).toEqual(['start'])
    expect(recorder.isRecording).toBe(true)
  })

  it('saves an interrupted recording before the next one starts, for its own feature and person', () => {
    recorderAccount.id = () => 'ann'
    record('phone-record')
    device.report({ code: 101 })
    // The new start waits: the device is asked for the interrupted file first, and starts only
    // once that request is answered.
    recorder.start({ feature: 'essay' })
    expect(device.starts).toHaveLength(1)
    device.stops[0](file('interrupted'))
    expect(device.starts).toHaveLength(2)
    device.report({ code: 2 })
    expect(recorder.isRecording).toBe(true)

    // A wrong feature or a wrong account gets an empty result and does not use up the file. The
    // right owner gets it once.
    expect(collect('panke')).toMatchObject([{ tempFilePath: '' }])
    recorderAccount.id = () => 'ben'
    expect(collect('phone-record')).toMatchObject([{ tempFilePath: '' }])
    recorderAccount.id = () => 'ann'
    expect(collect('phone-record')).toEqual([result('interrupted')])
    expect(collect('phone-record')).toMatchObject([{ tempFilePath: '' }])
    // The file was already kept, so collecting it sends no further stop to the device, which is
    // recording for another feature.
    expect(device.stops).toHaveLength(1)
  })

  it('saves what a reload has interrupted before a voice message takes the device', async () => {
    record('phone-record')
    await load()
    // Awaited only after the answer below, because the promise settles when the device hands over
    // the file.
    const saved = recorder.setAside()
    device.stops[0](file('interrupted'))
    await saved
    expect(recorder.hasInterruptedTake('phone-record')).toBe(true)
    expect(collect('phone-record')).toEqual([result('interrupted')])
    expect(device.stops).toHaveLength(1)
  })

  it('keeps an interrupted recording when the next start fails before it is fetched', async () => {
    // The start is given up while the device still owes the interrupted file, so the take must
    // outlast the reset.
    const failStart = () => {
      recorder.start({ feature: 'essay' })
      recorder.resetStartFailedState({ stopNative: true })
    }
    record('phone-record')
    device.report({ code: 101 })
    failStart()
    device.stops.at(-1)!(file('first'))
    expect(collect('phone-record')).toEqual([result('first')])

    record('phone-record')
    device.report({ code: 101 })
    failStart()
    // This time a reload falls between the failed start and the answer, so the new recorder has to
    // ask the new device again.
    await load()
    const answers = collect('phone-record')
    device.stops[0](file('second'))
    expect(answers).toEqual([result('second')])
  })

  it('leaves a file with its first owner when the device hands it over again', () => {
    record('panke')
    recorder.stop()
    device.stops[0](file('a'))
    vi.runAllTimers()
    const heard = listen()
    record('essay')
    recorder.stop()
    // The same path comes back for another feature. It is known already, so the second stop is
    // announced without a file.
    device.stops[1](file('a'))
    vi.runAllTimers()
    expect(heard).toMatchObject(['start', { tempFilePath: '' }])
  })

  it('counts a late answer for the start that was given up, not for the next one', () => {
    recorder.start({ feature: 'panke' })
    // A start the device has not confirmed yet already keeps other features out.
    expect(recorder.beginSession('essay')).toBe(0)
    recorder.resetStartFailedState()
    recorder.start({ feature: 'panke' })
    recorder.resetStartFailedState({ stopNative: true })
    record('essay')
    // This answer belongs to the start that was given up. It must neither end the running
    // recording nor be kept as an interrupted one of that feature.
    device.stops[0](file('stub'))
    expect(recorder.isRecording).toBe(true)
    expect(recorder.hasInterruptedTake('essay')).toBe(false)
  })

  it('is free again after a stop that throws, and still has the recording', () => {
    record('panke')
    const { stop } = device
    device.stop = () => {
      throw new Error('gone')
    }
    // `stop` passes the device's error on to its caller, yet the recorder is released and the take
    // stays available to `stopForUpload`.
    expect(() => recorder.stop()).toThrow('gone')
    device.stop = stop
    const answers = collect('panke')
    device.stops[0](file('a'))
    expect(answers).toEqual([result('a')])
    expect(recorder.beginSession('essay')).not.toBe(0)
  })

  it('finds a recording by its path when a silent device has recorded another one since', async () => {
    const paths: unknown[] = []
    // Notes which path each stop request names. It wraps the current device, so it has to be
    // applied again after a reload.
    const watchStops = () => {
      const { stop } = device
      device.stop = (answer, path?: string) => {
        paths.push(path)
        stop(answer)
      }
    }
    watchStops()
    recorder.start({ feature: 'panke' })
    // The path arrives with the start status and is what identifies this recording later.
    device.report({ code: 2, filePath: '_doc/first.mp3' })
    device.report({ code: 1 })
    recorder.start({ feature: 'essay' })
    // The fetch of the first recording times out after 3 s, and the waiting start goes ahead
    // without it.
    vi.advanceTimersByTime(3000)
    device.report({ code: 2 })
    await load()
    watchStops()
    const answers = collect('panke')
    device.stops[0](file('first'))
    expect(answers).toEqual([result('first')])
    // Both requests name the first recording, the second one even though the device has recorded
    // another since and the page was reloaded.
    expect(paths).toEqual(['_doc/first.mp3', '_doc/first.mp3'])
    expect(recorder.hasInterruptedTake('panke')).toBe(false)
  })

  it('starts all the same when the interrupted recording cannot be fetched', () => {
    record('panke')
    device.report({ code: 1 })
    recorder.start({ feature: 'panke' })
    vi.advanceTimersByTime(3000)
    expect(device.starts).toHaveLength(2)
    // The waiting start has already gone ahead on the timeout, so the late answer must not trigger
    // it again.
    device.stops[0](file('late'))
    expect(device.starts).toHaveLength(2)
  })
})

describe('stopForUpload', () => {
  it('answers its caller alone, and one call at a time', () => {
    record('panke')
    device.report({ code: 1 })
    const heard = listen()
    const first = collect()
    const second = collect()
    device.stops[0](file('part'))
    vi.runAllTimers()
    // The first caller gets the file. The second call, made while the first was open, gets no
    // answer at all, and the listeners hear nothing.
    expect([first, second, heard]).toEqual([[result('part')], [], []])
    recorder.deleteCache()
    expect(device.deleted).toBe(1)
  })

  it('answers after 3 s without a file, and when the device throws', () => {
    record('panke')
    recorder.durationSeconds = 7
    const silent = collect()
    vi.advanceTimersByTime(3000)
    expect(silent).toMatchObject([{ tempFilePath: '', duration: 7, error: 'native_stop_callback_timeout' }])
    // Unlike `stop`, `stopForUpload` does not throw: the failure reaches the callback as a result
    // with `error` and `errMsg`.
    device.stop = () => {
      throw new Error('gone')
    }
    expect(collect()).toMatchObject([{ error: 'native_stop_failed', errMsg: 'gone' }])
  })

  it('hands over after a reload what was recorded until then', async () => {
    record('panke')
    await load()
    expect([recorder.hasInterruptedTake('panke'), recorder.hasInterruptedTake('essay')]).toEqual([
      true,
      false,
    ])
    // Asking for the wrong feature first must not use up the take that waits for its owner.
    expect(collect('essay')).toMatchObject([{ tempFilePath: '' }])
    const answers = collect('panke')
    device.stops[0](file('before'))
    expect(answers).toEqual([result('before')])
    expect(recorder.hasInterruptedTake('panke')).toBe(false)
  })

  it('finds a recording that was stopped a moment before the reload, and no other one', async () => {
    record('panke')
    recorder.stop()
    device.stops[0](file('noted'))
    vi.advanceTimersByTime(3000)
    // Released as if its owner were done with it, so that only the second recording can turn up
    // after the reload.
    takes.recordedFiles.release('_doc/noted.mp3')
    record('panke')
    recorder.stop()
    // No time passes after this answer, so the reload falls into the 200 ms before the
    // announcement.
    device.stops[1](file('torn off'))
    // Before the reload the file is still on its way to the stop listeners and does not count as
    // interrupted.
    expect(recorder.hasInterruptedTake('panke')).toBe(false)
    await load()
    // The answer is there at once, with no request to the new device, because the file was noted
    // when the old device delivered it.
    expect(collect('panke')).toEqual([result('torn off')])
    expect(recorder.hasInterruptedTake('panke')).toBe(false)
  })

  it('waits no longer for a silent device once its recording is deleted', () => {
    record('panke')
    collect('panke')
    vi.advanceTimersByTime(3000)
    // A timeout does not settle the matter: the device still owes the file, until `deleteCache`
    // gives it up.
    expect(recorder.hasInterruptedTake('panke')).toBe(true)
    recorder.deleteCache('panke')
    expect(recorder.hasInterruptedTake('panke')).toBe(false)
  })

  it('never deletes the newer recording of another feature', () => {
    record('panke')
    device.report({ code: 1 })
    collect()
    device.stops[0](file('mine'))
    record('essay')
    // By now the device holds the newer recording of the other feature, so the call must not reach
    // the device's own `deleteCache`.
    recorder.deleteCache('panke')
    expect(device.deleted).toBe(0)
  })
})

describe('the microphone permission', () => {
  const name = 'android.permission.RECORD_AUDIO'
  const none = { granted: [], deniedPresent: [], deniedAlways: [] }
  // Android is asked even when the state says granted, and a denial outweighs a grant in the same
  // answer. On iOS a denied state is final, although asking would grant it here; only a state of
  // not asked leads to the question.
  it.each([
    ['android', 'denied', { ...none, granted: [name] }, true],
    ['android', 'granted', { ...none, granted: [name], deniedPresent: [name] }, false],
    ['ios', 'denied', { ...none, granted: [name] }, false],
    ['ios', 'notAsked', { ...none, granted: [name] }, true],
    ['ios', 'unknown', { ...none, deniedPresent: [name] }, false],
  ])('%s, state %s', async (platform, state, asked, expected) => {
    const { standIn } = await import('@/platform/phone')
    standIn('system', { systemInfo: () => ({ platform }) })
    standIn('permissions', { permissionState: async () => state, askPermissions: async () => asked })
    expect(await recorder.requestRecordPermission()).toBe(expected)
  })
})
