/** A manager's voice session in the shape of a recording. */
import type { AudioRecord, Speaker, TranscriptInfo } from '@/api/audioApi'
import type { StaffVoiceRecording } from '@/api/staff-voice-session-api'
import { asrStatusToAudioStatus } from '@/stores/voiceSalesHelpers'
import { normalizePositiveId } from '@/utils/ids'

/**
 * Times may come as text, be missing or be negative: '900' gives 900, while undefined, -1 and
 * unreadable text give 0.
 */
const atLeastZero = (value: unknown) => Math.max(0, Number(value) || 0)
const firstSpeaker = 'speaker-1'

export function staffTranscript(recording: StaffVoiceRecording): TranscriptInfo {
  const { transcripts, transcriptText, audioDurationMs, language = '' } = recording
  // Stands in as a single sentence when there are none, so a plain text still has a speaker and a
  // length.
  const whole = { beginTime: 0, endTime: audioDurationMs, text: transcriptText, speakerId: firstSpeaker }
  const texts = (transcripts?.length ? transcripts : [whole]).flatMap(sentence =>
    sentence.text
      ? {
          beginTime: atLeastZero(sentence.beginTime),
          endTime: atLeastZero(sentence.endTime),
          role: sentence.speakerId || firstSpeaker,
          text: sentence.text,
          commentaryNum: 0,
        }
      : [],
  )
  // A Set keeps the order of first appearance, which gives the numbers below: b, a, b makes b
  // number 1 and a number 2.
  const roles = [...new Set(texts.map(({ role }) => role))]
  const talkRatios = roles.map((role, index): Speaker => ({
    role,
    userName: `发言人${index + 1}`,
    userAvatar: '',
  }))
  return { language, talkRatios, texts }
}

/**
 * A file given as an object is kept as it is; a bare id such as 8 becomes an object with id '8'
 * and an empty url, and null gives an empty id. The speakers are passed in, as staffTranscript
 * finds them.
 */
export function staffAudioRecord(recording: StaffVoiceRecording, talkRatio: Speaker[]): AudioRecord {
  const { fileId, targetStaffName, targetStaffAvatar, recordStartTime, recordEndTime } = recording
  // An id that can't be normalised becomes an empty string, so both id fields below remain text.
  const id = normalizePositiveId(recording.sessionId) ?? ''
  const name = targetStaffName || '员工'
  const audioName = `${name}的盘销笔记`
  return {
    id,
    audioId: id,
    audioName,
    audioShowName: audioName,
    status: asrStatusToAudioStatus(recording.asrStatus),
    fileId: typeof fileId === 'object' && fileId ? fileId : { id: String(fileId ?? ''), url: '' },
    durationInfo: {
      duration: atLeastZero(recording.audioDurationMs),
      startTime: recordStartTime,
      endTime: recordEndTime,
    },
    userInfo: {
      id: normalizePositiveId(recording.targetStaffUserId) ?? '',
      name,
      avatar: targetStaffAvatar ?? {},
    },
    talkRatio,
    deviceInfo: { deviceName: '手机录音', sn: '' },
    serviceStatus: 10,
  }
}
