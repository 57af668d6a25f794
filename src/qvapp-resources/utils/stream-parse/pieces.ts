import { logNote, reportError } from '@/platform/log'
import { linkListOpening } from '../chartFence'

export interface StreamParseEvent {
  type: 'node_started' | 'node_finished' | 'message' | 'end' | (string & {})
  data: any
}

export const isKeepAlive = (piece: unknown) => piece === '{}' || piece === 'data:{}'

function readEvent(json: string): StreamParseEvent | undefined {
  try {
    return JSON.parse(json)
  } catch (error) {
    reportError('stream piece is no JSON', error)
    return undefined
  }
}

/** A piece is a "data:" line, the event's JSON, or a message that holds the event in `data`. */
export function decodePiece(piece: unknown): StreamParseEvent | undefined {
  if (typeof piece === 'string') {
    if (!piece.startsWith('data:')) return readEvent(piece)
    return /[\r\n]/.test(piece)
      ? void logNote('stream piece is no data line', piece)
      : readEvent(piece.slice(5))
  }
  if (!piece || typeof piece !== 'object') return void logNote('stream piece of another type', typeof piece)
  const { data } = piece as { data?: unknown }
  if (!data) return piece as StreamParseEvent
  return typeof data === 'string' ? readEvent(data) : (data as StreamParseEvent)
}

/** The leading ">" lines. `rest` is set once a line of the answer itself has begun. */
export function readThoughts(text: string): { thoughts: string[]; rest?: string } {
  const lines = text.split('\n')
  const thoughts: string[] = []
  for (const [index, line] of lines.entries()) {
    const trimmed = line.trim()
    if (trimmed.startsWith('>')) thoughts.push(trimmed.slice(1).trim())
    else if (trimmed) return { thoughts, rest: lines.slice(index).join('\n') }
  }
  return { thoughts }
}

/** Whether the end of the text could still become the opening of a chart or link fence. */
export function mayOpenFence(text: string) {
  if (text.endsWith('`')) return true
  const at = text.lastIndexOf('```')
  if (at < 0) return false
  const tail = text.slice(at)
  return /^```\s*e?c?h?a?r?t?s?$/i.test(tail) || linkListOpening.startsWith(tail)
}
