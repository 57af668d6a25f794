import type { VorId } from '@/api/customerApi'
import type { PankeOperation, PankeSopSubmit } from '@/api/pankeApi'
import type { SentTake } from '@/services/takes/takeKeeper'
import {
  emptyReview,
  hasOwnWords,
  isOver,
  resumed,
  secondsSince,
  submissionOf,
  type PankeSessionDraft,
  type Review,
  type Reviewed,
} from './review'

export type Phase =
  | 'idle'
  /** Only the time is kept, and what the user writes. */
  | 'writing'
  /** Waits for the microphone. */
  | 'starting'
  | 'recording'
  /** Stops the recording first. */
  | 'uploading'
  | 'submitting'
  /** The recording is over and could not be sent yet. */
  | 'waiting'

/** Why a session ends. */
export type FinishReason =
  | 'MANUAL'
  | 'SAVE'
  | 'SESSION_TIMEOUT'
  | 'APP_HIDE'
  | 'BACK'
  | 'REDISTRIBUTE'
  | 'MIC_OCCUPIED'
  | 'RECORD_INTERRUPTED'
  /** The user has opened another customer. */
  | 'HANDOVER'
  /** Somebody else uses the phone now: what was recorded is kept for its owner. */
  | 'SIGNED_OUT'

export interface PankeState extends Review {
  phase: Phase
  /** The journey may still correct the visit, once: a later answer could name the customer's next one. */
  awaitsVisit?: boolean
  reason?: FinishReason
  /** Why it was not taken: another try may end the same way. */
  refusal?: string
  /** The end at the limit has failed: the next try is the user's. */
  isOverdue?: boolean
}
export const idle: PankeState = { ...emptyReview, phase: 'idle' }

export type PankeEvent =
  | { is: 'start' | 'record'; customer: Reviewed }
  | { is: 'write'; draft: Partial<PankeSessionDraft>; isKnown?: boolean }
  | { is: 'visit'; visitId: string }
  | { is: 'earlier'; vorId: VorId; earlierId: string }
  /** The customer was merged into another one. */
  | { is: 'merged'; into: VorId }
  | { is: 'recording' | 'notRecording' | 'limit' | 'return' | 'discard' }
  | { is: 'interrupted'; reason: FinishReason }
  | { is: 'finish'; reason: FinishReason }
  | ({ is: 'uploaded' } & Partial<SentTake>)
  | { is: 'submitted'; sopId?: string; msg?: string; isRefused?: boolean; unanswered?: PankeSopSubmit }

/** How an attempt to end the session went. */
export interface Finished {
  isDone: boolean
  reason: FinishReason
  vorId: VorId
  mode: 'normal' | 'voice'
  /** What was sent: 3 a recording, 4 texts, 5 only the time; 0 nothing. */
  type: number
  sopId: string
  wasInterrupted: boolean
  failed?: 'file' | 'upload' | 'submission'
  msg?: string
}

export type Effect =
  /** What becomes of the recording. */
  | { do: 'keep' | 'upload' | 'forget' | 'discard'; userId: string }
  | { do: 'submit'; body: PankeSopSubmit; before?: PankeSopSubmit; earlierId?: string }
  | { do: 'report'; operation: PankeOperation; vorId: VorId }
  | { do: 'settle'; finished: Finished }

type Step = [state: PankeState, ...effects: Effect[]]

export const canFinish = ({ phase }: PankeState) => ['writing', 'recording', 'waiting'].includes(phase)
export const isFinishing = ({ phase }: PankeState) => ['uploading', 'submitting'].includes(phase)

const finishedOf = (state: PankeState, more: Partial<Finished>): Finished => ({
  isDone: false,
  reason: state.reason ?? 'MANUAL',
  vorId: state.vorId,
  mode: state.session.mode,
  type: 0,
  sopId: '',
  wasInterrupted: state.voice.isInterrupted,
  ...more,
})

/** The user is no longer with the customer. */
const leaving: FinishReason[] = ['APP_HIDE', 'BACK', 'HANDOVER']

function submit(state: PankeState, now: number): Step {
  const body = submissionOf(state, now, { withTexts: state.reason === 'SAVE' })
  return [
    { ...state, phase: 'submitting', unanswered: body },
    { do: 'submit', body, before: state.unanswered, earlierId: state.earlierId },
  ]
}

function finish(before: PankeState, reason: FinishReason, now: number): Step {
  const state = { ...before, awaitsVisit: false, reason, refusal: undefined }
  const { session, voice } = state
  if (state.phase === 'writing') {
    const leftAt = session.leftAt ?? (leaving.includes(reason) ? now : undefined)
    return submit({ ...state, session: { ...session, leftAt } }, now)
  }
  if (voice.fileId) return submit(state, now)
  const nativeDuration =
    state.phase === 'recording' ? secondsSince(session.voiceStartTime, now) : voice.nativeDuration
  return [
    { ...state, phase: 'uploading', voice: { ...voice, nativeDuration } },
    { do: reason === 'SIGNED_OUT' ? 'keep' : 'upload', userId: state.userId },
  ]
}

function end(state: PankeState, more: Partial<Finished>): Step {
  const { vorId, userId } = state
  return [
    idle,
    { do: 'forget', userId },
    { do: 'report', operation: '结束盘客', vorId },
    { do: 'settle', finished: finishedOf(state, { isDone: true, ...more }) },
  ]
}

function drop(state: PankeState): Step {
  return [
    idle,
    { do: 'discard', userId: state.userId },
    { do: 'settle', finished: finishedOf(state, { isDone: true }) },
  ]
}

/** Nothing is lost: texts stay to be edited, a recording waits to be sent again. */
function fail(state: PankeState, more: Partial<Finished>, refusal?: string): Step {
  const isVoice = state.session.mode === 'voice'
  const voice = isVoice ? { ...state.voice, isInterrupted: true } : state.voice
  const isOverdue = state.isOverdue || state.reason === 'SESSION_TIMEOUT'
  return [
    { ...state, phase: isVoice ? 'waiting' : 'writing', reason: undefined, voice, refusal, isOverdue },
    { do: 'settle', finished: finishedOf(state, more) },
  ]
}

function hearUploaded(state: PankeState, sent: Partial<SentTake>, now: number): Step {
  const { fileId = '', path, seconds, failed, msg, isRefused } = sent
  const voice = {
    ...state.voice,
    fileId,
    filePath: path || state.voice.filePath,
    nativeDuration: seconds || state.voice.nativeDuration,
  }
  const next = { ...state, voice }
  if (state.reason === 'SIGNED_OUT') return fail(next, {})
  if (fileId) return submit(next, now)
  if (failed === 'late')
    return fail(next, { failed: 'file' }, voice.isInterrupted ? '录音文件获取失败' : undefined)
  if (failed === 'upload') return fail(next, { failed, msg }, isRefused ? msg : undefined)
  // Nothing was recorded: what the user wrote counts all the same.
  return hasOwnWords(next) || state.reason === 'REDISTRIBUTE' ? submit(next, now) : end(next, {})
}

function beginRecording(state: PankeState, now: number): Step {
  const { startTime } = state.session
  const session = {
    mode: 'voice',
    status: 'running',
    startTime: startTime || now,
    voiceStartTime: now,
    normalDuration: secondsSince(startTime, now),
  } as const
  return [
    { ...state, phase: 'recording', session },
    { do: 'report', operation: '普通盘客转语音盘客', vorId: state.vorId },
  ]
}

/** The whole behaviour of the review session: no clock, no microphone, no requests. */
export function step(state: PankeState, event: PankeEvent, now: number): Step {
  const { phase } = state
  switch (event.is) {
    case 'start': {
      if (phase !== 'idle') return [state]
      const session = { ...idle.session, status: 'running', startTime: now } as const
      const { vorId } = event.customer
      return [
        { ...idle, ...event.customer, awaitsVisit: true, phase: 'writing', session },
        { do: 'report', operation: '开启盘客', vorId },
      ]
    }
    case 'write': {
      // What is typed while the review is being sent would be lost.
      if (phase === 'idle' || (isFinishing(state) && !event.isKnown)) return [state]
      const draft = { ...state.draft, ...event.draft }
      return [
        { ...state, draft, knownLevel: event.isKnown ? draft.salesManagerIntentLevel : state.knownLevel },
      ]
    }

    case 'visit':
      if (!state.awaitsVisit || phase === 'waiting') return [state]
      return [{ ...state, visitId: event.visitId, awaitsVisit: false }]
    case 'earlier':
      // Once this review has been sent, the last one may be this one.
      return [
        phase === 'idle' || phase === 'submitting' || state.unanswered || state.vorId !== event.vorId
          ? state
          : { ...state, earlierId: event.earlierId },
      ]

    case 'merged':
      return [{ ...state, vorId: event.into, earlierId: undefined }]
    case 'return': {
      const { session } = state
      return [session.leftAt ? { ...state, session: resumed(session, session.leftAt, now) } : state]
    }

    case 'record':
      if (phase === 'idle') return [{ ...idle, ...event.customer, awaitsVisit: true, phase: 'starting' }]
      return [phase === 'writing' ? { ...state, phase: 'starting' } : state]
    case 'recording':
      return phase === 'starting' ? beginRecording(state, now) : [state]
    case 'notRecording':
      if (phase !== 'starting') return [state]
      return [state.session.startTime ? { ...state, phase: 'writing' } : idle]
    case 'interrupted': {
      if (phase !== 'recording') return [state]
      const voice = {
        ...state.voice,
        isInterrupted: true,
        nativeDuration: secondsSince(state.session.voiceStartTime, now),
      }
      // A recorder that knows the limit is there a moment earlier.
      const reason = isOver(state, now + 2000) ? 'SESSION_TIMEOUT' : event.reason
      return finish({ ...state, phase: 'waiting', voice }, reason, now)
    }

    case 'finish':
      return canFinish(state) ? finish(state, event.reason, now) : [state]
    case 'limit':
      return (phase === 'writing' || phase === 'recording') && isOver(state, now) && !state.isOverdue
        ? finish(state, 'SESSION_TIMEOUT', now)
        : [state]
    case 'uploaded':
      return phase === 'uploading' ? hearUploaded(state, event, now) : [state]
    case 'submitted': {
      if (phase !== 'submitting') return [state]
      const { sopId, msg, isRefused, unanswered } = event
      const { type } = submissionOf(state, now, { withTexts: state.reason === 'SAVE' })
      if (sopId) return end(state, { type, sopId })
      // Only its time is lost, and kept it would block all further reviews.
      if (isRefused && type === 5) return drop(state)
      return fail({ ...state, unanswered }, { failed: 'submission', msg }, isRefused ? msg : undefined)
    }
    case 'discard':
      return phase === 'writing' || phase === 'waiting'
        ? [idle, { do: 'discard', userId: state.userId }]
        : [state]
  }
}
