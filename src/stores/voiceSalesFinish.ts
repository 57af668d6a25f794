import type { CustomerRange, VoiceSessionFinishRequest } from '@/api/staff-voice-session-api'
import { formatLocalDateTime, toTimestampMs } from '@/utils/date'
import { normalizePositiveId } from '@/utils/ids'
import { errorMessageOf } from './voiceSalesHelpers'
import type { CustomerVisitMark, VoiceSalesSession } from './voiceSession/state'

const shortestRangeMs = 1000

export const isRecordingFileRejected = (failure: unknown) =>
  /整场盘销录音文件不属于当前租户|整场盘销录音文件与当前会话不匹配/.test(errorMessageOf(failure, ''))

export function customerRanges(marks: CustomerVisitMark[], audioDurationMs: number): CustomerRange[] {
  const groups = new Map<string, CustomerRange>()
  for (const mark of marks) {
    const vorCustomerId = normalizePositiveId(mark.vorCustomerId)
    const startOffsetMs = Math.max(0, mark.startOffsetMs)
    const endOffsetMs = Math.min(mark.endOffsetMs ?? 0, audioDurationMs)
    if (!vorCustomerId || endOffsetMs - startOffsetMs < shortestRangeMs) continue
    const group = groups.get(vorCustomerId) ?? { vorCustomerId, visitId: null, ranges: [] }
    group.visitId = normalizePositiveId(mark.visitId) ?? group.visitId
    group.ranges.push({ sequence: 0, startOffsetMs, endOffsetMs })
    groups.set(vorCustomerId, group)
  }
  return [...groups.values()].map(group => ({
    ...group,
    ranges: group.ranges
      .sort((a, b) => a.startOffsetMs - b.startOffsetMs)
      .map((range, index) => ({ ...range, sequence: index + 1 })),
  }))
}

export const durationSince = (time: string, end: number) => Math.max(1, end - toTimestampMs(time) || 1)

export function finishRequest(state: VoiceSalesSession): VoiceSessionFinishRequest {
  const end = state.pendingRecordEndTimestamp
  const audioDurationMs = Math.max(1, end - state.recordStartTimestamp)
  return {
    requestId: state.finishRequestId,
    fileId: state.pendingFileId,
    recordStartTime: state.recordStartTime,
    recordEndTime: formatLocalDateTime(end),
    audioDurationMs,
    detailDurationMs: durationSince(state.detailEnterTime, end),
    customerRanges: customerRanges(state.customerVisits, audioDurationMs),
  }
}
