/** Phone recordings whose files come late, on a device that answers when the test says so. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { RecordedFile, RecordingDevice } from '@/platform/recorder'

/**
 * The mock factories are hoisted above this file's own constants, so what they use is made in
 * `vi.hoisted`. `estate` is one shared object; changing its id switches the project under a
 * running store.
 */
const { save, hasRecord, upload, estate } = vi.hoisted(() => ({
  save: vi.fn(async (_: any) => {}),
  hasRecord: vi.fn(async (..._: unknown[]) => false),
  upload: vi.fn(),
  estate: { id: 'A' },
}))
vi.mock('@/api/phoneRecordApi', () => ({ savePhoneRecord: save, hasPhoneRecord: hasRecord }))
vi.mock('@/platform/dialogs')
vi.mock('@/qv-base/utils/store', () => ({
  getLoginInfoSync: () => ({ userinfo: { id: 'ann' }, tenant: { id: 't' } }),
  getEstateInfoSync: () => estate,
}))
vi.mock('@/qv-base/utils/sliceFile', () => ({
  uploadFileInParts: async ({ filePath }: { filePath: string }) => {
    upload(filePath)
    // Each upload makes a new file.
    return { code: '0', data: { fileId: `${filePath}#${upload.mock.calls.length}` } }
  },
}))

let report: Parameters<RecordingDevice['start']>[1]
/**
 * One entry for each stop request, oldest first; the device stays silent until a test calls one.
 */
let answers: ((file: RecordedFile) => void)[]
let store: typeof import('./recordStore')

/** As after a reload: only the phone's storage is left. */
async function launch() {
  vi.clearAllTimers()
  vi.resetModules()
  answers = []
  const { standIn } = await import('@/platform/phone')
  const device = {
    start: (_: object, hear: typeof report) => void (report = hear),
    stop: (answer: (file: RecordedFile) => void) => void answers.push(answer),
    deleteCache() {},
    onElapsed() {},
  }
  standIn('recorder', { recordingDevice: () => device })
  standIn('files', { removeFile: async () => true })
  standIn('permissions', {
    askPermissions: async (granted: string[]) => ({ granted, deniedPresent: [], deniedAlways: [] }),
  })
  store = await import('./recordStore')
  store.restorePhoneRecord()
}
/**
 * The async form lets promise callbacks run between timers.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
async function record() {
  await store.startRecordR()
  report({ code: 2 })
  await pass(5000)
}
async function handOver(answer: (file: RecordedFile) => void, name: string) {
  answer({ filePath: `_doc/${name}.mp3`, duration: 5, size: 9, format: 'mp3' })
  await pass(1000)
}
/**
 * Drops the upload number, so '_doc/late.mp3#1' reads '_doc/late.mp3'.
 */
const saved = () =>
  save.mock.calls.map(([{ fileId, estateId, recordTime }]) => [fileId.split('#')[0], estateId, recordTime])

beforeEach(async () => {
  // A fixed clock makes the expected record time exact; it is written without leading zeros, as
  // 9:5:7.
  vi.useFakeTimers({ now: new Date(2026, 0, 3, 9, 5, 7) })
  localStorage.clear()
  save.mockClear()
  upload.mockClear()
  estate.id = 'A'
  await launch()
})
afterEach(() => void vi.useRealTimers())

it.each([
  ['was cut off by a call', () => report({ code: 101 })],
  ['was stopped', () => {}],
])('uploads a recording that %s as soon as a slow device hands it over', async (_, interrupt) => {
  await record()
  interrupt()
  store.stopRecord()
  await pass(3000)
  expect(store.recordStore).toMatchObject({ recordInterrupted: true, isUpload: false })
  expect(saved()).toEqual([])
  // No call to the store follows: the file's arrival alone must start the upload.
  await handOver(answers[0], 'late')
  expect(saved()).toEqual([['_doc/late.mp3', 'A', '2026-1-3 9:5:7']])
  expect(store.isPhoneRecordBusy()).toBe(false)
})

it('uploads a late file also when the device answers only the first of two requests for it', async () => {
  await record()
  store.stopRecord()
  await pass(3000)
  store.stopRecord()
  await handOver(answers[0], 'late')
  await pass(3000)
  expect(saved()).toHaveLength(1)
  expect(store.isPhoneRecordBusy()).toBe(false)
})

it('saves a late file with its own project and start time, whatever is started meanwhile', async () => {
  await record()
  store.stopRecord()
  await pass(3000)
  estate.id = 'B'
  await record()
  await handOver(answers[0], 'late')
  store.stopRecord()
  // `slice` copies the list, so requests made during the loop stay unanswered.
  for (const answer of answers.slice(1)) await handOver(answer, 'second')
  await launch()
  store.stopRecord()
  await pass(5000)
  expect(saved()).toContainEqual(['_doc/late.mp3', 'A', '2026-1-3 9:5:7'])
})

it('never brings back a recording that the user has given up', async () => {
  await record()
  report({ code: 101 })
  store.stopRecord()
  await pass(3000)
  store.dismissInterrupt()
  await handOver(answers[0], 'late')
  expect(store.isPhoneRecordBusy()).toBe(false)
  estate.id = 'B'
  await record()
  store.stopRecord()
  await handOver(answers.at(-1)!, 'second')
  // Just one save is expected, so the file handed over after the dismissal must have been dropped.
  expect(saved()).toEqual([['_doc/second.mp3', 'B', expect.any(String)]])
})

it('uploads a recording once when the app is reloaded right after the upload', async () => {
  await record()
  store.stopRecord()
  await handOver(answers[0], 'only')
  await launch()
  expect(store.isPhoneRecordBusy()).toBe(false)
  store.stopRecord()
  await pass(5000)
  // `save` outlives the relaunch, so the count covers both runs of the store.
  expect(saved()).toHaveLength(1)
})

const unanswered = { code: '-88' }
const refused = { code: '400' }
const stored = async () => true
const missing = async () => false
const unseen = async () => Promise.reject({ code: '403' })

// The last column lists the file of each save. '#1' twice means a second save with the file
// already uploaded; '#2' means a fresh upload after a refusal; a lone '#1' means the lookup found
// the recording and no second save was sent.
it.each([
  ['its answer was lost', unanswered, stored, ['#1']],
  ['its request was lost', unanswered, missing, ['#1', '#1']],
  ['its answer was lost, but the user may not see the list', unanswered, unseen, ['#1', '#1']],
  ['it was refused', refused, stored, ['#1', '#2']],
])('sends no second recording after a save of which %s', async (_, failure, look, files) => {
  // Runs the retry once in the same store and once after a relaunch, where it must work from
  // storage.
  for (const restarts of [false, true]) {
    // Only the first save of a round fails. Clearing `upload` also restarts the numbering at '#1'.
    save.mockReset().mockRejectedValueOnce(failure)
    upload.mockClear()
    hasRecord.mockClear().mockImplementation(look)
    await record()
    store.stopRecord()
    await handOver(answers.at(-1)!, `talk${restarts}`)
    expect(store.recordStore).toMatchObject({ recordInterrupted: true, isUpload: false })
    if (restarts) await launch()
    store.stopRecord()
    await pass(1000)
    expect(save.mock.calls.map(([{ fileId }]) => fileId.slice(-2))).toEqual(files)
    expect(store.isPhoneRecordBusy()).toBe(false)
  }
  // `saved()` holds the second round only, the one with the relaunch, hence 'talktrue'.
  if (failure === unanswered)
    expect(hasRecord).toHaveBeenCalledWith('ann', saved()[0][2], 5, '_doc/talktrue.mp3#1')
})
