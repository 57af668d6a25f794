/**
 * A reception is recorded in pieces with gaps between them, so it has two axes: the playing time, where the pieces
 * lie end to end (the slider), and the clock, where the gaps count (the video, the real-time records).
 */
import dayjs from 'dayjs'
import { toTimestampMs } from '@/utils/date'
import type { VisitAudioFragment } from './state'

type Piece = Pick<VisitAudioFragment, 'startTime' | 'duration'>
/** Seconds into the piece at `index`. */
export interface Place {
  index: number
  offset: number
}

const length = ({ duration }: Piece) => (Number(duration) || 0) / 1000

export const playingLength = (pieces: readonly Piece[]) =>
  pieces.reduce((sum, piece) => sum + length(piece), 0)

export const playingTimeOf = (pieces: readonly Piece[], { index, offset }: Place) =>
  playingLength(pieces.slice(0, index)) + offset

/** The first piece whose end reaches that playing time. */
export function placeAt(pieces: readonly Piece[], time: number): Place | undefined {
  let start = 0
  for (const [index, piece] of pieces.entries()) {
    if (start + length(piece) >= time) return { index, offset: time - start }
    start += length(piece)
  }
  return undefined
}

/** Seconds since the first piece began. */
export function clockTimeOf(pieces: readonly Piece[], { index, offset }: Place): number {
  const gap = toTimestampMs(pieces[index]?.startTime) - toTimestampMs(pieces[0]?.startTime)
  return (Number.isFinite(gap) ? gap / 1000 : 0) + (Number.isFinite(offset) ? offset : 0)
}

/** The time of day at which that moment was recorded. */
export function timeOfDay(pieces: readonly Piece[], { index, offset }: Place): string {
  const start = toTimestampMs(pieces[index]?.startTime)
  return Number.isFinite(start) ? dayjs(start + offset * 1000).format('HH:mm:ss') : '00:00:00'
}

/** The position is in the last second of its piece. */
export const isAtEnd = (piece: Piece | undefined, position: number) =>
  !!piece?.duration && Math.floor(position) >= Math.floor(length(piece)) - 1
