/*
 * Records the microphone through MediaRecorder and tells the caller about starts, stops, pauses
 * and failures through `dispatch`. Starting secures the permission, discards what an earlier
 * recording left behind and opens a stream. Chunks gather while it runs, become one blob when the
 * recorder stops, and are then handed over as MP3 where conversion succeeds. The functions share
 * the stream, recorder, chunks and blob through one closure, so an instance holds one recording at
 * a time.
 */
import { logNote, reportError } from '@/platform/log'
import { PhoneError } from '@/platform/phone'
import type { RecorderEvent } from './recorder/machine'

/**
 * The first type that the browser supports is taken, so the order is the preference.
 */
const types = ['audio/webm;codecs=opus', 'audio/mp4']

/** Recorded sound of any kind that the browser can read, as MP3. */
export async function convertToMp3(data: Blob): Promise<Blob> {
  const { createMp3Encoder } = await import('@/platform/recorder/mp3')
  const rate = 16_000
  // Decoding resamples to the rate of the context, so the samples match the 16,000 per second the
  // encoder is created for. The context's length of one frame does not limit the decoded sound.
  const sound = await new OfflineAudioContext(1, 1, rate).decodeAudioData(await data.arrayBuffer())
  const [first, ...others] = Array.from({ length: sound.numberOfChannels }, (_, at) =>
    sound.getChannelData(at),
  )
  // Several channels are averaged into one: 0.2 and 0.6 give (0.2 + 0.6) / 2 = 0.4.
  const samples = others.length
    ? first.map(
        (value, at) => others.reduce((sum, channel) => sum + channel[at], value) / (others.length + 1),
      )
    : first
  const encoder = createMp3Encoder(rate)
  const pieces: Uint8Array<ArrayBuffer>[] = []
  // Each round encodes one second, 16,000 samples, and the last piece may be shorter. The pause
  // below comes when `at` is 0, 480,000, 960,000 and so on, that is once in 30 rounds.
  for (let at = 0; at < samples.length; at += rate) {
    pieces.push(encoder.encode(samples.subarray(at, at + rate)))
    // An hour of sound takes its time: the page stays alive.
    if (at % (rate * 30) === 0) await new Promise(resolve => setTimeout(resolve))
  }
  return new Blob([...pieces, encoder.end()], { type: 'audio/mpeg' })
}

/** The recorder of a web view that has no recording device: the browser's own, with MP3 at the end. */
export function createWebRecorder(
  dispatch: (event: RecorderEvent) => void,
  permission: { hasRecordPermission: boolean },
) {
  let webMediaStream: MediaStream | undefined
  let webMediaRecorder: MediaRecorder | undefined
  let webRecordChunks: Blob[] = []
  // Set by `onstop` only; undefined before that and after a cleanup.
  let webRecordBlob: Blob | undefined
  let webTimerInterval: ReturnType<typeof setInterval> | undefined
  let startTime = 0
  let recordDuration = 0

  // Takes an Error or plain text. `isOver` is true only for errors that MediaRecorder raises
  // itself.
  const fail = (thrown: unknown, isOver = false) => {
    const errMsg = (thrown as Error)?.message ?? String(thrown)
    dispatch({ is: 'hostFailed', error: { errMsg }, isOver })
  }
  // Whole seconds, rounded down: 3,999 ms give 3.
  const sinceStart = () => Math.floor((Date.now() - startTime) / 1000)
  // Writes to the object the caller passed in, so the caller sees the new permission too, and
  // returns the value.
  const allow = (is: boolean) => (permission.hasRecordPermission = is)

  // Looks without asking the user. "prompt" counts as no permission, and so does a query that
  // rejects.
  async function checkWebRecordPermission(): Promise<boolean> {
    if (!navigator.mediaDevices?.getUserMedia) {
      logNote('no recorder in this browser')
      return allow(false)
    }
    try {
      const { state } = await navigator.permissions.query({ name: 'microphone' as PermissionName })
      return allow(state === 'granted')
    } catch (thrown) {
      reportError('state of the microphone permission', thrown)
      return allow(false)
    }
  }

  async function requestWebRecordPermission(): Promise<boolean> {
    if (!navigator.mediaDevices?.getUserMedia) {
      logNote('no recorder in this browser')
      return allow(false)
    }
    try {
      // Opening a stream is what makes the browser ask. Only the answer is wanted here, so the
      // tracks are stopped at once to release the microphone.
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
      stream.getTracks().forEach(track => track.stop())
      return allow(true)
    } catch (thrown) {
      reportError('microphone permission', thrown)
      return allow(false)
    }
  }

  // Returns at once when the permission is already known, so the second call during a start does
  // not ask again.
  async function needPermission() {
    if (permission.hasRecordPermission || (await checkWebRecordPermission())) return
    if (!(await requestWebRecordPermission())) throw new PhoneError('denied', '没有录音权限')
  }

  async function initializeWebRecorder(): Promise<void> {
    try {
      await needPermission()
      // Has to run before the new stream is assigned: afterwards nothing would refer to the old
      // tracks, and they could no longer be stopped.
      cleanupWebRecording()
      // Plain values are wishes rather than demands: a device that cannot record at 8,000 Hz still
      // yields a stream.
      webMediaStream = await navigator.mediaDevices.getUserMedia({
        audio: { sampleRate: 8000, channelCount: 1, echoCancellation: true, noiseSuppression: true },
      })
      const mimeType = types.find(type => MediaRecorder.isTypeSupported(type)) ?? 'audio/webm'
      webMediaRecorder = new MediaRecorder(webMediaStream, { mimeType, audioBitsPerSecond: 16_000 })
      bind(webMediaRecorder)
    } catch (thrown) {
      reportError('recorder', thrown)
      throw thrown
    }
  }

  function bind(recorder: MediaRecorder) {
    recorder.ondataavailable = ({ data }) => data.size > 0 && webRecordChunks.push(data)
    // Time counts from here and not from the call of `start()`, so waiting for the user's
    // permission is not included.
    recorder.onstart = () => {
      webRecordChunks = []
      recordDuration = 0
      startTime = Date.now()
      dispatch({ is: 'hostStarted' })
      webTimerInterval = setInterval(() => (recordDuration = sinceStart()), 1000)
    }
    // The browser delivers the last chunk before this event, so the blob is complete. The event
    // sent here has no result; `handOver` sends another one that has.
    recorder.onstop = () => {
      clearInterval(webTimerInterval)
      webRecordBlob = new Blob(webRecordChunks, { type: recorder.mimeType || 'audio/webm' })
      dispatch({ is: 'hostStopped' })
    }
    recorder.onerror = event => {
      const { error = event } = event as Event & { error?: Error }
      reportError('recorder', error)
      fail(error, true)
    }
  }

  /** Unconverted data is better than none. */
  async function handOver() {
    // Without a blob the result has an empty path and a size of 0.
    let data = webRecordBlob
    if (data && /webm|mp4/.test(data.type)) {
      const unconverted = data
      data = await convertToMp3(data).catch(thrown => {
        reportError('recording kept in its own format', thrown)
        return unconverted
      })
    }
    dispatch({
      is: 'hostStopped',
      result: {
        tempFilePath: data ?? '',
        duration: recordDuration,
        fileSize: data?.size ?? 0,
        format: data?.type || 'audio/webm',
      },
    })
  }

  function cleanupWebRecording(): void {
    clearInterval(webTimerInterval)
    webMediaStream?.getTracks().forEach(track => track.stop())
    webMediaStream = undefined
    if (webMediaRecorder) {
      // The handlers go before `stop()` is called; otherwise the discarded recording would still
      // dispatch `hostStopped` and add its last chunk to the next one's list.
      Object.assign(webMediaRecorder, { ondataavailable: null, onstart: null, onstop: null, onerror: null })
      try {
        if (webMediaRecorder.state === 'recording') webMediaRecorder.stop()
      } catch (thrown) {
        reportError('recorder stop', thrown)
      }
    }
    webMediaRecorder = undefined
    webRecordChunks = []
    webRecordBlob = undefined
  }

  return {
    checkWebRecordPermission,
    requestWebRecordPermission,
    initializeWebRecorder,
    cleanupWebRecording,

    // A failure reaches the caller as a `hostFailed` event, not as a rejected promise.
    async start(): Promise<void> {
      try {
        await needPermission()
        await initializeWebRecorder()
        // The 1000 asks for a chunk of data each second instead of a single one at the end.
        if (webMediaRecorder?.state === 'inactive') webMediaRecorder.start(1000)
      } catch (thrown) {
        reportError('recorder start', thrown)
        fail(thrown)
      }
    },

    async stop(): Promise<void> {
      const recorder = webMediaRecorder
      if (!recorder) return
      try {
        // Leaves without stopping, so the recorder stays paused and can still be resumed.
        if (recorder.state === 'paused') return fail(`录音器状态错误: ${recorder.state}`)
        if (recorder.state === 'recording') {
          // Registered before `stop()` so that the event cannot be missed, and after the `onstop`
          // of `bind`, which therefore runs first: the blob exists once this resolves.
          const stopped = new Promise(resolve => recorder.addEventListener('stop', resolve, { once: true }))
          recorder.stop()
          await stopped
        }
        recordDuration = sinceStart()
        await handOver()
      } catch (thrown) {
        reportError('recorder stop', thrown)
        fail(thrown)
      }
    },

    pause(): void {
      // In any other state nothing is dispatched, so the caller's state does not change.
      if (webMediaRecorder?.state !== 'recording') return logNote('nothing to pause')
      try {
        webMediaRecorder.pause()
        dispatch({ is: 'hostPaused' })
      } catch (thrown) {
        reportError('recorder pause', thrown)
      }
    },
    resume(): void {
      if (webMediaRecorder?.state !== 'paused') return logNote('nothing to resume')
      try {
        webMediaRecorder.resume()
        dispatch({ is: 'hostResumed' })
      } catch (thrown) {
        reportError('recorder resume', thrown)
      }
    },
  }
}
