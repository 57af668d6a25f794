/*
 * Plays whole recordings through the device, with a mocked capture and a map of file sizes in
 * place of the phone's files, while the code that queues and notes takes runs as it is. Each
 * capture that the mock opens points `speak` and `breakOff` at itself, so both reach the newest
 * one. The clock is fake: limits and seconds pass only when a test advances it. A first
 * recording's end stays open until `endFirst` is called.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { showToast } from '../dialogs'
import { PhoneError, standIn } from '../phone'
import { isRecording } from '../recording'
import { phoneFacts } from '../storage'
import { createBrowserDevice } from './browserDevice'
import { startCapture } from './capture'
import type { RecordedFile } from './device'
import { recordingNeeded, recordingSent } from './takes'

vi.mock('../dialogs')
vi.mock('./capture', () => ({ startCapture: vi.fn() }))
vi.mock('./screenOn', () => ({ keepScreenOn: () => () => {} }))

/** The phone's files, as sizes. */
let files: Map<string, number>
let room: number
/** No answer about a file comes before the app is killed. */
let isSlow = false
/**
 * Like `isSlow`, not reset by `beforeEach`: a test that sets it has to clear it again.
 */
let isUnreadable = false
let speak: (bytes: number) => void
let breakOff: () => void
/** The first recording's microphone lets go. */
let endFirst: () => void
let putBack: () => void

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  localStorage.clear()
  files = new Map()
  room = Infinity
  const firstEnd = new Promise<void>(resolve => (endFirst = resolve))
  let captures = 0
  vi.mocked(startCapture).mockImplementation(async (_, hear) => {
    // Only the first capture waits for `endFirst`; later ones end at once, so a test can let two
    // recordings overlap.
    const isFirst = !captures++
    breakOff = () => hear.broken(1)
    speak = bytes => hear.piece(new Blob(['x'.repeat(bytes)]), 1)
    return { kbps: 32, pause() {}, resume() {}, end: async () => void (isFirst && (await firstEnd)) }
  })
  putBack = standIn('files', {
    async writeFile(path: string, data: Blob, at = 0) {
      const used = [...files.values()].reduce((sum, size) => sum + size, 0)
      if (used + data.size > room) throw new PhoneError('refused', 'full')
      // The size after an append is offset plus piece: 1000 bytes written at 4000 make 5000. A
      // refused write throws before this, so the file keeps its old size.
      files.set(path, at + data.size)
      return { size: at + data.size }
    },
    async fileInfo(path: string) {
      if (isSlow) await new Promise(() => {})
      if (isUnreadable) throw new PhoneError('failed', 'connection lost')
      if (!files.has(path)) throw new PhoneError('notFound', path)
      return { size: files.get(path) }
    },
    filesIn: async () => [...files.keys()].map(path => ({ path, name: path.split('/').at(-1) })),
    removeFile: async (path: string) => files.delete(path),
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * The 10 ms let the start finish and move the clock on, which gives the next recording another
 * path, as paths contain the time. The array returned goes on collecting codes afterwards.
 */
async function record(device: ReturnType<typeof createBrowserDevice>) {
  const codes: number[] = []
  device.start({ rate: 16_000 }, ({ code }) => codes.push(code))
  await vi.advanceTimersByTimeAsync(10)
  return codes
}

it('hands over the recording that was stopped, not the one that has begun meanwhile', async () => {
  const device = createBrowserDevice()
  await record(device)
  speak(4000)
  const answers: RecordedFile[] = []
  device.stop(file => answers.push(file))
  // Starts while the first stop still waits for its microphone. From here `speak` feeds the second
  // recording, so the 8000 bytes must not show up in the first answer.
  await record(device)
  speak(8000)
  endFirst()
  await vi.advanceTimersByTimeAsync(10)
  device.stop(file => answers.push(file))
  await vi.advanceTimersByTimeAsync(10)
  expect(answers.map(({ size }) => size)).toEqual([4000, 8000])
  expect(answers[0].filePath).not.toBe(answers[1].filePath)
})

it('still has a recording when the app is killed during its stop, or when the next start fails', async () => {
  const device = createBrowserDevice()
  await record(device)
  speak(4000)
  endFirst()
  // The size is asked for but never comes, so this stop gives no answer, as if the app had died
  // there. The file and the note of the last take remain for the relaunched device.
  isSlow = true
  device.stop(() => {})
  await vi.advanceTimersByTimeAsync(10)
  isSlow = false
  const relaunched = createBrowserDevice()
  vi.mocked(startCapture).mockRejectedValueOnce(new Error('no microphone'))
  await record(relaunched)
  const answers: RecordedFile[] = []
  relaunched.stop(file => answers.push(file))
  await vi.advanceTimersByTimeAsync(10)
  expect(answers).toMatchObject([{ size: 4000 }])
})

it.each<[how: string, end: (device: ReturnType<typeof createBrowserDevice>) => void]>([
  ['is stopped', device => device.stop(() => {})],
  ['is interrupted', () => breakOff()],
])('counts as a running recording until it %s', async (_, end) => {
  const device = createBrowserDevice()
  await record(device)
  expect(isRecording()).toBe(true)
  end(device)
  // Checked without advancing the clock, and with the capture's end still pending: the recording
  // must stop counting at once, not when its file is finished.
  expect(isRecording()).toBe(false)
})

it('hands over a recording once its file can be read again, and calls it empty only when there is none', async () => {
  const device = createBrowserDevice()
  await record(device)
  speak(4000)
  endFirst()
  const sizes: number[] = []
  // Only the first stop ends a running recording; the next two ask for the last take again. An
  // unreadable file gives no answer at all, hence two sizes for three stops.
  for (const state of ['unreadable', 'fine', 'gone']) {
    isUnreadable = state === 'unreadable'
    if (state === 'gone') files.clear()
    device.stop(({ size }) => sizes.push(size))
    await vi.advanceTimersByTimeAsync(10)
  }
  expect(sizes).toEqual([4000, 0])
})

it('gives up a microphone that never opens, as nobody else could record until the next launch', async () => {
  vi.mocked(startCapture).mockReturnValueOnce(new Promise(() => {}))
  const device = createBrowserDevice()
  const codes = await record(device)
  await vi.advanceTimersByTimeAsync(30_000)
  // `isRecording` is read before the second `record` begins, as array elements are evaluated in
  // order. The error has no code of its own, so it is reported as 5.
  expect([codes, isRecording(), await record(device)]).toEqual([[5], false, [2]])
})

it('makes room by deleting what the server has', async () => {
  files.set('_doc/recordings/1.mp3', 5000)
  files.set('_doc/recordings/1799999999999.mp3', 5000)
  recordingSent('_doc/recordings/1.mp3')
  recordingSent('_doc/recordings/1799999999999.mp3')
  recordingNeeded('_doc/recordings/1799999999999.mp3')
  // Both old files take 10000, so the first three writes fail, with 1000, 2000 and 3000 bytes
  // waiting. The third failure deletes `1.mp3`, the fourth write stores all 4000, and the fifth
  // brings the recording to 5000. The other file stays because it is needed again.
  room = 10_500
  const codes = await record(createBrowserDevice())
  for (let second = 0; second < 5; second++) {
    speak(1000)
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect([codes, [...files.values()]]).toEqual([[2], [5000, 5000]])
  expect(phoneFacts.get('recordingsSent')).toEqual({})
  expect(showToast).not.toHaveBeenCalled()
})

it('says that the phone is full before it gives the recording up', async () => {
  room = 1000
  const codes = await record(createBrowserDevice())
  const toasts: number[] = []
  // The first second fills the room, and the other ten fail. The fifth failure in a row shows the
  // toast, at index 5; the tenth ends the recording with code 1.
  for (let second = 0; second < 11; second++) {
    speak(1000)
    await vi.advanceTimersByTimeAsync(1000)
    toasts.push(vi.mocked(showToast).mock.calls.length)
  }
  expect([codes, toasts]).toEqual([
    [2, 1],
    [0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1],
  ])
})
