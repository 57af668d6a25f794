/*
 * Runs the browser recorder against stubbed globals and checks the events it dispatches. The fake
 * MediaRecorder calls its handlers synchronously and decoding rejects, so neither a microphone nor
 * a codec is needed. Each test starts with a new recorder and an empty list of events.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { RecorderEvent } from './recorder/machine'
import { createWebRecorder } from './webRecorder'

class FakeMediaRecorder extends EventTarget {
  static supported = ['audio/mp4']
  static isTypeSupported = (type: string) => FakeMediaRecorder.supported.includes(type)
  state = 'inactive'
  mimeType: string
  ondataavailable?: (event: { data: Blob }) => void
  onstart?: () => void
  onstop?: () => void
  constructor(_stream: unknown, { mimeType }: { mimeType: string }) {
    super()
    this.mimeType = mimeType
  }
  start() {
    this.state = 'recording'
    this.onstart?.()
  }
  pause() {
    this.state = 'paused'
  }
  /**
   * The order matters: the last chunk, then `onstop`, which builds the blob from the chunks, then
   * the event that the recorder's `stop()` waits for.
   */
  stop() {
    this.state = 'inactive'
    this.ondataavailable?.({ data: new Blob(['sound']) })
    this.onstop?.()
    this.dispatchEvent(new Event('stop'))
  }
}

/**
 * Makes `convertToMp3` reject, which sends `handOver` down its fallback.
 */
class UnreadableSound {
  decodeAudioData = () => Promise.reject(new Error('unreadable'))
}

let heard: RecorderEvent[]
let recorder: ReturnType<typeof createWebRecorder>
const last = () => heard.at(-1)!

/**
 * Without an argument there is no `mediaDevices` at all. The state "prompt" counts as not granted,
 * so the recorder goes on to call `getUserMedia`.
 */
function browserWith(getUserMedia?: () => Promise<unknown>) {
  vi.stubGlobal('navigator', {
    mediaDevices: getUserMedia && { getUserMedia },
    permissions: { query: async () => ({ state: 'prompt' }) },
  })
}
beforeEach(() => {
  vi.stubGlobal('MediaRecorder', FakeMediaRecorder)
  vi.stubGlobal('OfflineAudioContext', UnreadableSound)
  browserWith(async () => ({ getTracks: () => [] }))
  heard = []
  recorder = createWebRecorder(event => heard.push(event), { hasRecordPermission: false })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('hands over the sound as it is when it cannot be converted', async () => {
  await recorder.start()
  expect(heard).toEqual([{ is: 'hostStarted' }])
  await recorder.stop()
  // Two `hostStopped` events arrive, and the last one carries the result: 5 bytes for "sound", and
  // 0 because less than a second has passed.
  const { result } = last() as RecorderEvent & { is: 'hostStopped' }
  expect(result).toMatchObject({ format: 'audio/mp4', fileSize: 5, duration: 0 })
  expect(result!.tempFilePath).toBeInstanceOf(Blob)
})

it('refuses to stop while it is paused', async () => {
  await recorder.start()
  recorder.pause()
  await recorder.stop()
  expect(last()).toEqual({ is: 'hostFailed', error: { errMsg: '录音器状态错误: paused' }, isOver: false })
})

it.each([
  ['no microphone at all', undefined],
  ['a refusal', () => Promise.reject(new Error('no'))],
])('fails to start with %s', async (_, getUserMedia) => {
  browserWith(getUserMedia)
  await recorder.start()
  expect(heard).toEqual([{ is: 'hostFailed', error: { errMsg: '没有录音权限' }, isOver: false }])
  expect(await recorder.checkWebRecordPermission()).toBe(false)
})
