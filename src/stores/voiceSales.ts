/** The app's one voice sales session. The rules are in `voiceSession/`; this adds storage, timers and the recorder. */
import { shallowRef } from 'vue'
import { getActiveVoiceSession } from '@/api/staff-voice-session-api'
import { reportError } from '@/platform/log'
import { mediaObstacle } from '@/platform/permissions'
import { recordingSent } from '@/platform/recorder'
import { provideFeature } from '@/qv-base/features'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { customerRecorderManager as recorder } from '@/utils/customerRecorderManager'
import { recordedFiles } from '@/utils/recorder/takes'
import { userRecord } from './userRecord'
import { errorMessageOf, makeClientSessionId } from './voiceSalesHelpers'
import {
  collectTake,
  isOwnRecording,
  lookUpSession,
  ownSessions,
  ownsRecorder,
  releaseRecorder,
  runEffect,
} from './voiceSession/effects'
import { idsOf, initialSession, isIn, limits, type VoiceSalesSession } from './voiceSession/state'
import { transition, type SessionEvent } from './voiceSession/transition'

const storageKey = 'voice-sales-session-v1'
const current = shallowRef(initialSession())
let userId = ''
let initialized = false
let timer: ReturnType<typeof setTimeout> | undefined

const signedInId = () => getLoginInfoSync().userinfo?.id ?? ''

/** The recorder ignores its `duration` option, so the longest recording is timed here. */
function armTimer(state: VoiceSalesSession) {
  clearTimeout(timer)
  const at = (time: number, event: SessionEvent) =>
    (timer = setTimeout(() => dispatch(...event), time - Date.now()))
  if (isIn(state, 'RECORDING') && state.sheet === 'cancel')
    // The open sheet offers to submit once the recording is long enough.
    at(state.recordStartTimestamp + limits.shortest, ['requestFinishConfirmation'])
  else if (isIn(state, 'RECORDING')) at(state.recordStartTimestamp + limits.longest, ['stopAndFinish'])
  else if (isIn(state, 'STOPPING'))
    at(state.submissionStartedTimestamp + limits.stop + 50, ['recoverStaleSubmission'])
}

const world = () => ({ now: Date.now(), newId: makeClientSessionId })
const storedForm = (state: VoiceSalesSession) =>
  state.mode === 'VOICE'
    ? { ...state, contextDetailEnterTime: undefined, pendingJourneyCustomerId: undefined }
    : undefined

function dispatch(...event: SessionEvent) {
  const { state, effects } = transition(current.value, event, world())
  const owner = userId
  const file = current.value.pendingRecordingResult?.tempFilePath
  current.value = state
  userRecord.set(storageKey, owner, storedForm(state))
  // The session is over.
  if (typeof file === 'string' && !state.pendingRecordingResult) {
    recordedFiles.release(file)
    recordingSent(file)
  }
  armTimer(state)
  for (const effect of effects)
    void runEffect(effect).then(next => next && owner === userId && dispatch(...next))
}

recorder.onStart(() => {
  if (!ownsRecorder()) return
  dispatch('handleRecorderStarted')
  // The microphone must not stay open after a logout.
  recorder.startDurationTimer(followUser)
})
recorder.onStop(result => {
  if (!ownsRecorder()) return
  recorder.clearDurationTimer()
  dispatch('handleRecorderStopped', result)
})
recorder.onError(
  error => ownsRecorder() && dispatch('handleRecorderError', errorMessageOf(error, '无法打开语音盘销')),
)
recorder.onInterrupt(() => ownsRecorder() && dispatch('handleRecorderInterrupted'))
recorder.onLateFile(() => dispatch('handleLateFile'))

/** The previous user can submit the recording after the next login. */
async function keepForOwner(owner: string, left: VoiceSalesSession) {
  // Without a running recording, the recorder would look for one of the new user.
  const take = isOwnRecording() ? collectTake() : undefined
  releaseRecorder()
  const result = await take
  if (!result) return
  const event: SessionEvent = ['takeRecovered', idsOf(left).sessionId, result]
  if (owner === userId) return dispatch(...event)
  const { state } = transition({ ...left, operationStatus: 'INTERRUPTED' }, event, world())
  userRecord.set(storageKey, owner, storedForm(state))
}

/** Swaps in the signed-in user's stored session; the previous user's stays in storage. */
function followUser() {
  // A stopped recording still belongs to the user who made it.
  if (userId === signedInId() || isIn(current.value, 'STOPPING')) return
  if (isIn(current.value, 'RECORDING')) void keepForOwner(userId, current.value)
  else if (isOwnRecording()) void runEffect({ do: 'discardRecording' })
  else releaseRecorder()
  userId = signedInId()
  initialized = false
  current.value = initialSession()
  dispatch('restoreLocalState', userRecord.get<VoiceSalesSession>(storageKey, userId), isOwnRecording())
}

async function reconcileSubmittingSession() {
  const ids = idsOf(current.value)
  if (
    !ids.staffId ||
    !ids.sessionId ||
    !isIn(current.value, 'STOPPING', 'UPLOADING', 'UPLOAD_FAILED', 'INTERRUPTED')
  )
    return
  dispatch('reconciled', ids.sessionId, await lookUpSession(ids))
}

async function initialize() {
  followUser()
  if (!userId) return
  const isFirst = !initialized
  initialized = true
  if (!isFirst || current.value.mode === 'VOICE') return reconcileSubmittingSession()
  const owner = userId
  try {
    const { data } = await getActiveVoiceSession()
    const session = data?.hasActiveSession && data.session
    // Another phone may be recording the others.
    if (owner === userId && session && ownSessions.list().includes(session.clientSessionId ?? ''))
      dispatch('adoptActiveSession', session, isOwnRecording())
  } catch (error) {
    reportError('Active voice session lookup', error)
    initialized = false
  }
}

function startObstacle() {
  if (recorder.platformType === 'H5') return '当前平台暂不支持语音盘销'
  return recorder.getRecordingState().isRecording ? '麦克风正在被其他录音任务占用' : mediaObstacle()
}

export const voiceSales = {
  get state(): Readonly<VoiceSalesSession> {
    return current.value
  },
  /**
   * True for a voice session and for an unsaved written review; never while no sheet could offer a way out. A recording
   * whose upload has failed is kept, so its user may leave.
   */
  get isNavigationRestricted() {
    const state = current.value
    if (userId !== signedInId() || isIn(state, 'PREPARING', 'CANCELLING', 'UPLOAD_FAILED')) return false
    return state.mode === 'VOICE' || !!(state.manualSummary + state.manualSuggestion).trim()
  },
  initialize,
  send(...event: SessionEvent) {
    followUser()
    dispatch(...event)
  },
  startVoice: () => dispatch('startVoice', startObstacle()),
}

provideFeature('voiceSales', {
  isNavigationRestricted: () => voiceSales.isNavigationRestricted,
  requestFinishConfirmation: () => dispatch('requestFinishConfirmation'),
})
