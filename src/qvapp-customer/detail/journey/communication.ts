/** Rules of the communication card. */
import type { AudioSpecialText } from '@/api/customerTrackApi'
import type { VisitQuery } from '@/api/visitScoreApi'
import { noAudioReasonLabels } from '@/utils/virtualVisit'
import { audioIdOf, resolveTrackLongAudioId, type TrackVisitDetail } from '../utils/trackBizType'
import { isOverall, isVisit, type CustomerTrack } from './tracks'

/**
 * Only a filled array in longAudioId is used; a single value or an empty list falls back to the
 * ids of audios. Falsy ids are dropped from either source.
 */
export function visitAudioIds({ longAudioId, audios }: TrackVisitDetail): string[] {
  const ids = Array.isArray(longAudioId) && longAudioId.length ? longAudioId : (audios ?? []).map(audioIdOf)
  return ids.filter(Boolean)
}

export const visitIdOf = (track: CustomerTrack) => (isVisit(track) ? track.visitId || track.id : undefined)

/** The recordings to play, the long one first. */
export function recordingsOf(track: CustomerTrack, visitDetail: TrackVisitDetail) {
  // The track's own recordings win over the visit's, but only if a usable id is left after
  // filtering.
  const own = Array.isArray(track.audioId) ? track.audioId.filter(Boolean) : []
  const ids = (own.length ? own : visitAudioIds(visitDetail)).map(String)
  // Only longAudioId is handed over, so no entry of audios can be reported as the long recording.
  const long = resolveTrackLongAudioId({ visitDetail: { longAudioId: visitDetail.longAudioId } })
  // A long id is moved to the front only if it is in the list: 1, 2 with long 2 gives 2, 1. It is
  // never added, yet sourceTypeId names it all the same.
  const id = ids.includes(long) ? [long, ...ids.filter(one => one !== long)] : ids
  return { id, sourceTypeId: long || id[0] }
}

/**
 * Returns undefined when there is nothing to ask for: no customer, or a track that is neither the
 * overall one nor a visit with an id.
 */
export function scoreParams(
  track: CustomerTrack,
  customerId: string,
  visitDetail: TrackVisitDetail,
): VisitQuery | undefined {
  if (!customerId) return
  // The test is against null, so a 0 is still sent. Otherwise the value is false, which adds
  // nothing when spread.
  const times = track.visitTimes != null && { visitTimes: Number(track.visitTimes) }
  const count = track.visitCount != null && { visitCount: Number(track.visitCount) }
  // The overall track sends one number only: the times if set, else the count, else -1.
  if (isOverall(track)) return { customerId, ...(times || count || { visitTimes: -1 }), hasVideo: false }
  const visitId = visitIdOf(track)
  if (!visitId) return
  // An array on the track wins even when it is empty; the visit's recordings are used only when
  // there is no array.
  const audioIds = Array.isArray(track.audioIds) ? track.audioIds.filter(Boolean) : visitAudioIds(visitDetail)
  return {
    customerId,
    visitId: String(visitId),
    ...(audioIds.length > 0 && { audioIds }),
    ...times,
    ...count,
    hasVideo: Boolean(track.hasVideo),
  }
}

/** The service marks a missing score with -1. */
export const hasScore = (score: unknown) => String(score ?? '').trim() !== '' && Number(score) >= 0

export interface Banner {
  mode: 'none' | 'loading' | 'bind' | 'IN_SERVICE' | 'IN_SYNC' | 'NO_AUDIO'
  title?: string
  desc?: string
  icon?: string
  color?: string
}

/**
 * A running or syncing reception shows its banner even if a recording exists. After that a
 * recording suppresses the banner, so NO_AUDIO and the binding prompt appear only without one.
 */
export function bannerOf(text: AudioSpecialText | undefined, hasRecording: boolean): Banner {
  const mode = text?.virtuallyAudioStatus
  // Rounds up, so 61,000 ms reads as 2 minutes. A missing or non-numeric duration counts as 0 and
  // leaves the description empty.
  const uploadedMinutes = Math.ceil((Number(text?.audioDuration) || 0) / 60_000)
  if (mode === 'IN_SERVICE')
    return {
      mode: 'IN_SERVICE',
      title: '接待中',
      desc: '当前仍在接待流程中',
      icon: 'microphone',
      color: 'var(--good)',
    }
  if (mode === 'IN_SYNC') {
    const desc = uploadedMinutes > 0 ? `已上传${uploadedMinutes}分钟` : ''
    return { mode: 'IN_SYNC', title: '录音同步中', desc, icon: 'upload', color: 'var(--accent)' }
  }
  if (hasRecording) return { mode: 'none' }
  if (mode !== 'NO_AUDIO') return { mode: 'bind' }
  const desc = noAudioReasonLabels[text?.noAudioReasonEnums ?? '']?.label ?? ''
  return { mode: 'NO_AUDIO', title: '无录音', desc, icon: 'microphone-off', color: 'var(--bad)' }
}

/**
 * Seconds round up and minutes round down: 59,001 ms gives 60 seconds, 119,999 ms gives 1 minute.
 */
export function communicateDuration(ms: number) {
  if (ms <= 0) return { value: '无记录' }
  return ms < 60_000
    ? { value: Math.ceil(ms / 1000), unit: '秒' }
    : { value: Math.floor(ms / 60_000), unit: '分钟' }
}
