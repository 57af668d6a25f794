/** A review of a customer while it is held: what is known of it, and what it sends. */
import type { VorId } from '@/api/customerApi'
import type { PankeSopSubmit } from '@/api/pankeApi'

/** Seconds. */
export const sessionLimit = 3600

export interface PankeSession {
  /** "normal": only the time is kept, and what the user writes. */
  mode: 'normal' | 'voice'
  status: 'idle' | 'running'
  /** In ms, 0 when there is none. */
  startTime: number
  /** When the user left a review in writing that could not be sent at once. */
  leftAt?: number
  voiceStartTime: number
  /** Seconds before the switch to voice. */
  normalDuration: number
}

export interface PankeSessionDraft {
  salesManagerIntentLevel: string
  summary: string
  followStrategy: string
}

export interface PankeVoiceRecordState {
  /** Of the uploaded recording. */
  fileId: string
  /** On the phone. */
  filePath: string
  /** The recording is over and still has to be sent. */
  isInterrupted: boolean
  /** Seconds. */
  nativeDuration: number
}

export interface Reviewed {
  userId: string
  vorId: VorId
  /** Empty when no visit is known. */
  visitId: string
}

export interface Review extends Reviewed {
  session: PankeSession
  draft: PankeSessionDraft
  /** The level that the server had already: nobody chose it in this session. */
  knownLevel: string
  voice: PankeVoiceRecordState
  /** The customer's last review before this one, '' if there was none; absent when the server has not said. */
  earlierId?: string
  /** Sent without an answer so far: the server may have stored it all the same. */
  unanswered?: PankeSopSubmit
}

export const emptyDraft = (): PankeSessionDraft => ({
  salesManagerIntentLevel: '',
  summary: '',
  followStrategy: '',
})

export const emptyReview: Review = {
  userId: '',
  vorId: '',
  visitId: '',
  session: { mode: 'normal', status: 'idle', startTime: 0, voiceStartTime: 0, normalDuration: 0 },
  draft: emptyDraft(),
  knownLevel: '',
  voice: { fileId: '', filePath: '', isInterrupted: false, nativeDuration: 0 },
}

export const hasText = (draft: PankeSessionDraft) => Object.values(draft).some(text => text.trim())

/** Something that the user wrote or chose. */
export const hasOwnWords = ({ draft, knownLevel }: Review) =>
  hasText({ ...draft, salesManagerIntentLevel: '' }) ||
  (draft.salesManagerIntentLevel.trim() !== '' && draft.salesManagerIntentLevel !== knownLevel)

/** Whole seconds; a phone that slept through the limit adds nothing. */
export const secondsSince = (start: number, now: number) =>
  start ? Math.min(sessionLimit, Math.max(0, Math.floor((now - start) / 1000))) : 0

/** How long the review has lasted so far. */
export const secondsOf = ({ startTime, leftAt }: PankeSession, now: number) =>
  secondsSince(startTime, leftAt ?? now)

export const isOver = ({ session }: Review, now: number) => secondsOf(session, now) >= sessionLimit

/** The time between `since` and now doesn't count. */
export const resumed = ({ leftAt: _, ...session }: PankeSession, since: number, now: number) => ({
  ...session,
  startTime: session.startTime + now - since,
})

export function submissionOf(review: Review, now: number, { withTexts = false } = {}): PankeSopSubmit {
  const { vorId, visitId, session, draft, voice } = review
  const texts = withTexts || hasOwnWords(review) ? draft : undefined
  const isVoice = Boolean(voice.fileId)
  return {
    id: vorId,
    customerId: vorId,
    ...(visitId && { visitId }),
    type: isVoice ? 3 : texts ? 4 : 5,
    duration: isVoice ? session.normalDuration + voice.nativeDuration : secondsOf(session, now),
    stage: 3,
    ...(isVoice && { fileId: voice.fileId }),
    ...texts,
  }
}
