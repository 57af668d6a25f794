/** Own messages that the service has not taken. They outlive their page and the app, until the user sends them again. */
import { draftKeys } from '@/constants/storage'
import type { ImMessage } from '@/qv-base/utils/imRecords'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { scopedValue } from '@/services/scopedStorage'
import type { VoiceFile } from './useVoiceMessage'

export interface UnsentMessage {
  message: ImMessage
  /** The recording of a voice message. */
  file?: VoiceFile
}

/** By message id; the promise brings the message as it ended. */
const underway = new Map<string, Promise<ImMessage>>()

export function unsentMessages(conversationID: () => string) {
  const owner = getUserInfoSync().id
  const stored = scopedValue<UnsentMessage[]>(draftKeys.unsentMessages, () => `${owner}_${conversationID()}`)
  const list = () => [stored.get() ?? []].flat()

  function forget(ID: string) {
    const rest = list().filter(({ message }) => message.ID !== ID)
    if (rest.length) stored.set(rest)
    else stored.remove()
  }

  /** Keeps the message while `send` runs, and from then on if it fails. */
  async function track(message: ImMessage, file: VoiceFile | undefined, send: () => Promise<ImMessage>) {
    const { ID } = message
    stored.set([...list(), { message: { ...message, status: 'fail' }, file }])
    const sending = send()
    underway.set(ID, sending)
    const settled = await sending.finally(() => underway.delete(ID))
    if (settled.status === 'success') forget(ID)
    return settled
  }

  return { list, forget, track, underway: (ID: string) => underway.get(ID) }
}
