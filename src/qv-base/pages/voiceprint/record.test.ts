/*
 * Drives `useVoiceprintRecord` through whole takes with a faked clock, a mocked recorder and a
 * backend with fixed answers. A take is a tap, three seconds of countdown, `onStart`, the time of
 * the recording and `onStop`; `take` goes through them in this order, and tests that need a moment
 * in between spell the steps out. After that the composable uploads the file and has its quality
 * checked, while the tests read its state and message. The tables at the end try the plain helpers
 * for quality, format and headers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { pageKey } from '@/platform/pages/hooks'
import { standIn } from '@/platform/phone'
import { customerRecorderManager } from '@/utils/customerRecorderManager'
import { useBackend } from '../../testing/backend'
import { setEstateInfoSync } from '../../utils/store'
import { qualityText } from './recordState'
import { describeRecordingFile, presignedUploadHeaders } from './upload'
import { useVoiceprintRecord } from './useVoiceprintRecord'

/** The app's recorder, as far as this page sees it; it reports only when the test says so. */
vi.mock('@/utils/customerRecorderManager', async () => {
  // Imported in here because `vi.mock` runs ahead of the imports at the top.
  const { createListeners } = await import('@/utils/recorder/listeners')
  return {
    customerRecorderManager: {
      ...createListeners(),
      platformType: 'APP_PLUS',
      feature: 'voiceprint',
      isRecording: false,
      start: vi.fn(() => 1),
      stop: vi.fn(),
      stopForUpload: vi.fn(),
      deleteCache: vi.fn(),
      resetStartFailedState: vi.fn(),
      hasInterruptedTake: () => false,
    },
  }
})
const manager = customerRecorderManager as any
/**
 * The async form lets promises settle between the timers; otherwise the clock would run ahead of
 * the steps that the composable awaits.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const file = { tempFilePath: '_doc/recordings/1.mp3', duration: 30, fileSize: 120_000, format: 'mp3' }

let backend: ReturnType<typeof useBackend>
let record: ReturnType<typeof useVoiceprintRecord>
let leave: () => void
const hide: (() => void)[] = []
const askPermissions = vi.fn(async (names: string[]) => ({
  granted: names,
  deniedPresent: [],
  deniedAlways: [],
}))
const sendPart = vi.fn(async (_part: object): Promise<object> => ({ code: '0', msg: '' }))
const removeFile = vi.fn(async () => true)
const replacePage = vi.fn(async (_url: string) => ({ ok: true }))
const putBack: (() => void)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  // Several tests count calls, so those of the test before have to go first.
  vi.clearAllMocks()
  manager.isRecording = false
  backend = useBackend({
    'POST /saas/file/upload:pre': { data: { fileId: 'f1', preSignedUrls: ['https://store/1'] } },
    'POST /saas/voiceprint/quality': { data: { pass: true, items: [] } },
  })
  putBack.push(
    standIn('permissions', { askPermissions, permissionState: async () => 'notAsked' }),
    standIn('http', { sendPart }),
    standIn('files', { removeFile }),
    standIn('pages', { replacePage }),
  )
  setEstateInfoSync({ id: '1101' })
  // The composable needs the setup of a component for what it injects and for noticing that the
  // page is left. The component itself draws nothing.
  const app = createApp({ setup: () => ((record = useVoiceprintRecord()), () => null) })
  // Stands for the page around the composable. Its hide hooks land in `hide`, where a test can
  // call them.
  app.provide(pageKey, { entry: {}, shown: ref(true), hooks: { hide } } as any)
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
})
afterEach(() => {
  leave()
  backend.end()
  // `splice(0)` empties the list while handing it over, so nothing is put back twice.
  putBack.splice(0).forEach(put => put())
  vi.useRealTimers()
})

/** Taps, waits for the countdown, and reports a take of this length. */
async function take(ms: number, result: object = file) {
  await record.start()
  await pass(3000)
  manager.emit('onStart')
  await pass(ms)
  manager.emit('onStop', result)
  // Moves no time, but lets the upload and the check after `onStop` run as far as their answers
  // take them.
  await pass(0)
}

// The file says 30 in the first row too, yet 28,900 ms are given up: the time between `onStart`
// and `onStop` decides. 29,000 ms is just `shortestTake`. A full-length take still fails without a
// path, or with an error beside its path.
it.each([
  [28_900, file, 'INTERRUPTED', '录音未达到 30 秒，本次录音已丢弃'],
  [29_000, file, 'PASS', ''],
  [30_000, { ...file, tempFilePath: '' }, 'ERROR', '未生成完整录音文件，请重新录制'],
  [30_000, { ...file, error: 'native_stop_callback_timeout' }, 'ERROR', '未生成完整录音文件，请重新录制'],
])('a take of %i ms: %j', async (ms, result, state, message) => {
  await take(ms, result)
  expect([record.state.value, record.message.value]).toEqual([state, message])
  expect(sendPart).toHaveBeenCalledTimes(state === 'PASS' ? 1 : 0)
  // A voice that was given up does not stay on the phone.
  if (state === 'INTERRUPTED') expect(removeFile).toHaveBeenCalledWith(file.tempFilePath)
})

it.each([
  ['POST /saas/file/upload:pre', '未获取到录音上传地址'],
  ['POST /saas/voiceprint/quality', '录音质量检测失败'],
])('reports an answer to %s without data in plain words', async (request, message) => {
  // For the upload, null data becomes `{}` and then lacks an address, so the user reads a sentence
  // instead of a TypeError.
  backend.answers[request] = { data: null }
  await take(30_000)
  expect([record.state.value, record.message.value]).toEqual(['ERROR', message])
})

// The last column counts requests for an upload address. A failed upload starts over and asks
// twice; after a failed check the file is already on the server, so only the check is repeated.
it.each([
  ['upload', 'POST /saas/file/upload:pre', 2],
  ['check', 'POST /saas/voiceprint/quality', 1],
])('sends the same take again after a failed %s', async (_, request, uploads) => {
  const answer = backend.answers[request]
  backend.answers[request] = { code: '-88', msg: '网络开小差～' }
  await take(30_000)
  expect([record.message.value, record.canSendAgain.value]).toEqual(['网络开小差～', true])
  // Sending again needs the same file, so a failure must not remove it.
  expect(removeFile).not.toHaveBeenCalled()
  backend.answers[request] = answer
  await record.sendAgain()
  expect([record.state.value, record.canSendAgain.value]).toEqual(['PASS', false])
  expect(backend.paths().filter(path => path === 'POST /saas/file/upload:pre')).toHaveLength(uploads)
})

it('ends a take after 30 seconds itself', async () => {
  await record.start()
  await pass(3000)
  manager.emit('onStart')
  // 29,999 ms and 1 more make exactly `takeLength`.
  await pass(29_999)
  expect(manager.stop).not.toHaveBeenCalled()
  await pass(1)
  expect(manager.stop).toHaveBeenCalledOnce()
})

it('asks for nothing while another feature records, and counts down once for two taps', async () => {
  manager.isRecording = true
  await record.start()
  expect(record.state.value).toBe('OCCUPIED')
  expect(askPermissions).not.toHaveBeenCalled()

  manager.isRecording = false
  // The second tap comes while the first is still under way, so the guard has to hold before the
  // countdown shows.
  await Promise.all([record.start(), record.start()])
  expect(askPermissions).toHaveBeenCalledOnce()
  expect([record.state.value, record.countdown.value]).toEqual(['COUNTDOWN', 3])
  await pass(3000)
  expect(manager.start).toHaveBeenCalledOnce()
})

it('gives the take up when another page or app comes in front', async () => {
  await record.start()
  await pass(3000)
  manager.emit('onStart')
  hide.forEach(hook => hook())
  // Read without any waiting: the take has to be given up within the hook itself.
  expect(record.state.value).toBe('INTERRUPTED')
  expect(manager.stopForUpload).toHaveBeenCalledOnce()
})

it.each<[string, () => void, string]>([
  [
    'somebody else has the microphone',
    () => manager.emit('onInterrupt', { reason: 'mic_occupied' }),
    'OCCUPIED',
  ],
  [
    'it is forbidden',
    () => manager.emit('onError', { errMsg: 'msg：Permission denied' }),
    'PERMISSION_DENIED',
  ],
  ['nothing is heard of the recorder', () => {}, 'OCCUPIED'],
])('does not start when %s', async (_, report, state) => {
  await record.start()
  await pass(3000)
  report()
  // In the last row the recorder stays silent, so the wait for its `onStart` has to run out within
  // these 5 seconds.
  await pass(5000)
  expect(record.state.value).toBe(state)
  expect(manager.resetStartFailedState).toHaveBeenCalledOnce()
})

it('gives an upload 60 seconds; a later answer changes nothing', async () => {
  let answer = (_: object) => {}
  // This one upload hangs until the test calls `answer`.
  sendPart.mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
  await take(30_000)
  // 1 ms short of the upload's limit of 60,000 ms.
  await pass(59_999)
  expect(record.state.value).toBe('UPLOADING')
  await pass(1)
  // The limit has already won the race, so this success must not bring the take any further.
  answer({ code: '0' })
  await pass(0)
  expect([record.state.value, record.message.value]).toEqual(['ERROR', '录音上传超时'])
  expect(backend.paths()).not.toContain('POST /file/upload/complete')
})

it('changes nothing any more once the page is left', async () => {
  let answer = (_: object) => {}
  backend.answers['POST /saas/voiceprint/quality'] = () => new Promise(resolve => (answer = resolve))
  await take(30_000)
  expect(record.state.value).toBe('CHECKING')
  leave()
  answer({ data: { pass: true, items: [] } })
  await pass(0)
  // Leaving sets the state back, and the answer that arrives afterwards would have made it PASS.
  expect(record.state.value).toBe('IDLE')
  expect(removeFile).toHaveBeenCalledWith(file.tempFilePath)
})

it("shows the server's words, and stays ready to submit again", async () => {
  await take(30_000)
  // Without a project there is nothing to submit to. The state returns to PASS, so the same take
  // can be submitted later on.
  setEstateInfoSync({})
  await record.submit()
  expect([record.state.value, record.message.value]).toEqual(['PASS', '暂未获取到当前项目，请稍后重试'])

  setEstateInfoSync({ id: '1101' })
  backend.answers['POST /saas/voiceprint/task'] = { code: '7', msg: '已有声纹正在生成' }
  await record.submit()
  expect([record.state.value, record.message.value]).toEqual(['PASS', '已有声纹正在生成'])
  expect(replacePage).not.toHaveBeenCalled()

  backend.answers['POST /saas/voiceprint/task'] = {}
  await record.submit()
  // `f1` is the id from the upload, and `1101` comes from the stored estate.
  expect(backend.requests.at(-1)?.data).toEqual({ fileId: 'f1', projectId: '1101' })
  expect(replacePage).toHaveBeenCalledWith('/qv-base/pages/voiceprint/task?fileId=f1')
})

it.each([
  [{ key: 'duration', passed: false }, {}, '不足'],
  [{ key: 'noise' }, {}, '正常'],
  [{ key: 'clarity', passed: false }, { speechLevelDbfs: -40 }, '过小'],
  [{ key: 'clarity', passed: false }, { speechLevelDbfs: -5 }, '过大'],
  [{ key: 'clarity', passed: false }, { speechLevelDbfs: -20, clippingRatio: 0.01 }, '爆音'],
  [{ key: 'clarity', passed: false }, { speechLevelDbfs: -20, clippingRatio: 0.001 }, '异常'],
  [{ key: 'clarity', passed: false }, undefined, '异常'],
  [{ key: 'clarity', passed: false }, { speechLevelDbfs: null, clippingRatio: null }, '异常'],
  [{ key: 'noise', passed: null }, null, '正常'],
])('says of %j with %j: %s', (item, payload, text) =>
  expect(qualityText(item as any, payload as any)).toBe(text),
)

it.each([
  [undefined, 'mp3'],
  ['audio/mp4', 'm4a'],
  ['audio/WAV', 'wav'],
  ['audio/webm;codecs=opus', 'webm'],
])('uploads the format %s as %s', async (format, extension) => {
  // The name contains the current time, so it is taken out and matched by pattern.
  const { fileName, ...described } = await describeRecordingFile({ ...file, format })
  expect(described).toEqual({ source: file.tempFilePath, fileSize: 120_000, extension })
  expect(fileName).toMatch(new RegExp(`^voiceprint_\\d+\\.${extension}$`))
})

// A type counts in whatever capitals it is written, so no empty one is added beside it. Entries
// without a name or with null are dropped, but 0 is a value and goes out as '0'.
it.each([
  [
    { 'content-TYPE': 'audio/mpeg', '': 'x', a: null, b: 0 },
    { 'content-TYPE': 'audio/mpeg', b: '0' },
  ],
  [{}, { 'Content-Type': '' }],
])('sends the signed headers %j', (given, sent) => expect(presignedUploadHeaders(given)).toEqual(sent))
