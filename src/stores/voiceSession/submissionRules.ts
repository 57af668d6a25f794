/** Upload, finish, and recovery after a restart. */
import type { StaffVoiceSessionRecord } from '@/api/staff-voice-session-api'
import { toTimestampMs } from '@/utils/date'
import { normalizePositiveId } from '@/utils/ids'
import type { RecorderStopResult } from '@/utils/recorder/types'
import { finishRequest, isRecordingFileRejected } from '../voiceSalesFinish'
import {
  idsOf,
  isCurrentSubmission,
  isIn,
  leaveCustomer,
  limits,
  noFileText,
  resetSession,
  showUnavailable,
  update,
  type Attempt,
  type Step,
  type VoiceSalesSession,
} from './state'

type ServerRecord = StaffVoiceSessionRecord | null | undefined
const uploadFailed = { operationStatus: 'UPLOAD_FAILED' } as const
/**
 * Puts a recording that is still running back on screen, without the message or block of an
 * earlier failure.
 */
const resumed = {
  operationStatus: 'RECORDING',
  recoveryBlocked: false,
  unavailableReason: '',
  sheet: '',
} as const

/**
 * Used for the first submission and for each retry. It needs the file and the end time in the
 * state, and a session id; if one is missing it shows the reason and leaves the status alone.
 */
export function uploadAndFinish(step: Step) {
  const { state } = step
  const result = state.pendingRecordingResult
  if (!result?.tempFilePath || !state.pendingRecordEndTimestamp) return showUnavailable(step, noFileText)
  if (!idsOf(state).sessionId) return showUnavailable(step, '盘销会话不存在，无法提交')
  // Each try gets a larger stamp than the last, even within the same millisecond or after the
  // clock went back: with 1000 stored and `now` at 1000 the stamp is 1001, with `now` at 5000 it
  // is 5000.
  const attempt = { ...idsOf(state), stamp: Math.max(step.now, state.submissionStartedTimestamp + 1) }
  update(step, {
    operationStatus: 'UPLOADING',
    submissionStartedTimestamp: attempt.stamp,
    sheet: '',
    unavailableReason: '',
    recoveryBlocked: false,
  })
  // Kept across retries, so that a finish sent again carries the same request id. It has to be set
  // before `finishRequest` builds the body.
  state.finishRequestId ||= step.newId('finish')
  step.run(
    state.pendingFileId
      ? { do: 'finish', attempt, body: finishRequest(state) }
      : { do: 'upload', attempt, result },
  )
}

export function retryUpload(step: Step) {
  if (isIn(step.state, 'UPLOAD_FAILED')) uploadAndFinish(step)
}

/**
 * The file id is stored before the body is built and survives a failed finish.
 */
export function uploaded(step: Step, attempt: Attempt, fileId: string) {
  if (!isCurrentSubmission(step.state, attempt)) return
  step.state.pendingFileId = fileId
  step.run({ do: 'finish', attempt, body: finishRequest(step.state) })
}

function completeVoiceSubmission(step: Step, record: ServerRecord) {
  // The ids are taken before `resetSession` clears the session. The reset in turn must run while
  // the mode is still VOICE, so that the recorder is released; `openResult` then works from its
  // own copy of the ids.
  const own = idsOf(step.state)
  const ids = {
    staffId: normalizePositiveId(record?.targetStaffUserId) ?? own.staffId,
    sessionId: normalizePositiveId(record?.sessionId) ?? own.sessionId,
  }
  step.state.operationStatus = 'COMPLETED'
  step.run({ do: 'toast', title: '盘销录音已提交', icon: 'success' })
  resetSession(step)
  step.run({ do: 'openResult', ids })
}

export function finished(step: Step, attempt: Attempt, record: ServerRecord) {
  if (isCurrentSubmission(step.state, attempt)) completeVoiceSubmission(step, record)
}

/**
 * Returns true if the server's record settles the matter. No record, or one still RECORDING,
 * settles nothing and the caller goes on. PROCESSING, COMPLETED and FAILED all count as submitted;
 * any other status becomes SESSION_INVALID, which `retryUpload` ignores.
 */
function resolveServerSubmissionState(step: Step, record: ServerRecord): boolean {
  if (!record?.sessionStatus || record.sessionStatus === 'RECORDING') return false
  if (['PROCESSING', 'COMPLETED', 'FAILED'].includes(record.sessionStatus))
    completeVoiceSubmission(step, record)
  else
    showUnavailable(step, '本次录音对应的盘销已结束，继续重试也不会成功', {
      session: record,
      operationStatus: 'SESSION_INVALID',
      recoveryBlocked: false,
    })
  return true
}

/** `record` is the server's view after the failure: a finish whose response was lost has still arrived. */
export function submissionFailed(step: Step, attempt: Attempt, message: string, record: ServerRecord) {
  if (!isCurrentSubmission(step.state, attempt)) return
  const isRejected = isRecordingFileRejected({ message })
  // Forgetting the id of a rejected file makes the next try upload it again instead of finishing
  // with the same id.
  if (isRejected) step.state.pendingFileId = ''
  if (resolveServerSubmissionState(step, record)) return
  if (message.includes('超时'))
    return showUnavailable(step, '录音提交超时，本地录音已保留，请重试', uploadFailed)
  showUnavailable(
    step,
    isRejected ? '录音文件校验未通过，请重新提交' : '服务暂时开小差，本地录音已保留，请稍后重试',
    uploadFailed,
  )
}

/** The recorder may still hold a recording that the session has lost. */
export const recoverTake = (step: Step) =>
  step.run({ do: 'recoverTake', sessionId: idsOf(step.state).sessionId })

/**
 * The answer may come late, so the session id and status are checked again. A usable file leads to
 * UPLOAD_FAILED, from where the user's retry submits it.
 */
export function takeRecovered(step: Step, sessionId: string, result: RecorderStopResult) {
  const { state, now } = step
  const isLost = isIn(state, 'INTERRUPTED', 'RECOVERY_REQUIRED') && idsOf(state).sessionId === sessionId
  // `duration` is in seconds: 29 gives 29000 and is refused, 30 gives 30000 and is accepted.
  const length = result.duration * 1000
  if (!isLost || !result.tempFilePath || !state.recordStartTimestamp || length < limits.shortest) return
  // The recording ended when its file ended, not when it was found. A 30 s file found 300 s after
  // the start ends at start + 30000.
  const end = Math.min(now, state.recordStartTimestamp + length)
  // The copied step has another `now` but the same state object, so the open visit is closed in
  // the real state at the end of the file.
  leaveCustomer({ ...step, now: end })
  showUnavailable(step, '录音尚未提交，请重试', {
    ...uploadFailed,
    recoveryBlocked: false,
    pendingRecordingResult: result,
    pendingRecordEndTimestamp: end,
  })
}

/**
 * The stamp isn't changed here, so an answer to a timed-out upload still counts until a retry
 * takes a new stamp.
 */
export function recoverStaleSubmission(step: Step) {
  const { state, now } = step
  if (!state.submissionStartedTimestamp) return
  const age = now - state.submissionStartedTimestamp
  if (isIn(state, 'STOPPING') && age >= limits.stop)
    showUnavailable(step, '录音停止超时，请取消本次盘销后重新开始', {
      operationStatus: 'INTERRUPTED',
      recoveryBlocked: true,
    })
  else if (isIn(state, 'UPLOADING') && age >= limits.upload)
    showUnavailable(step, '录音提交超时，请重试', uploadFailed)
}

export function reconciled(step: Step, sessionId: string, record: ServerRecord) {
  const { state } = step
  if (
    idsOf(state).sessionId !== sessionId ||
    !isIn(state, 'STOPPING', 'UPLOADING', 'UPLOAD_FAILED', 'INTERRUPTED')
  )
    return
  // The server's word comes before the timeouts: a submission that has arrived must not be offered
  // for retry.
  if (resolveServerSubmissionState(step, record)) return
  recoverStaleSubmission(step)
  // Checked after the timeouts because they may just have turned STOPPING into INTERRUPTED.
  if (isIn(state, 'INTERRUPTED')) recoverTake(step)
}

function markRecoveryRequired(step: Step) {
  showUnavailable(step, '上次的盘销录音已中断，无法继续，请取消后重新开始', {
    operationStatus: 'RECOVERY_REQUIRED',
    recoveryBlocked: true,
  })
  // The block may be temporary: if the file is found, `takeRecovered` lifts it and offers a retry.
  recoverTake(step)
}

export function restoreLocalState(
  step: Step,
  stored: Partial<VoiceSalesSession> | undefined,
  isRecording: boolean,
) {
  const { state } = step
  if (stored?.mode !== 'VOICE') return
  update(step, stored)
  // A stored file comes first, since it can be submitted whether or not the recorder is running.
  // Next comes a recording that is really still going on, and what remains needs recovery.
  if (state.pendingRecordingResult?.tempFilePath && isIn(state, 'STOPPING', 'UPLOADING', 'UPLOAD_FAILED'))
    showUnavailable(step, '录音尚未提交，请重试', uploadFailed)
  else if (
    isRecording &&
    state.session?.sessionStatus === 'RECORDING' &&
    isIn(state, 'RECORDING', 'RECOVERY_REQUIRED')
  )
    update(step, resumed)
  // A cancel that the restart cut off would otherwise never end.
  else if (
    isIn(state, 'CANCELLING') ||
    (!isRecording &&
      isIn(state, 'PREPARING', 'RECORDING', 'STOPPING', 'UPLOADING', 'INTERRUPTED', 'RECOVERY_REQUIRED'))
  )
    markRecoveryRequired(step)
}

export function adoptActiveSession(step: Step, session: StaffVoiceSessionRecord, isRecording: boolean) {
  // The next start looks for the session again.
  if (step.state.mode) return
  const mode = session.sessionType === 'MANUAL' ? 'MANUAL' : 'VOICE'
  // Rebuilds from the server's record what the phone has lost. `recordStartTimestamp` matters
  // most, because `takeRecovered` refuses a file without it.
  update(step, {
    session,
    contextTargetUserId: normalizePositiveId(session.targetStaffUserId),
    mode,
    clientSessionId: session.clientSessionId ?? '',
    detailEnterTime: session.detailEnterTime ?? '',
    recordStartTime: session.recordStartTime ?? '',
    recordStartTimestamp: toTimestampMs(session.recordStartTime) || 0,
  })
  // Resuming needs a voice session that is RECORDING on the server and a recorder running on this
  // phone; otherwise recovery is required.
  if (mode === 'VOICE' && session.sessionStatus === 'RECORDING' && isRecording) update(step, resumed)
  else markRecoveryRequired(step)
}
