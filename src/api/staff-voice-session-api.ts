/** Requests about the voice sales sessions that managers hold on a staff member. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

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
    analysisVersion?: number
    summary?: string
    improvementSuggestion?: string
  } | null
  /** AI_ANALYSIS, ASR */
  failStage?: string | null
}
export interface StaffVoiceRecording extends StaffVoiceSessionRecord {
  audioDurationMs?: number | string
  transcripts?: StaffVoiceSentence[] | null
  /** In place of single sentences. */
  transcriptText?: string
  /** With its address, or the id alone. */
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

export const staffDetailPath = (userId: string) =>
  `${servicePrefixes.STAFF}/app/sales-center/staff/${encodeURIComponent(userId)}/detail`
export const voiceSessionsPath = (userId: string) => `${staffDetailPath(userId)}/voice-sessions`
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
