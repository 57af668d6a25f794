import dayjs from 'dayjs'
import type { AudioRecord } from '@/api/audioApi'
import type { VisitAudioFragment } from '@/api/realTimeApi'
import { toTimestampMs } from '@/utils/date'

/** The pieces as one recording, gaps included. */
export function receptionSpan(pieces: readonly VisitAudioFragment[]): AudioRecord['durationInfo'] {
  const [first, last] = [pieces[0], pieces.at(-1)]
  if (!first || !last) return {}
  const ms = toTimestampMs(last.endTime) - toTimestampMs(first.startTime)
  return { startTime: first.startTime, endTime: last.endTime, duration: Math.floor((ms || 0) / 1000) * 1000 }
}

export const receptionFileName = (startTime: string) => `录音${dayjs(startTime).format('YYYYMMDDHHmmss')}`

/** What plays goes on under the address that it has: each answer may sign it anew. */
export const keepPlaying = (pieces: readonly VisitAudioFragment[], current: VisitAudioFragment | undefined) =>
  pieces.map(piece =>
    current && piece.fileId.id === current.fileId.id ? { ...piece, fileId: current.fileId } : piece,
  )
