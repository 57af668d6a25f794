import { logNote, reportError } from '@/platform/log'
import type { RecordedFile, RecordingDevice } from '@/platform/recorder'
import {
  isSameOwner,
  recordingOf,
  type Effect,
  type Owner,
  type RecorderEvent,
  type RecorderState,
} from './machine'
import { deleteFile, recordedFiles } from './takes'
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
  /** Recordings whose files the device has not handed over in time. */
  let owed = recordedFiles.owed()
  const setOwed = (now: Owner[]) => recordedFiles.setOwed((owed = now))
  const isSame = (a: Owner, b: Owner) => a === b || (!!a.filePath && a.filePath === b.filePath)
  /** Nobody wants these files any more. */
  const givenUp: Owner[] = []
  const owes = (owner: Owner) => owed.some(one => isSameOwner(one, owner))

  /**
   * A device may answer late, twice or never. Without an answer in time `hear` gets none, and once more when the
   * answer comes after all.
   */
  function stopDevice(owner: Owner, hear: (result?: RecordingResult) => void) {
    let isAnswered = false
    const limit = setTimeout(() => {
      setOwed([...owed.filter(one => !isSame(one, owner)), owner])
      hear()
    }, answerLimit)
    try {
      plugin.stop(file => {
        if (isAnswered) return
        isAnswered = true
        clearTimeout(limit)
        setOwed(owed.filter(one => !isSame(one, owner)))
        const result = resultOf(file)
        const isGivenUp = givenUp.some(one => isSame(one, owner))
        // A device may hand over an older file, above all when the start was never confirmed.
        const isOther = !('isCollected' in owner) || recordedFiles.isKnown(result.tempFilePath)
        hear(isGivenUp || isOther ? noFile() : result)
        if (isGivenUp) deleteFile(result.tempFilePath)
      }, owner.filePath)
    } catch (thrown) {
      clearTimeout(limit)
      throw thrown
    }
  }

  return {
    owes,
    start(options: RecorderStartOptions, token: number) {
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
        status => recorder.dispatch({ ...status, is: 'status', token }),
      )
      plugin.onElapsed(duration => recorder.frame({ duration }))
    },

    fetch({ token, owner }: Effect & { do: 'fetch' }) {
      const hear = (result?: RecordingResult) => recorder.dispatch({ is: 'fetched', token, owner, result })
      try {
        stopDevice(owner, hear)
      } catch (thrown) {
        reportError('last recording', thrown)
        hear()
      }
    },

    stop({ token, owner }: Effect & { do: 'stop' }) {
      try {
        stopDevice(owner, result => {
          if (!result) logNote('recorder silent after its stop')
          recorder.dispatch({ is: 'stopped', token, owner, result, seconds: recorder.seconds() })
        })
      } catch (thrown) {
        recorder.dispatch({ is: 'stopFailed' })
        throw thrown
      }
    },

    /** What the owner recorded, to the callback alone. */
    stopForUpload(owner: Owner, callback: (result: RecordingResult) => void) {
      const state = recorder.state()
      const duration = recorder.seconds()
      // Its start still waits for an earlier recording.
      if (state.fetchDue && state.feature === owner.feature)
        recorder.dispatch({ is: 'reset', stopNative: true })
      const atDevice = recordingOf(state, owner)
      const isStopping = !!state.stopForUploadInFlight
      // What the previous user recorded is already on its way to them.
      const newest = isStopping && atDevice?.account !== owner.account ? undefined : atDevice
      if (newest && isStopping) return logNote('upload stop already running')
      const kept = newest ? undefined : recordedFiles.collect(owner)
      const recording = newest ?? owed.find(one => one.filePath && isSameOwner(one, owner))
      if (kept || !recording) return callback(kept ?? (owes(owner) ? silence() : noFile()))

      if (newest) recorder.dispatch({ is: 'stopForUpload' })
      const { nativeStartToken: token, sessionId: session } = recorder.state()
      const settle = (owner?: Owner) =>
        newest && recorder.dispatch({ is: 'handedOver', token, session, owner })
      const { recordingId } = recording
      let isFinished = false
      const finish = (result: RecordingResult) => {
        isFinished = true
        callback({ recordingId, ...result })
      }
      try {
        stopDevice(recording, result => {
          settle(result && recording)
          if (isFinished) return result?.tempFilePath ? recorder.keepLate(recording, result) : undefined
          if (!result) logNote('recorder silent after its upload stop')
          // The response to an earlier stop may have brought the file.
          if (!result?.tempFilePath)
            return finish(recordedFiles.collect(recording) ?? result ?? silence({ duration }))
          recordedFiles.keep(recording, result, true)
          finish(result)
        })
      } catch (thrown) {
        reportError('recorder stop for the upload', thrown)
        if (isFinished) return
        settle()
        finish(noFile({ duration, error: 'native_stop_failed', errMsg: (thrown as Error).message }))
      }
    },

    /** Ends a start that the device has not confirmed, and that nobody waits for any more. */
    resetStop() {
      try {
        plugin.stop(() => {})
      } catch (thrown) {
        reportError('recorder stop after a failed start', thrown)
      }
    },

    pause: (answer: () => void) => plugin.pause(answer),
    resume: (answer: () => void) => plugin.resume(answer),

    /** Only what this owner had interrupted: another feature may still be sending the newest file. */
    deleteCache(owner: Owner) {
      const { isRecording, isStarting, take } = recorder.state()
      const isMeant = (one: Owner) =>
        isSameOwner(one, owner) && one.recordingId === (owner.recordingId ?? one.recordingId)
      const dropped = owed.filter(isMeant)
      if (take && !isRecording && !isStarting && isMeant(take)) {
        dropped.push(take)
        recorder.dispatch({ is: 'deleted' })
        plugin.deleteCache()
      }
      if (!dropped.length) return
      givenUp.push(...dropped)
      dropped.forEach(({ filePath }) => deleteFile(filePath))
      setOwed(owed.filter(one => !isMeant(one)))
    },
  }
}
