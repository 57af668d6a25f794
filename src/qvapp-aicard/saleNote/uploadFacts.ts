/*
 * Turns an upload item into the figures and lines shown for it, with missing numbers read as 0 and
 * minutes rounded down.
 */
import { noAudioReasonLabels } from '@/utils/virtualVisit'
import type { NoteUploadItem } from './api'

const minute = 60_000
const longWait = 30 * minute
/**
 * Missing, unreadable and negative values become 0.
 */
const length = (ms: unknown) => Math.max(0, Number(ms) || 0)
const minutes = (ms: number) => Math.floor(ms / minute)

export const causeLabel = ({ abnormalAudioReason }: NoteUploadItem) =>
  noAudioReasonLabels[abnormalAudioReason ?? '']?.label ?? ''

function causeLine(item: NoteUploadItem) {
  const cause = causeLabel(item)
  // A late start keeps its heading without a known cause; the other two give ''.
  if (item.audioStatus === 'DELAYED_OPEN') return `人为延误：${cause}`
  if (item.audioStatus === 'NO_AUDIO') return cause && `无录音：${cause}`
  return item.audioStatus === 'INCOMPLETE_AUDIO' ? cause && `录音不完整：${cause}` : ''
}

export function uploadFacts(item: NoteUploadItem) {
  const [waited, all, arrived] = [item.waitDuration, item.allDuration, item.nowUploadDuration].map(length)
  const isMissing = item.audioStatus === 'NO_AUDIO'
  // Without a reason, missing audio is still treated as an upload under way.
  const isNormal = !item.audioStatus || (isMissing && !item.abnormalAudioReason)
  // With 130,000 of 200,000 ms arrived, this gives 2 uploaded minutes and 65%.
  return {
    waitedMinutes: minutes(waited),
    isLongWait: isNormal && waited > longWait,
    estimate: `${minutes(all)}分钟${Math.floor((all % minute) / 1000)}秒（预估）`,
    hasProgress: !(isMissing && item.abnormalAudioReason),
    uploadedMinutes: minutes(Math.min(arrived, all)),
    percent: `${all ? Math.min(100, Math.floor((arrived * 100) / all)) : 0}%`,
    isIncomplete: item.audioStatus === 'INCOMPLETE_AUDIO',
    cause: causeLine(item),
  }
}
