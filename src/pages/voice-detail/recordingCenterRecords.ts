/** What the recording centre answers, in the shape of every other recording. */
import type { AudioRecord, TranscriptInfo } from '@/api/audioApi'
import {
  normalizeDeviceInfo,
  normalizeDurationInfo,
  normalizeRecordingUser,
  normalizeRoleVoiceMap,
  normalizeTalkRatios,
  normalizeTranscriptText,
  parseIdentifier,
  requireList,
  requireRecord,
} from '@/api/recordingCenter'
import { emptyAudioRecord } from './state'

/**
 * An answer whose fields have not been checked yet.
 */
type Fields = Record<string, any>

/** Enough to say which recording it is, whatever else is wrong with it. */
export const headRecord = (detail: Fields): AudioRecord => ({
  ...emptyAudioRecord(),
  id: String(detail.audioId ?? ''),
  audioId: String(detail.audioId ?? ''),
  audioName: detail.audioName,
  audioShowName: detail.audioShowName,
  businessScene: detail.businessScene,
  durationInfo: detail.durationInfo ?? {},
  userInfo: detail.userInfo ?? {},
  deviceInfo: detail.deviceInfo ?? {},
})

/** The whole record with a sound to play; one that breaks the contract is refused. */
export function playbackRecord(detail: unknown, download: unknown): AudioRecord {
  // The record is put together from two answers: `detail` describes the recording, and `download`
  // supplies the address of its sound.
  const fields = requireRecord(detail, 'audioInfo')
  const { url } = requireRecord(download, 'downloadData')
  // An empty url is refused like a missing one, so a record that is returned has an address to
  // play from.
  if (typeof url !== 'string' || !url) throw new TypeError('downloadData.url不符合接口契约')
  // Parsed once and used for both `id` and `audioId`. They are set after the spread of
  // `headRecord`, which would turn a missing id into an empty string instead of refusing it.
  const audioId = parseIdentifier(fields.audioId, 'audioId')
  return {
    ...headRecord(fields),
    id: audioId,
    audioId,
    fileId: { id: parseIdentifier(requireRecord(fields.fileId, 'fileId').id, 'fileId.id'), url },
    userInfo: normalizeRecordingUser(fields.userInfo) ?? {},
    talkRatio: normalizeTalkRatios(fields.talkRatio, 'talkRatio'),
    durationInfo: normalizeDurationInfo(fields.durationInfo),
    deviceInfo: normalizeDeviceInfo(fields.deviceInfo) ?? {},
    audioType: fields.audioType,
  }
}

/**
 * Brings the transcription answer into the shape of the page's transcript. The texts pass one by
 * one through `normalizeTranscriptText`, and a role map that is null becomes undefined.
 */
export function transcriptionRecord(answer: unknown): TranscriptInfo {
  const fields = requireRecord(answer, 'transcription')
  // Called for its check alone; the parsed id is not part of the result.
  parseIdentifier(fields.audioId, 'audioId')
  return {
    roleVoiceMap: normalizeRoleVoiceMap(fields.roleVoiceMap) ?? undefined,
    talkRatios: normalizeTalkRatios(fields.talkRatios, 'talkRatios'),
    texts: requireList(fields.texts, 'texts').map(normalizeTranscriptText),
  }
}
