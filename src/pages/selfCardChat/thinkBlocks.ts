/** Separates the reasoning that the card's AI puts between markers from its answer. */
import { durationText, durationWordings } from '@/utils/duration'
import type { CardExchange } from '../selfCard/cardApi'

export interface ThinkSplitState {
  inThink: boolean
  /** The end of the last chunk, held back because a marker may begin there. */
  carry: string
}
export const newThinkState = (): ThinkSplitState => ({ inThink: false, carry: '' })

function heldLength(text: string, marker: string) {
  let length = Math.min(text.length, marker.length - 1)
  while (length && !text.endsWith(marker.slice(0, length))) length--
  return length
}

/** Returns the two parts of this chunk; pass the same state with the next chunk of the answer. */
export function splitThinkBlocks(chunk: string | null | undefined, state = newThinkState()) {
  const parts = { thought: '', content: '' }
  let text = state.carry + (chunk ?? '')
  state.carry = ''
  while (text) {
    const [part, marker] = state.inThink
      ? (['thought', '</think>'] as const)
      : (['content', '<think>'] as const)
    const at = text.indexOf(marker)
    if (at < 0) {
      const end = text.length - heldLength(text, marker)
      parts[part] += text.slice(0, end)
      state.carry = text.slice(end)
      break
    }
    parts[part] += text.slice(0, at)
    text = text.slice(at + marker.length)
    state.inThink = !state.inThink
  }
  return parts
}

/** The two parts of a complete answer, whose reasoning may still be inside its text. */
export function readAnswer({ thought, content }: CardExchange) {
  const state = newThinkState()
  const parts = splitThinkBlocks(content, state)
  if (!state.inThink) parts.content += state.carry
  return { thought: thought || parts.thought, content: parts.content.trim() }
}

export function thinkingTitle(isThinking: boolean, duration?: number) {
  if (isThinking) return '深度思考中...'
  if (!(Number(duration) > 0)) return '已深度思考'
  const seconds = Math.max(1, Math.round(duration! / 1000))
  return `已深度思考（用时 ${durationText(seconds, durationWordings.thinking, { hours: false })}）`
}
