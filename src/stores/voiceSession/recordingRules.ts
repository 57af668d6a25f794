/** From the start sheet to the stopped recording, and cancelling. */
import type { StaffVoiceSessionRecord } from '@/api/staff-voice-session-api'
import { formatLocalDateTime, toTimestampMs } from '@/utils/date'
import { normalizePositiveId } from '@/utils/ids'
import type { RecorderStopResult } from '@/utils/recorder/types'
import {
  idsOf,
  isIn,
  elsewhereText,
  leaveCustomer,
  limits,
  microphoneRefusedText,
  noFileText,
  recordingElapsedMs,
  resetSession,
  showUnavailable,
  update,
  type SessionIds,
  type Step,
} from './state'
import { recoverTake, uploadAndFinish } from './submissionRules'

/**
 * Only the session is dropped here. `clientSessionId` stays, so an attempt that failed in
 * `prepareFailed` is repeated under the same client id; `backToManual` is the variant that also
 * replaces the id.
 */
const manual = { mode: 'MANUAL', operationStatus: 'MANUAL', session: null } as const
const interrupted = { operationStatus: 'INTERRUPTED', recoveryBlocked: true } as const

/** The cancelled server session used the old client id, so the next attempt needs a new one. */
const backToManual = (step: Step) => update(step, { ...manual, clientSessionId: step.newId('voice') })

/**
 * A non-empty `obstacle` is shown as the reason and the status stays MANUAL, so the user can try
 * again.
 */
export function startVoice(step: Step, obstacle = '') {
  if (!isIn(step.state, 'MANUAL')) return
  if (obstacle) return showUnavailable(step, obstacle)
  update(step, { operationStatus: 'PREPARING', unavailableReason: '' })
  step.run({ do: 'askPermission' })
}

export function permissionAnswered(step: Step, isGranted: boolean) {
  const { state } = step
  if (!isIn(state, 'PREPARING')) return
  if (!isGranted) return showUnavailable(step, microphoneRefusedText, manual)
  // `||=` keeps an id left by an earlier attempt, and the answers to `findActive` and `prepare`
  // are matched against it in `isPreparing`.
  state.clientSessionId ||= step.newId('voice')
  state.detailEnterTime ||= state.contextDetailEnterTime || formatLocalDateTime(step.now)
  step.run({ do: 'findActive', clientSessionId: state.clientSessionId })
}

/**
 * Guards answers that arrive late: if the status has moved on or another client id is in use, the
 * answer belongs to an abandoned attempt.
 */
const isPreparing = ({ state }: Step, clientSessionId: string) =>
  isIn(state, 'PREPARING') && state.clientSessionId === clientSessionId

/** There is one session for each user: a new one would end what another phone still records. */
export function activeFound(step: Step, clientSessionId: string, active?: StaffVoiceSessionRecord | null) {
  const { state } = step
  if (!isPreparing(step, clientSessionId)) return
  if (active)
    return showUnavailable(step, elsewhereText, {
      ...manual,
      elsewhere: idsOf({ ...state, session: active }),
    })
  const { detailEnterTime } = state
  step.run({ do: 'prepare', staffId: state.contextTargetUserId ?? '', clientSessionId, detailEnterTime })
}

/**
 * `elsewhere` is read before `update` clears it, so the effect still carries the ids. Clearing it
 * and leaving MANUAL also means that a second call does nothing.
 */
export function replaceElsewhere(step: Step) {
  const { elsewhere, clientSessionId } = step.state
  if (!elsewhere || !isIn(step.state, 'MANUAL')) return
  update(step, { operationStatus: 'PREPARING', elsewhere: null, sheet: 'start' })
  step.run({ do: 'cancelElsewhere', clientSessionId, ids: elsewhere })
}

export function prepared(
  step: Step,
  clientSessionId: string,
  staffId: string,
  session: StaffVoiceSessionRecord | null,
) {
  // The attempt was given up while the server was creating the session, so that session is
  // cancelled. `staffId` comes from the event because the state may have moved to another context
  // by now.
  if (!isPreparing(step, clientSessionId))
    return step.run({ do: 'cancelQuietly', ids: { staffId, sessionId: String(session?.sessionId ?? '') } })
  // The session and the mode must be stored before the recorder starts, as `handleRecorderStarted`
  // ignores any mode but VOICE and needs the session id.
  update(step, { session, mode: 'VOICE' })
  step.run({ do: 'startRecorder' })
}

export function prepareFailed(step: Step, clientSessionId: string, message: string) {
  if (isPreparing(step, clientSessionId)) showUnavailable(step, message, manual)
}

/**
 * The recorder runs first and the server is told afterwards with `start`. Without a session id
 * nothing could be submitted, so the recording is discarded and the state returns to manual.
 */
export function handleRecorderStarted(step: Step) {
  if (step.state.mode !== 'VOICE' || !isIn(step.state, 'PREPARING')) return
  const ids = idsOf(step.state)
  if (ids.sessionId) return step.run({ do: 'start', ids })
  step.run({ do: 'discardRecording' })
  showUnavailable(step, '语音盘销会话不存在', manual)
}

const isStarting = ({ state }: Step, ids: SessionIds) =>
  state.mode === 'VOICE' && isIn(state, 'PREPARING') && idsOf(state).sessionId === ids.sessionId

export function started(
  step: Step,
  ids: SessionIds,
  session: Pick<StaffVoiceSessionRecord, 'recordStartTime'> | null,
  phoneTime: string,
) {
  if (!isStarting(step, ids)) return step.run({ do: 'cancelQuietly', ids })
  // The server's start time wins over the phone's. If the chosen text gives no usable timestamp,
  // `step.now` is used, because a timestamp of 0 would make each elapsed time 0 and the recording
  // count as too short.
  const recordStartTime = session?.recordStartTime || phoneTime
  update(step, {
    recordStartTime,
    recordStartTimestamp: toTimestampMs(recordStartTime) || step.now,
    operationStatus: 'RECORDING',
    sheet: '',
    customerVisits: [],
    activeCustomerVisit: null,
  })
  step.run({ do: 'track', name: 'voicePanxiaoStart' })
}

/**
 * Undoes both halves of the start: the recording on the phone and the session on the server.
 * `showUnavailable` comes last and leaves the MANUAL status set by `backToManual` in place.
 */
export function startFailed(step: Step, ids: SessionIds, message: string) {
  if (!isStarting(step, ids)) return
  step.run({ do: 'discardRecording' })
  step.run({ do: 'cancelQuietly', ids })
  backToManual(step)
  showUnavailable(step, message)
}

export function enterCustomer(step: Step, customerId: unknown, visit: unknown = null) {
  const { state } = step
  const vorCustomerId = normalizePositiveId(customerId)
  const visitId = normalizePositiveId(visit)
  if (!isIn(state, 'RECORDING') || !vorCustomerId) return
  // Entering the same customer again changes the visit id but keeps `startOffsetMs`, so the
  // running range isn't split. Another customer first closes the current range: entered 60 s into
  // the recording, the old one ends and the new one starts at 60000.
  if (state.activeCustomerVisit?.vorCustomerId === vorCustomerId)
    return update(step, { activeCustomerVisit: { ...state.activeCustomerVisit, visitId } })
  leaveCustomer(step)
  state.activeCustomerVisit = { vorCustomerId, visitId, startOffsetMs: recordingElapsedMs(state, step.now) }
  step.run({ do: 'track', name: 'voicePanxiaoCustomerEnter' })
}

/**
 * The limit itself is long enough: 29999 ms is short, 30000 ms is not.
 */
const isShort = ({ state, now }: Step) => recordingElapsedMs(state, now) < limits.shortest

export function stopAndFinish(step: Step) {
  if (!isIn(step.state, 'RECORDING')) return
  // The status stays RECORDING and no effect is queued, so the recorder keeps running while the
  // user decides on the cancel sheet.
  if (isShort(step)) return update(step, { sheet: 'cancel', cancelReason: 'TOO_SHORT' })
  leaveCustomer(step)
  // The timestamp lets `recoverStaleSubmission` give up on a recorder that doesn't report back
  // within `limits.stop`.
  update(step, { operationStatus: 'STOPPING', submissionStartedTimestamp: step.now, sheet: '' })
  step.run({ do: 'stopRecorder' })
}

export function handleRecorderStopped(step: Step, result: RecorderStopResult) {
  const { state } = step
  if (isIn(state, 'PREPARING')) return handleRecorderError(step, '无法打开语音盘销')
  // INTERRUPTED is accepted so that a file arriving after the stop timed out is still submitted.
  if (!isIn(state, 'RECORDING', 'STOPPING', 'INTERRUPTED')) return
  leaveCustomer(step)
  // Length is checked only if the recorder stopped while still RECORDING; in STOPPING,
  // `stopAndFinish` or `handleRecorderInterrupted` has already checked it.
  if (isIn(state, 'RECORDING') && isShort(step))
    return update(step, { operationStatus: 'SHORT_RECORDING', cancelReason: 'TOO_SHORT', sheet: 'cancel' })
  if (!idsOf(state).sessionId || !result.tempFilePath) return showUnavailable(step, noFileText, interrupted)
  // `uploadAndFinish` reads both values from the state, and they stay there for a later retry.
  update(step, { pendingRecordingResult: result, pendingRecordEndTimestamp: step.now })
  uploadAndFinish(step)
}

/** The file of a recording that was given up has come after all. */
export function handleLateFile(step: Step) {
  if (isIn(step.state, 'INTERRUPTED', 'RECOVERY_REQUIRED')) recoverTake(step)
}

/** The recorder has ended by itself: what it has until now is submitted like a finished recording. */
export function handleRecorderInterrupted(step: Step) {
  const { state, now } = step
  if (!isIn(state, 'RECORDING')) return handleRecorderError(step, '无法打开语音盘销')
  leaveCustomer(step)
  if (isShort(step))
    return update(step, { operationStatus: 'SHORT_RECORDING', cancelReason: 'TOO_SHORT', sheet: 'cancel' })
  update(step, { operationStatus: 'STOPPING', submissionStartedTimestamp: now, sheet: '' })
  step.run({ do: 'toast', title: '录音被中断，正在提交已录内容' })
  step.run({ do: 'collectTake' })
}

/**
 * A running recording becomes INTERRUPTED and its file is asked for. A failure while PREPARING
 * discards the recording and, if the server already has a session, cancels that too. In other
 * statuses only the message is shown.
 */
export function handleRecorderError(step: Step, message: string) {
  const { state } = step
  if (state.mode !== 'VOICE') return
  showUnavailable(step, message)
  if (isIn(state, 'RECORDING')) {
    leaveCustomer(step)
    update(step, interrupted)
    return recoverTake(step)
  }
  if (!isIn(state, 'PREPARING')) return
  step.run({ do: 'discardRecording' })
  if (!idsOf(state).sessionId) return update(step, manual)
  // Must be CANCELLING before the answer comes, since `preparedCancelled` ignores any other
  // status.
  state.operationStatus = 'CANCELLING'
  step.run({ do: 'cancelPrepared', ids: idsOf(state) })
}

export function preparedCancelled(step: Step, isCancelled: boolean) {
  if (!isIn(step.state, 'CANCELLING')) return
  if (isCancelled) backToManual(step)
  else update(step, interrupted)
}

export function cancelSession(step: Step) {
  const { state } = step
  if (!state.mode || isIn(state, 'CANCELLING')) return
  if (isIn(state, 'STOPPING', 'UPLOADING', 'SUBMITTING_MANUAL'))
    return step.run({ do: 'toast', title: '盘销正在提交，请稍候' })
  leaveCustomer(step)
  // A zero timestamp matches no attempt, as stamps are at least 1, so late upload or finish
  // answers no longer pass `isCurrentSubmission`.
  update(step, { operationStatus: 'CANCELLING', sheet: '', submissionStartedTimestamp: 0 })
  if (state.mode === 'VOICE') step.run({ do: 'discardRecording' })
  // Without a session id there is nothing to cancel on the server, so the local cancel completes
  // at once. `cancelled` relies on the CANCELLING status set above.
  if (idsOf(state).sessionId) step.run({ do: 'cancel', ids: idsOf(state) })
  else cancelled(step)
}

export function cancelled(step: Step) {
  if (!isIn(step.state, 'CANCELLING')) return
  resetSession(step)
  step.run({ do: 'toast', title: '已取消本次盘销' })
}

/**
 * The session is kept, and `cancelSession` accepts CANCEL_FAILED, so the cancel can be repeated.
 */
export function cancelFailed(step: Step, message: string) {
  if (isIn(step.state, 'CANCELLING'))
    showUnavailable(step, message, { operationStatus: 'CANCEL_FAILED', recoveryBlocked: true })
}
