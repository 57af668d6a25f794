/** Ids, failures and display states of voice sales sessions. */
import type { StaffVoiceRecording, StaffVoiceSessionRecord } from '@/api/staff-voice-session-api'
import { failureText } from '@/qv-base/http/failure'
import { AudioStatus } from '@/utils/recordingLabels'

/** The words of a refused request, of a thrown error or of the phone. */
export const errorMessageOf = (failure: any, fallback: string): string =>
  failureText(failure?.msg || failure?.message || failure?.errMsg, fallback)

export type VoiceSessionState = 'transcribing' | 'processing' | 'success' | 'failed' | 'unavailable'
type Recording = Pick<StaffVoiceRecording, 'asrStatus'> | undefined
type Session = Partial<StaffVoiceSessionRecord> | undefined

const processing = ['PROCESSING', 'DISPATCHING', 'SUBMITTED']

export function voiceSessionDisplayState(recording: Recording, detail: Session): VoiceSessionState {
  const asrStatus = recording?.asrStatus || detail?.asrStatus
  if (asrStatus === 'FAILED') return 'failed'
  if (asrStatus !== 'SUCCESS') return 'transcribing'
  const { sessionStatus, failStage = '' } = detail ?? {}
  const analysisStatus = detail?.analysis?.analysisStatus
  if (!sessionStatus && !analysisStatus) return 'processing'
  if (analysisStatus === 'SUCCESS') return 'success'
  if (
    analysisStatus === 'FAILED' ||
    sessionStatus === 'FAILED' ||
    ['AI_ANALYSIS', 'ASR'].includes(failStage ?? '')
  )
    return 'failed'
  if (processing.includes(analysisStatus ?? '') || sessionStatus === 'PROCESSING') return 'processing'
  return 'unavailable'
}

export const isVoiceSessionPending = (recording: Recording, detail: Session) =>
  ['transcribing', 'processing'].includes(voiceSessionDisplayState(recording, detail))

export function asrStatusToAudioStatus(asrStatus: unknown): AudioStatus {
  if (asrStatus === 'SUCCESS') return AudioStatus.transcribed
  return asrStatus === 'FAILED' ? AudioStatus.transcriptionFailed : AudioStatus.transcribing
}

export const makeClientSessionId = (prefix: string) =>
  `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`

export const voiceSessionBizId = (sessionId: string) => `staff-voice-session:${sessionId}`

const extensionAliases: Record<string, string> = { mpeg: 'mp3', mp4: 'm4a', 'x-m4a': 'm4a' }

export function audioFileExtension(result: { tempFilePath?: unknown; format?: unknown }): string {
  const extensionOf = (value: unknown) => {
    const extension = String(value ?? '')
      .toLowerCase()
      .split(/[?#]/)[0]
      .split(/[/.]/)
      .pop()!
    return extensionAliases[extension] ?? extension
  }
  return (
    [result.tempFilePath, result.format].map(extensionOf).find(one => one === 'mp3' || one === 'm4a') ?? 'mp3'
  )
}
