import {
  noFile,
  type ErrorRecord,
  type RecorderEvents,
  type RecorderFeature,
  type RecordingResult,
} from './types'

/** Whose a recording is: its feature's, and only for the person who made it. */
export interface Owner {
  feature: RecorderFeature | ''
  account: string
  recordingId?: string
  /** Generation of its start; 0 when that was before a reload. */
  token?: number
  /** Known from the start on by devices that hand over any recording, not only the last one. */
  filePath?: string
}

export interface RecorderState {
  isRecording: boolean
  isPaused: boolean
  isStarting: boolean
  sessionId: number
  feature: Owner['feature']
  /** Of the newest start. */
  owner?: Owner
  /** Opened by `beginSession`, not yet started. */
  isSessionFresh: boolean
  resultUploaded: boolean
  /** The generation: reports that carry an older one are late. */
  nativeStartToken: number
  /** In this generation the start was announced. */
  hasStarted: boolean
  stopRequested: boolean
  /** Generation whose start waits for the take before it to be fetched, 0: none. */
  fetchDue: number
  /** Generation of the stop whose answer is due, 0: none. */
  stopDue: number
  /** The device has answered the stop, the listeners hear it in a moment. */
  isAnnouncing: boolean
  /** Generation of the running `stopForUpload`, 0: none. */
  stopForUploadInFlight: number
  /** What was interrupted, or runs: the device hands it over when it is asked to stop, also a second time. */
  take?: Owner & { isCollected: boolean }
  /** The last session or start that was asked for was refused: there is nothing to reset. */
  wasRefused: boolean
}

export const idleState: RecorderState = {
  isRecording: false,
  isPaused: false,
  isStarting: false,
  sessionId: 0,
  feature: '',
  isSessionFresh: false,
  resultUploaded: false,
  nativeStartToken: 0,
  hasStarted: false,
  stopRequested: false,
  fetchDue: 0,
  stopDue: 0,
  isAnnouncing: false,
  stopForUploadInFlight: 0,
  wasRefused: false,
}

export type RecorderEvent =
  | { is: 'begin'; feature: Owner['feature'] }
  | { is: 'end' }
  | { is: 'uploaded' }
  | ({ is: 'start' } & Owner)
  /** The take that lay at the device before a start; without a result the device stayed silent. */
  | { is: 'fetched'; token: number; owner: Owner; result?: RecordingResult }
  | { is: 'status'; token: number; code: number; msg?: string; filePath?: string }
  | { is: 'stop'; account: string }
  | { is: 'stopped'; token: number; owner: Owner; result?: RecordingResult; seconds: number }
  | { is: 'stopFailed' }
  | { is: 'announce'; result: RecordingResult }
  | { is: 'stopForUpload' }
  /** Without an owner the device stayed silent. */
  | { is: 'handedOver'; token: number; session: number; owner?: Owner }
  | { is: 'reset'; stopNative: boolean }
  | { is: 'paused' | 'resumed'; token: number }
  | { is: 'deleted' }
  /** From the recorders of a host or a web view. */
  | { is: 'hostStarted' | 'hostPaused' | 'hostResumed' }
  | { is: 'hostStopped'; result?: RecordingResult }
  | { is: 'hostFailed'; error: ErrorRecord; isOver: boolean }

export type Effect =
  | { do: 'emit'; event: keyof RecorderEvents; payload?: RecorderEvents[keyof RecorderEvents] }
  | { do: 'start'; token: number }
  | { do: 'fetch'; token: number; owner: Owner }
  | { do: 'stop'; token: number; owner: Owner }
  | { do: 'announceSoon'; result: RecordingResult }
  /** `isHandedOver`: its listeners are about to hear of it. Otherwise the owner's next `stopForUpload` gets it. */
  | { do: 'keep'; owner: Owner; result: RecordingResult; isHandedOver?: boolean }
  | { do: 'clearCounter'; isNew?: boolean }
  | { do: 'log'; text: string }

type Step = [state: RecorderState, ...effects: Effect[]]

const emit = <E extends keyof RecorderEvents>(event: E, payload?: RecorderEvents[E]): Effect => ({
  do: 'emit',
  event,
  payload,
})
const log = (text: string): Effect => ({ do: 'log', text: `[APP_PLUS录音] ${text}` })
const keep = (owner: Owner, result?: RecordingResult, isHandedOver = false): Effect[] =>
  result?.tempFilePath ? [{ do: 'keep', owner, result, isHandedOver }] : []
const silent = { isRecording: false, isPaused: false, isStarting: false }
const collected = (take: RecorderState['take']) => take && { ...take, isCollected: true }

const isOf = (take: RecorderState['take'], owner?: Owner) => !!take && !!owner && take.token === owner.token

export const isSameOwner = (a: Owner, b: Owner) => a.feature === b.feature && a.account === b.account

/** What the device would hand over to this owner. Who recorded may have signed out by now. */
export function recordingOf(state: RecorderState, owner: Owner): Owner | undefined {
  const { isRecording, isStarting, take, feature, fetchDue } = state
  if (isRecording || isStarting)
    return feature === owner.feature && !fetchDue ? (isRecording ? take : state.owner) : undefined
  return take && !take.isCollected && isSameOwner(take, owner) ? take : undefined
}

/** Another feature records or is about to, or the file of the last recording has not reached its listeners yet. */
const isBusyFor = (state: RecorderState, feature: Owner['feature']) =>
  !!state.stopDue ||
  state.isAnnouncing ||
  ((state.isRecording || state.isStarting) && state.feature !== feature)

function begin(state: RecorderState, feature: Owner['feature']): RecorderState {
  return {
    ...state,
    sessionId: state.sessionId + 1,
    feature,
    isSessionFresh: true,
    resultUploaded: false,
    stopRequested: false,
    stopForUploadInFlight: 0,
    wasRefused: false,
  }
}

const ignored: Record<number, string> = { 2: '启动', 1: '停止', 101: '麦克风占用' }

function hearStatus(state: RecorderState, event: RecorderEvent & { is: 'status' }): Step {
  const { token, code, msg, filePath } = event
  if (token !== state.nativeStartToken) return [state, log('忽略已失效录音轮次的回调')]
  if (state.stopRequested && ignored[code]) return [state, log(`忽略主动停止后的${ignored[code]}通知`)]
  if (code === 2) {
    if (state.hasStarted) return [state]
    const take = { ...state.owner!, filePath, isCollected: false }
    return [
      { ...state, isRecording: true, isPaused: false, isStarting: false, hasStarted: true, take },
      emit('onStart'),
    ]
  }
  if (code === 1 || code === 101)
    return [
      { ...state, ...silent, hasStarted: false },
      emit('onInterrupt', { reason: code === 1 ? 'unexpected_stop' : 'mic_occupied', code }),
    ]
  const errMsg = `录音启动失败，code: ${code}，msg: ${msg || '未知错误'}`
  return [{ ...state, isStarting: false, hasStarted: false }, emit('onError', { errMsg })]
}

function hearStopped(state: RecorderState, event: RecorderEvent & { is: 'stopped' }): Step {
  const { token, owner, result, seconds } = event
  // Nobody waits any more: the limit has passed, and a newer recording may run.
  if (token !== state.stopDue)
    return [{ ...state, take: isOf(state.take, owner) ? undefined : state.take }, ...keep(owner, result)]
  const stopped = { ...state, ...silent, stopDue: 0 }
  if (!result) {
    const error = 'native_stop_callback_timeout'
    return [stopped, emit('onStop', noFile({ duration: seconds, error, recordingId: owner.recordingId }))]
  }
  const { recordingId } = owner
  const [next, ...effects] = announceSoon({ ...stopped, take: undefined }, { ...result, recordingId })
  return [next, ...keep(owner, result, true), ...effects]
}

/** The back-end still writes its file: listeners hear of it a moment later. */
function announceSoon(state: RecorderState, result: RecordingResult): Step {
  return [
    { ...state, isAnnouncing: true },
    { do: 'announceSoon', result },
  ]
}

/** The whole behaviour of the recorder: no clock, no microphone, no listeners. */
export function step(state: RecorderState, event: RecorderEvent): Step {
  switch (event.is) {
    case 'begin':
      return isBusyFor(state, event.feature)
        ? [{ ...state, wasRefused: true }]
        : [begin(state, event.feature), { do: 'clearCounter', isNew: true }]
    case 'end':
      return [{ ...state, resultUploaded: false }, { do: 'clearCounter' }]
    case 'uploaded':
      return [{ ...state, resultUploaded: true }]

    case 'start': {
      const { feature, account, recordingId } = event
      if (isBusyFor(state, feature)) return [{ ...state, wasRefused: true }]
      const isOwn = state.feature === feature
      const isUnderWay = (state.isRecording || state.isStarting) && !state.stopRequested
      if (isOwn && isUnderWay && !state.isSessionFresh) return [{ ...state, wasRefused: false }]
      const session = isOwn && state.isSessionFresh ? state : begin(state, feature)
      const token = state.nativeStartToken + 1
      // The device forgets its last take at a start, and takes no second start while one is under way.
      const left = state.take?.isCollected ? undefined : state.take
      const isFetched = !!left || state.isStarting
      const next = {
        ...session,
        ...silent,
        take: left,
        owner: { feature, account, recordingId, token },
        fetchDue: isFetched ? token : 0,
        nativeStartToken: token,
        isSessionFresh: false,
        isStarting: true,
        hasStarted: false,
        stopRequested: false,
        wasRefused: false,
      }
      const counter: Effect[] = session === state ? [] : [{ do: 'clearCounter', isNew: true }]
      return isFetched
        ? [next, ...counter, { do: 'fetch', token, owner: left ?? state.owner! }]
        : [next, ...counter, { do: 'start', token }]
    }
    case 'fetched': {
      const { token, owner, result } = event
      const isWanted = token === state.fetchDue && token === state.nativeStartToken
      // A silent device still has it, until the next start.
      const isGone = !!result || isWanted
      return [
        {
          ...state,
          take: isGone && isOf(state.take, owner) ? undefined : state.take,
          fetchDue: token === state.fetchDue ? 0 : state.fetchDue,
        },
        ...keep(owner, result),
        ...(isWanted ? [{ do: 'start', token } as const] : []),
      ]
    }
    case 'status':
      return hearStatus(state, event)

    case 'stop': {
      // The device would hand the same file over again.
      if (state.stopDue || state.isAnnouncing) return [state]
      const token = state.nativeStartToken + 1
      const next = { ...state, nativeStartToken: token, stopRequested: true }
      const owner = recordingOf(state, { feature: state.feature, account: event.account })
      if (!owner) return announceSoon({ ...next, ...silent }, noFile())
      return [
        { ...next, stopDue: token },
        { do: 'stop', token, owner },
      ]
    }
    case 'stopped':
      return hearStopped(state, event)
    case 'stopFailed':
      return [{ ...state, ...silent, stopDue: 0 }]
    case 'announce':
      return [{ ...state, isAnnouncing: false }, emit('onStop', event.result)]

    case 'stopForUpload': {
      const token = state.nativeStartToken + 1
      return [{ ...state, nativeStartToken: token, stopRequested: true, stopForUploadInFlight: token }]
    }
    case 'handedOver': {
      const isCurrent = event.token === state.nativeStartToken && event.session === state.sessionId
      return [
        {
          ...state,
          ...(isCurrent && silent),
          // A silent device may still have it.
          take: isOf(state.take, event.owner) ? collected(state.take) : state.take,
          stopForUploadInFlight:
            state.stopForUploadInFlight === event.token ? 0 : state.stopForUploadInFlight,
        },
      ]
    }

    case 'reset':
      if (state.wasRefused) return [{ ...state, wasRefused: false }]
      return [
        {
          ...state,
          ...silent,
          stopRequested: event.stopNative,
          nativeStartToken: state.nativeStartToken + 1,
          stopDue: 0,
          // Until it is fetched, the take is an earlier one.
          take: state.fetchDue ? state.take : collected(state.take),
        },
      ]

    case 'paused':
    case 'resumed':
      if (event.token !== state.nativeStartToken || !state.isRecording) return [state]
      return event.is === 'paused'
        ? [{ ...state, isPaused: true }, emit('onPause')]
        : [{ ...state, isPaused: false }, emit('onResume')]
    case 'deleted':
      return [{ ...state, take: undefined }]

    case 'hostStarted':
      return [{ ...state, isRecording: true, isPaused: false, isStarting: false }, emit('onStart')]
    case 'hostStopped':
      return [{ ...state, ...silent }, ...(event.result ? [emit('onStop', event.result)] : [])]
    case 'hostPaused':
      return [{ ...state, isPaused: true }, emit('onPause')]
    case 'hostResumed':
      return [{ ...state, isPaused: false }, emit('onResume')]
    case 'hostFailed':
      return [{ ...state, ...(event.isOver && silent), isStarting: false }, emit('onError', event.error)]
  }
}
