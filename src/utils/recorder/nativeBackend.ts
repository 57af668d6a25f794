import { logNote, reportError } from '@/platform/log'
import type { RecordedFile, RecordingDevice } from '@/platform/recorder'
import {
  holdsOthersTake,
  isSameOwner,
  type Effect,
  type Owner,
  type RecorderEvent,
  type RecorderState,
} from './machine'
import { takes } from './takes'
import { noFile, type RecorderStartOptions, type RecordingResult } from './types'

const answerLimit = 3000

/** `fileSize` is what some devices call the size. */
const resultOf = (file: Partial<RecordedFile> & { fileSize?: number } = {}): RecordingResult => ({
  tempFilePath: file.filePath || '',
  duration: file.duration || 0,
  fileSize: file.fileSize || file.size || 0,
  format: file.format || 'mp3',
})

interface Recorder {
  state(): RecorderState
  seconds(): number
  dispatch(event: RecorderEvent): void
  frame(frame: unknown): void
  keepLate(owner: Owner, result: RecordingResult): void
}

const silence = (about: Partial<RecordingResult> = {}) =>
  noFile({ ...about, error: 'native_stop_callback_timeout' })

/** Does on the phone's recording device what the machine asks for, and tells it what comes back. */
export function createNativeBackend(plugin: RecordingDevice, recorder: Recorder) {
  /** Owners of recordings whose files the device has not handed over yet. */
  const owed = new Set<Owner>()
  const owes = (owner: Owner) => [...owed].some(one => isSameOwner(one, owner))

  /**
   * A device may answer late, twice or never. Without an answer in time `hear` gets none, and once more when the
   * answer comes after all.
   */
  function stopDevice(owner: Owner, hear: (result?: RecordingResult) => void) {
    let isAnswered = false
    const limit = setTimeout(() => {
      owed.add(owner)
      hear()
    }, answerLimit)
    plugin.stop(file => {
      if (isAnswered) return
      isAnswered = true
      owed.delete(owner)
      clearTimeout(limit)
      hear(resultOf(file))
    })
  }

  return {
    owes,
    start(options: RecorderStartOptions, token: number, account: string) {
      plugin.start(
        {
          format: options.format,
          rate: options.sampleRate!,
          encode: 16,
          channel: options.numberOfChannels,
          saveDir: '',
          showNotification: true,
          notificationName: '',
          notificationText: '正在录音中,不要关闭应用',
        },
        ({ code, msg }) => recorder.dispatch({ is: 'status', token, code, msg, account }),
      )
      plugin.onElapsed(duration => recorder.frame({ duration }))
    },

    fetch({ token, owner }: Effect & { do: 'fetch' }) {
      try {
        stopDevice(owner, result => recorder.dispatch({ is: 'fetched', token, owner, result }))
      } catch (thrown) {
        // The new recording starts after the limit all the same.
        reportError('last recording', thrown)
      }
    },

    stop: ({ token, owner }: Effect & { do: 'stop' }) =>
      stopDevice(owner, result => {
        if (!result) logNote('recorder silent after its stop')
        recorder.dispatch({ is: 'stopped', token, owner, result, seconds: recorder.seconds() })
      }),

    /** What the owner recorded, to the callback alone. */
    stopForUpload(owner: Owner, callback: (result: RecordingResult) => void) {
      const state = recorder.state()
      const duration = recorder.seconds()
      if (state.stopForUploadInFlight) return logNote('upload stop already running')
      const isRunning = state.isRecording || state.isStarting
      const hasOwn = isRunning ? state.feature === owner.feature : !!state.take && !state.take.isCollected
      const isOthers = isRunning ? !hasOwn : holdsOthersTake(state, owner)
      if (isOthers || (!hasOwn && takes.has(owner)))
        return callback(takes.collect(owner) ?? (owes(owner) ? silence() : noFile()))

      recorder.dispatch({ is: 'stopForUpload' })
      const { nativeStartToken: token, sessionId: session } = recorder.state()
      const { recordingId } = state.take ?? state
      const recorded = { ...owner, recordingId }
      let isFinished = false
      const finish = (result: RecordingResult) => {
        isFinished = true
        recorder.dispatch({ is: 'handedOver', token, session, isAnswered: !result.error })
        callback({ ...result, recordingId })
      }
      try {
        stopDevice(recorded, result => {
          if (isFinished) return result?.tempFilePath ? recorder.keepLate(recorded, result) : undefined
          if (!result) logNote('recorder silent after its upload stop')
          finish(result ?? silence({ duration }))
        })
      } catch (thrown) {
        reportError('recorder stop for the upload', thrown)
        if (isFinished) return
        finish(noFile({ duration, error: 'native_stop_failed', errMsg: (thrown as Error).message }))
      }
    },

    resetStop() {
      try {
        plugin.stop(() => recorder.dispatch({ is: 'resetStopped' }))
      } catch (thrown) {
        reportError('recorder stop after a failed start', thrown)
      }
    },

    pause: (answer: () => void) => plugin.pause(answer),
    resume: (answer: () => void) => plugin.resume(answer),

    /** Only what this owner had interrupted: another feature may still be sending the newest file. */
    deleteCache(owner: Owner, answer: () => void) {
      const { isRecording, isStarting, take } = recorder.state()
      const isMeant = (one: Owner) =>
        isSameOwner(one, owner) && one.recordingId === (owner.recordingId ?? one.recordingId)
      if (isRecording || isStarting || !take || !isMeant(take)) return answer()
      plugin.deleteCache(() => {
        for (const one of owed) if (isMeant(one)) owed.delete(one)
        recorder.dispatch({ is: 'deleted' })
        answer()
      })
    },
  }
}
