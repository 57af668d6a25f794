import { logNote, reportError } from '@/platform/log'
import { hostRecorder, recordingDevice } from '@/platform/recorder'
import { createListeners } from './recorder/listeners'
import { createHostBackend } from './recorder/hostBackend'
import { idleState, isSameOwner, step, type Effect, type Owner, type RecorderEvent } from './recorder/machine'
import { createNativeBackend } from './recorder/nativeBackend'
import { hostMayRecord, mayRecord } from './recorder/permission'
import { recorderAccount } from './recorder/account'
import { deleteFile, recordedFiles } from './recorder/takes'
import {
  noFile,
  type RecorderFeature,
  type RecorderStartOptions,
  type RecordingResult,
} from './recorder/types'
import { createWebRecorder } from './webRecorder'

export type * from './recorder/types'

type PlatformType = 'APP_PLUS' | 'APP' | 'H5'

const announceDelay = 200
const defaults = {
  duration: 600_000,
  sampleRate: 8000,
  numberOfChannels: 1,
  encodeBitRate: 1600,
  format: 'mp3',
  frameSize: false,
}

function findDevice() {
  try {
    return { device: recordingDevice(), isBroken: false }
  } catch (thrown) {
    reportError('recorder plug-in', thrown)
    return { device: undefined, isBroken: true }
  }
}

function createRecorder() {
  let state = idleState
  let options: RecorderStartOptions = defaults
  let starting: Promise<void> | undefined
  const { emit, clear, ...listening } = createListeners()

  const { device, isBroken } = findDevice()
  const platformType: PlatformType = device || isBroken ? 'APP_PLUS' : hostRecorder() ? 'APP' : 'H5'
  const frame = (about: unknown) => emit('onFrameRecorded', about)
  const ownerOf = (feature: Owner['feature'] = state.feature): Owner => ({
    feature,
    account: recorderAccount.id(),
  })

  function dispatch(event: RecorderEvent) {
    const before = state.take
    const [next, ...effects] = step(state, event)
    state = next
    if (state.take !== before) recordedFiles.setAtDevice(state.take)
    effects.forEach(perform)
  }

  function perform(effect: Effect) {
    switch (effect.do) {
      case 'emit':
        return emit(effect.event, effect.payload)
      case 'start':
        return start(effect.token)
      case 'fetch':
        return native ? native.fetch(effect) : dispatch({ is: 'fetched', ...effect })
      case 'stop':
        return native?.stop(effect)
      case 'announceSoon':
        return void setTimeout(dispatch, announceDelay, { is: 'announce', result: effect.result })
      case 'keep':
        return effect.isHandedOver
          ? recordedFiles.keep(effect.owner, effect.result, true)
          : keepLate(effect.owner, effect.result)
      case 'clearCounter':
        if (effect.isNew) recorder.durationSeconds = 0
        return recorder.clearDurationTimer()
      case 'log':
        logNote(effect.text)
    }
  }

  function keepLate(owner: Owner, result: RecordingResult) {
    recordedFiles.keep(owner, result)
    emit('onLateFile')
  }

  function start(token: number) {
    if (platformType === 'H5') starting = web.start()
    else if (platformType === 'APP') host.start(options)
    else if (native) {
      try {
        native.start(options, token)
      } catch (thrown) {
        dispatch({ is: 'reset', stopNative: false })
        throw thrown
      }
    } else {
      logNote('recorder plug-in not ready')
      dispatch({ is: 'hostFailed', error: { errMsg: '原生录音插件未初始化' }, isOver: true })
    }
  }

  const recorder = {
    platformType,
    /** Of the web view: the answer of the last check or request. */
    hasRecordPermission: false,
    durationSeconds: 0,
    durationTimer: undefined as ReturnType<typeof setInterval> | undefined,
    get isRecording() {
      return state.isRecording
    },
    get isPaused() {
      return state.isPaused
    },
    get sessionId() {
      return state.sessionId
    },
    /** Whose the newest session is. Listeners of other features leave its events alone. */
    get feature() {
      return state.feature
    },

    /** Returns the session's number, 0 while another feature records. */
    beginSession(feature: RecorderFeature | '' = ''): number {
      const before = state.sessionId
      dispatch({ is: 'begin', feature })
      return state.sessionId === before ? 0 : state.sessionId
    },
    endSession(): void {
      dispatch({ is: 'end' })
    },
    isOwner: (session: number): boolean => session !== 0 && session === state.sessionId,
    /** True once a session, so that one listener uploads the result. */
    markUploaded(session: number): boolean {
      if (!recorder.isOwner(session) || state.resultUploaded) return false
      dispatch({ is: 'uploaded' })
      return true
    },

    /** The callers' clock: it outlives the view that started it. */
    startDurationTimer(tick?: (seconds: number) => void): void {
      if (recorder.durationTimer) return
      // Not Date.now(): a corrected phone clock would end the recording at its greatest length.
      let last = performance.now()
      recorder.durationTimer = setInterval(() => {
        // The clock of a hidden page ticks less often.
        recorder.durationSeconds += Math.max(1, Math.round((performance.now() - last) / 1000))
        last = performance.now()
        if (typeof tick === 'function') tick(recorder.durationSeconds)
      }, 1000)
    },
    clearDurationTimer(): void {
      clearInterval(recorder.durationTimer)
      recorder.durationTimer = undefined
    },

    /** Returns the session's number, 0 while another feature records; in a web view once the start has settled. */
    start(asked: RecorderStartOptions = {}): number | Promise<number> {
      options = { ...defaults, ...asked }
      starting = undefined
      // Its session has just been refused: the feature that is known here is the one that records.
      if (!asked.feature && state.wasRefused) return 0
      dispatch({ is: 'start', ...ownerOf(asked.feature), recordingId: asked.recordingId })
      if (state.wasRefused) return 0
      const session = state.sessionId
      return (starting as Promise<void> | undefined)?.then(() => session) ?? session
    },
    /** The file comes as the Stop event. */
    stop(): void {
      if (platformType === 'H5') return void web.stop()
      if (platformType === 'APP') return void host.stop()
      if (native) dispatch({ is: 'stop', account: recorderAccount.id() })
      else logNote('recorder plug-in not ready')
    },
    /** The file of a recording that was interrupted or is given up, to the callback alone. */
    stopForUpload(callback?: (result: RecordingResult) => void, feature?: RecorderFeature): void {
      const answer = callback ?? (() => {})
      if (native) native.stopForUpload(ownerOf(feature), answer)
      else answer(noFile())
    },
    pause(): void {
      if (platformType === 'H5') return web.pause()
      if (platformType === 'APP') return void host.pause()
      const token = state.nativeStartToken
      if (native) native.pause(() => dispatch({ is: 'paused', token }))
      else logNote('recorder plug-in not ready')
    },
    resume(): void {
      if (platformType === 'H5') return web.resume()
      if (platformType === 'APP') return void host.resume()
      const token = state.nativeStartToken
      if (native) native.resume(() => dispatch({ is: 'resumed', token }))
      else logNote('recorder plug-in not ready')
    },
    /** The files of this feature that came too late for their listener. Leaves the device alone. */
    collectLateFiles: (feature: RecorderFeature): RecordingResult[] =>
      recordedFiles.collectAll(ownerOf(feature)),
    /**
     * Gives up what was interrupted, with the files that the feature was given and has not released. With a
     * `recordingId` it only cleans the device, and only of that recording.
     */
    deleteCache(feature?: RecorderFeature, recordingId?: string): void {
      if (!native) return logNote('no recordings to delete in a browser')
      const owner = ownerOf(feature)
      native.deleteCache({ ...owner, recordingId })
      if (recordingId) return
      for (const path of recordedFiles.inUse(owner)) {
        recordedFiles.release(path)
        deleteFile(path)
      }
    },
    /** After a start that failed. */
    resetStartFailedState({ stopNative = false }: { stopNative?: boolean } = {}): void {
      const isAtDevice = !state.wasRefused && !state.fetchDue
      dispatch({ is: 'reset', stopNative })
      if (stopNative && isAtDevice) native?.resetStop()
    },

    /**
     * Takes an interrupted recording off the device, for its owner's next `stopForUpload`. The device forgets it at
     * the next start, so call this before recording with the device itself.
     */
    async setAside(): Promise<void> {
      const { take, isRecording, isStarting, stopForUploadInFlight } = state
      if (!native || !take || isRecording || isStarting || stopForUploadInFlight) return
      if (!take.isCollected) {
        const result = await new Promise<RecordingResult>(resolve => native!.stopForUpload(take, resolve))
        if (recordedFiles.putBack(result.tempFilePath)) emit('onLateFile')
      }
      dispatch({ is: 'deleted' })
    },

    /** Whether something this feature recorded was interrupted, also by a reload, and waits for `stopForUpload`. */
    hasInterruptedTake(feature: RecorderFeature): boolean {
      const owner = ownerOf(feature)
      const { take } = state
      const isAtDevice = !state.isRecording && !!take && !take.isCollected && isSameOwner(take, owner)
      return isAtDevice || recordedFiles.has(owner) || Boolean(native?.owes(owner))
    },

    requestRecordPermission(): Promise<boolean> {
      return platformType === 'APP_PLUS'
        ? mayRecord()
        : platformType === 'APP'
          ? hostMayRecord()
          : Promise.resolve(true)
    },
    getRecordingState: () => ({ isRecording: state.isRecording, isPaused: state.isPaused, platformType }),
    getSupportedFeatures: () => ({
      start: true,
      stop: true,
      pause: true,
      resume: true,
      deleteCache: !!native,
      frameRecorded: platformType === 'APP',
    }),
    getPlatformInfo: () => ({
      platformType,
      hasRecorderManager: platformType === 'APP' && host.isThere(),
      hasNativePlugin: !!native,
      supportedFeatures: recorder.getSupportedFeatures(),
    }),
    destroy(): void {
      recorder.stop()
      if (platformType === 'H5') web.cleanupWebRecording()
      clear()
      native = undefined
    },

    ...listening,

    checkWebRecordPermission: () => web.checkWebRecordPermission(),
    requestWebRecordPermission: () => web.requestWebRecordPermission(),
    initializeWebRecorder: () => web.initializeWebRecorder(),
    cleanupWebRecording: () => web.cleanupWebRecording(),
  }

  const host = createHostBackend(dispatch, frame)
  const web = createWebRecorder(dispatch, recorder)
  let native =
    device &&
    createNativeBackend(device, {
      state: () => state,
      seconds: () => recorder.durationSeconds,
      dispatch,
      frame,
      keepLate,
    })
  // What a reload has interrupted.
  const left = native && recordedFiles.atDevice()
  if (left) state = { ...idleState, take: { ...left, token: 0 }, feature: left.feature }

  return recorder
}

/** The app's one recorder. Features share it: each opens a session under its own name. */
export const customerRecorderManager = createRecorder()
