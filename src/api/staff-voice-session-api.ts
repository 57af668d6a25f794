/** Requests about the voice sales sessions that managers hold on a staff member. */
import { GET, POST, PUT, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/**
 * The server's `sessionId` can be a number, while the request functions below take a string, so
 * convert it before passing it on.
 */
export interface StaffVoiceSessionRecord {
  sessionId: string | number
  targetStaffUserId?: string | number
  /** VOICE, MANUAL */
  sessionType?: string
  /** PREPARING, RECORDING, PROCESSING, COMPLETED, FAILED; others: ended in another way. */
  sessionStatus?: string
  clientSessionId?: string
  detailEnterTime?: string
  recordStartTime?: string
  recordEndTime?: string
  /** SUCCESS, FAILED; others: not transcribed yet. */
  asrStatus?: string
  analysis?: {
    /** SUCCESS, FAILED, PROCESSING, DISPATCHING, SUBMITTED */
    analysisStatus?: string
    /**
     * Goes back to the server as `baseAnalysisVersion` when the analysis is edited, so keep it
     * together with the texts it came with.
     */
    analysisVersion?: number
    summary?: string
    improvementSuggestion?: string
  } | null
  /** AI_ANALYSIS, ASR */
  failStage?: string | null
  /** Optional display fields of the record list. */
  creatorName?: string
  /**
   * Convert to a number before adding: "1000" + 500 gives "1000500", not 1500.
   */
  audioDurationMs?: number | string
}
/**
 * The transcript comes either as sentences or as one text, and both can be missing, so a reader
 * has to handle all three cases.
 */
export interface StaffVoiceRecording extends StaffVoiceSessionRecord {
  audioDurationMs?: number | string
  transcripts?: StaffVoiceSentence[] | null
  /** In place of single sentences. */
  transcriptText?: string
  /** The file with its address, or its id alone. */
  fileId?: { id: string; url: string } | string | number | null
  targetStaffName?: string
  targetStaffAvatar?: { url?: string } | null
  language?: string
}
export interface StaffVoiceSentence {
  /** ms from the start. */
  beginTime?: number | string
  endTime?: number | string
  speakerId?: string
  text?: string
}

/**
 * The root of the requests about one staff member, also used by the summary, metric and comment
 * requests; a change here moves them all. Encoding keeps an id with a slash or question mark
 * inside its own segment.
 */
export const staffDetailPath = (userId: string) =>
  `${servicePrefixes.STAFF}/app/sales-center/staff/${encodeURIComponent(userId)}/detail`
export const voiceSessionsPath = (userId: string) => `${staffDetailPath(userId)}/voice-sessions`
/**
 * Addresses one existing session. An empty `sessionId` would leave a path that ends in a slash and
 * names no session.
 */
const sessionPath = (userId: string, sessionId: string) =>
  `${voiceSessionsPath(userId)}/${encodeURIComponent(sessionId)}`

type Options = Pick<HttpRequestOptions, 'isReject' | 'isShowToast'>

export const getVoiceSession = (userId: string, sessionId: string, options?: Options) =>
  GET<StaffVoiceSessionRecord>({ url: sessionPath(userId, sessionId), ...options })

/** What was said. */
export const getVoiceSessionRecording = (userId: string, sessionId: string, options?: Options) =>
  GET<StaffVoiceRecording>({
    url: `${sessionPath(userId, sessionId)}/recording`,
    isReject: false,
    ...options,
  })

/** What the recording assistant has to know to talk about a session. */
export const getVoiceSessionAssistantContext = (userId: string, sessionId: string) =>
  POST<{ contextId?: string; defaultQuestion?: string }>({
    url: `${sessionPath(userId, sessionId)}/assistant-context`,
    isReject: false,
    isShowToast: 'none',
  })

/**
 * Lies beside the detail path, not below it, so it can't be built from `staffDetailPath`.
 */
export const staffComparePath = (userId: string) =>
  `${servicePrefixes.STAFF}/app/sales-center/staff/${encodeURIComponent(userId)}/compare`

/**
 * `visitId` has to be given even without a visit: null is accepted, leaving it out is not.
 */
export interface CustomerRange {
  vorCustomerId: string
  visitId: string | null
  ranges: { sequence: number; startOffsetMs: number; endOffsetMs: number }[]
}
/**
 * Carries the audio only as a file id, so the recording must already be stored under one before
 * the session is finished. The start and end are strings, while both durations are numbers in
 * milliseconds.
 */
export interface VoiceSessionFinishRequest {
  requestId: string
  fileId: string
  recordStartTime: string
  recordEndTime: string
  audioDurationMs: number
  detailDurationMs: number
  customerRanges: CustomerRange[]
}
/**
 * `preparedSessionId` accepts the id just as the server returned it, string or number, or null; it
 * can't be omitted.
 */
export interface ManualSessionBody {
  clientSessionId: string
  preparedSessionId: string | number | null
  detailEnterTime: string
  detailDurationMs: number
  summary: string
  improvementSuggestion: string
}
export interface VoiceSessionsOverview {
  totalCount?: number
  voiceCount?: number
  totalDurationMs?: number
}
export interface VoiceSessionPage {
  items?: StaffVoiceSessionRecord[] | null
  hasMore?: boolean
  nextCursorTime?: string
  nextCursorId?: string
}

/**
 * Has no staff id in its path, so the caller doesn't need to know whom the session is about; the
 * returned record can name that person in `targetStaffUserId`. Check `session` too, since it can
 * be null or absent.
 */
export const getActiveVoiceSession = () =>
  GET<{ hasActiveSession?: boolean; session?: StaffVoiceSessionRecord | null }>({
    url: `${servicePrefixes.STAFF}/app/sales-center/voice-sessions/active`,
    isShowToast: 'none',
  })

/**
 * Comes first for a recorded session: the `sessionId` in its answer is what the start, finish and
 * cancel requests need in their paths.
 */
export const prepareVoiceSession = (
  userId: string,
  params: { clientSessionId: string; platform: string; detailEnterTime: string },
) => POST<StaffVoiceSessionRecord>({ url: `${voiceSessionsPath(userId)}/prepare`, params })

/**
 * `recordStartTime` is sent here and again on finishing, so the caller has to keep it for the
 * length of the recording.
 */
export const startVoiceSession = (
  userId: string,
  sessionId: string,
  params: { platform: string; recordStartTime: string },
) => POST<StaffVoiceSessionRecord>({ url: `${sessionPath(userId, sessionId)}/start`, params })

export const finishVoiceSession = (userId: string, sessionId: string, params: VoiceSessionFinishRequest) =>
  POST<StaffVoiceSessionRecord>({ url: `${sessionPath(userId, sessionId)}/finish`, params })

/**
 * Sends no body: the two ids in the path say everything. Failures keep the default handling, as no
 * options are set.
 */
export const cancelVoiceSession = (userId: string, sessionId: string) =>
  POST({ url: `${sessionPath(userId, sessionId)}/cancel` })

/**
 * Needs no session id in its path, unlike finishing a recording: the summary and suggestion go in
 * one request, and the answer names the saved session.
 */
export const saveManualVoiceSession = (userId: string, params: ManualSessionBody) =>
  POST<{ sessionId: string }>({ url: `${voiceSessionsPath(userId)}/manual`, params, isFormatParams: true })

export const syncVoiceSessionComment = (userId: string, sessionId: string) =>
  POST({ url: `${sessionPath(userId, sessionId)}/sync-comment` })

/**
 * For the next page, put the last answer's `nextCursorTime` and `nextCursorId` into `params`;
 * nothing here remembers them between calls.
 */
export const pageVoiceSessions = (userId: string, params: object, options?: Options) =>
  POST<VoiceSessionPage>({ url: `${voiceSessionsPath(userId)}/page`, params, ...options })

export const getVoiceSessionsOverview = (userId: string, options?: Options) =>
  GET<VoiceSessionsOverview>({ url: `${voiceSessionsPath(userId)}/overview`, ...options })

/**
 * Either text can be sent without the other, but the version is required: it is the
 * `analysisVersion` of the analysis that the edit started from.
 */
export const updateVoiceSessionAnalysis = (
  userId: string,
  sessionId: string,
  params: { baseAnalysisVersion: number; summary?: string; improvementSuggestion?: string },
) => PUT({ url: `${sessionPath(userId, sessionId)}/analysis`, params, isFormatParams: true })
