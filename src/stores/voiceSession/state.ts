/*
 * Holds the shape of a voice or written session and the small helpers that the rules share. A rule
 * receives a `Step`, changes `step.state` in place and queues an `Effect` for anything that
 * touches the recorder, the server or the screen. Answers come back later as new events, so
 * helpers such as `isIn`, `idsOf` and `isCurrentSubmission` let a rule check that an answer still
 * fits the state. Customer visits are stored as offsets from the start of the recording, which
 * makes `recordStartTimestamp` the base for all of them.
 */
import type {
  ManualSessionBody,
  StaffVoiceSessionRecord,
  VoiceSessionFinishRequest,
} from '@/api/staff-voice-session-api'
import { normalizePositiveId } from '@/utils/ids'
import type { RecorderStopResult } from '@/utils/recorder/types'

export type VoiceSalesOperationStatus =
  | 'IDLE'
  | 'MANUAL'
  | 'PREPARING'
  | 'RECORDING'
  | 'STOPPING'
  | 'SHORT_RECORDING'
  | 'UPLOADING'
  | 'UPLOAD_FAILED'
  | 'INTERRUPTED'
  | 'RECOVERY_REQUIRED'
  | 'SESSION_INVALID'
  | 'CANCELLING'
  | 'CANCEL_FAILED'
  | 'SUBMITTING_MANUAL'
  | 'COMPLETED'

/**
 * `shortest`, `stop` and `upload` are compared with differences of millisecond timestamps: 30
 * seconds, 10 seconds and 3 minutes.
 */
export const limits = { longest: 3_600_000, shortest: 30_000, stop: 10_000, upload: 180_000, text: 1000 }
export const microphoneRefusedText = '未开启APP麦克风使用权限'
export const elsewhereText =
  '你有一场语音盘销尚未结束，可能正在另一台手机上录音。在这里开始会取消那一场，其录音将无法提交。'
export const noFileText = '录音文件异常，未能生成 AI 总结，请重新录音。'

/**
 * Offsets are milliseconds since `recordStartTimestamp`. `endOffsetMs` is missing while the visit
 * is still the active one; `leaveCustomer` fills it in.
 */
export interface CustomerVisitMark {
  vorCustomerId: string
  visitId: string | null
  startOffsetMs: number
  endOffsetMs?: number
}

/**
 * A function, so that each session gets its own arrays. The type of the state is derived from it,
 * which is why empty values carry casts to their full types.
 */
export const initialSession = () => ({
  contextTargetUserId: null as string | null,
  contextDetailEnterTime: '',
  mode: '' as '' | 'MANUAL' | 'VOICE',
  session: null as StaffVoiceSessionRecord | null,
  clientSessionId: '',
  finishRequestId: '',
  detailEnterTime: '',
  recordStartTime: '',
  recordStartTimestamp: 0,
  customerVisits: [] as CustomerVisitMark[],
  activeCustomerVisit: null as CustomerVisitMark | null,
  pendingJourneyCustomerId: null as string | null,
  sheet: '' as '' | 'start' | 'start-journey' | 'finish' | 'cancel' | 'unavailable',
  sheetSource: 'detail' as 'detail' | 'journey',
  cancelReason: '' as '' | 'TOO_SHORT',
  operationStatus: 'IDLE' as VoiceSalesOperationStatus,
  unavailableReason: '',
  manualSummary: '',
  manualSuggestion: '',
  /** The written review that was sent last. With a `sessionId` only its comment is missing. */
  sentManual: null as { texts: string; clientSessionId: string; sessionId?: string } | null,
  recoveryBlocked: false,
  /** The user's session that another phone may be recording. */
  elsewhere: null as SessionIds | null,
  pendingRecordingResult: null as RecorderStopResult | null,
  pendingRecordEndTimestamp: 0,
  pendingFileId: '',
  submissionStartedTimestamp: 0,
})
export type VoiceSalesSession = ReturnType<typeof initialSession>

export interface SessionIds {
  staffId: string
  sessionId: string
}
/**
 * `stamp` equals the `submissionStartedTimestamp` of the try that sent the request, which tells a
 * retry from the try before it.
 */
export interface Attempt extends SessionIds {
  stamp: number
}

export type Effect =
  | { do: 'toast'; title: string; icon?: 'success' }
  | { do: 'track'; name: string }
  | { do: 'askPermission' | 'startRecorder' | 'stopRecorder' | 'discardRecording' | 'releaseRecorder' }
  | { do: 'collectTake' }
  | { do: 'recoverTake'; sessionId: string }
  | { do: 'prepare'; staffId: string; clientSessionId: string; detailEnterTime: string }
  | { do: 'findActive'; clientSessionId: string }
  | { do: 'cancelElsewhere'; clientSessionId: string; ids: SessionIds }
  | { do: 'start' | 'cancel' | 'cancelQuietly' | 'cancelPrepared' | 'openResult'; ids: SessionIds }
  | { do: 'upload'; attempt: Attempt; result: RecorderStopResult }
  | { do: 'finish'; attempt: Attempt; body: VoiceSessionFinishRequest }
  | { do: 'saveManual'; staffId: string; body: ManualSessionBody; savedId?: string }

/** What a rule works with: a private copy of the state, the time, and a queue of effects. */
export interface Step {
  /**
   * The copy made by `transition` is shallow: nested arrays and objects are shared with the
   * previous state and must be replaced, not changed in place.
   */
  state: VoiceSalesSession
  now: number
  newId(prefix: string): string
  run(effect: Effect): void
}

/**
 * The staff id of the session wins over that of the context. A missing id becomes an empty string,
 * which callers test as "no session".
 */
export const idsOf = ({ session, contextTargetUserId }: VoiceSalesSession): SessionIds => ({
  staffId: normalizePositiveId(session?.targetStaffUserId) ?? contextTargetUserId ?? '',
  sessionId: normalizePositiveId(session?.sessionId) ?? '',
})

export const isIn = (state: VoiceSalesSession, ...statuses: VoiceSalesOperationStatus[]) =>
  statuses.includes(state.operationStatus)

/**
 * 0 means that no recording has started. The lower bound keeps offsets from going negative when
 * the clock is set back.
 */
export const recordingElapsedMs = (state: VoiceSalesSession, now: number) =>
  state.recordStartTimestamp > 0 ? Math.max(0, now - state.recordStartTimestamp) : 0

export const isCurrentSubmission = (state: VoiceSalesSession, { sessionId, stamp }: Attempt) =>
  state.mode === 'VOICE' && idsOf(state).sessionId === sessionId && state.submissionStartedTimestamp === stamp

export const update = ({ state }: Step, fields: Partial<VoiceSalesSession>) =>
  void Object.assign(state, fields)

/**
 * `fields` is spread last, so a caller can set `elsewhere` or a status here. Without them the
 * status stays as it is and `elsewhere` is cleared.
 */
export const showUnavailable = (
  step: Step,
  unavailableReason: string,
  fields: Partial<VoiceSalesSession> = {},
) => update(step, { sheet: 'unavailable', unavailableReason, elsewhere: null, ...fields })

/**
 * Does nothing without an active visit, so rules can call it on each way out of a recording
 * without adding a range twice.
 */
export function leaveCustomer({ state, now }: Step) {
  if (!state.activeCustomerVisit) return
  state.customerVisits = [
    ...state.customerVisits,
    { ...state.activeCustomerVisit, endOffsetMs: recordingElapsedMs(state, now) },
  ]
  state.activeCustomerVisit = null
}

export function resetSession(step: Step) {
  const { contextTargetUserId, contextDetailEnterTime, mode } = step.state
  // The mode has to be read before the reset empties it, or the recorder would not be released.
  // The context survives the reset.
  if (mode === 'VOICE') step.run({ do: 'releaseRecorder' })
  update(step, { ...initialSession(), contextTargetUserId, contextDetailEnterTime })
}
