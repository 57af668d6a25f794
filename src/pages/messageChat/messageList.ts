/** Merging into a chat's messages. Entries are found by `ID`, as history and new messages move them. */
import type { ImMessage } from '@/qv-base/utils/imRecords'
import { GROUP } from '@/qv-base/utils/msg'

/** Adds the messages that aren't shown yet at one end, and replaces the entries of the others. */
export function mergeMessages(list: ImMessage[], incoming: ImMessage[], end: 'older' | 'newer'): ImMessage[] {
  const fresh = new Map(incoming.map(message => [message.ID, message]))
  const shown = list.map(message => {
    const update = fresh.get(message.ID)
    fresh.delete(message.ID)
    return update ?? message
  })
  return end === 'older' ? [...fresh.values(), ...shown] : [...shown, ...fresh.values()]
}

/** Puts own messages of the phone between those of the service. */
export function insertByTime(list: ImMessage[], own: ImMessage[]): ImMessage[] {
  const merged = [...list]
  for (const message of own) {
    const at = merged.findIndex(({ lastTime }) => lastTime > message.lastTime)
    merged.splice(at < 0 ? merged.length : at, 0, message)
  }
  return merged
}

export function conversationIdOf(message: ImMessage, selfAccount: string) {
  const isToPeer = message.conversationType === GROUP || message.from === selfAccount
  return message.conversationType + (isToPeer ? message.to : message.from)
}

/** The last group name that these messages announce. */
export const announcedGroupName = (messages: ImMessage[]): string | undefined =>
  messages
    .filter(({ type, payload }) => type === 'TIMGroupTipElem' && Number(payload?.operationType) === 6)
    .map(({ payload }) => payload.newGroupProfile?.groupName)
    .filter(Boolean)
    .at(-1)
