import type { ImCustomMessageData, ImMessage, MentionMap } from '@/qv-base/utils/imRecords'
import { messageData } from '@/qv-base/utils/msg'
import type { TextSegment } from '@/utils/highlight'

declare module '@/platform/events' {
  interface Events {
    /** Voice messages stop: another one begins, or the chat is left. */
    'QV-MSG-AUDIO-PUASE': undefined
  }
}

export const cardDataOf = (message: ImMessage): ImCustomMessageData => messageData(message.payload?.data)

export const isCard = ({ type }: ImCustomMessageData) => type != null && type !== '' && Number(type) >= 0

/** Empty for what has no sender of its own in a group: tips, notices and standard cards. */
export function getMsgFlow(message: ImMessage): string {
  if (message.type === 'TIMGroupTipElem') return ''
  if (message.type === 'TIMCustomElem' && !(Number(cardDataOf(message).type) > 0)) return ''
  return message.flow ?? ''
}

/** The text in pieces, with the first occurrence of each mention marked. */
export function mentionSegments({ payload, cloudCustomData }: Partial<ImMessage>): TextSegment[] {
  const segments: TextSegment[] = [{ text: String(payload?.text ?? ''), active: false }]
  const nicks = Object.values(messageData<MentionMap>(cloudCustomData)).flatMap(member => member?.nick || [])
  // A name may begin with another one.
  for (const nick of nicks.sort((one, other) => other.length - one.length)) {
    const mention = `@${nick}`
    const index = segments.findIndex(({ text, active }) => !active && text.includes(mention))
    if (index < 0) continue
    const { text } = segments[index]
    const start = text.indexOf(mention)
    segments.splice(
      index,
      1,
      { text: text.slice(0, start), active: false },
      { text: ` ${mention} `, active: true },
      { text: text.slice(start + mention.length), active: false },
    )
  }
  return segments
}

const longestSide = 540

/** In px: half the picture's size, its longer side at most 270. */
export function pictureBox(picture?: { width?: number; height?: number }) {
  const width = Number(picture?.width) || longestSide
  const height = Number(picture?.height) || longestSide
  const scale = Math.min(1, longestSide / Math.max(width, height)) / 2
  return { width: width * scale, height: height * scale }
}
