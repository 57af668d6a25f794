import { onScopeDispose } from 'vue'
import { useEvent, type Payload } from '@/platform/events'
import { pageStack, usePage } from '@/platform/pages'
import type { voiceDetailEvents } from '@/utils/customerEvents'

type Name = (typeof voiceDetailEvents)[keyof typeof voiceDetailEvents]

const listeningPages = new Map<number, number>()

/**
 * Hears an event of the recording page's family. Several recording and customer pages may lie on the stack:
 * only the topmost of them reacts, which is the one that opened the sender.
 */
export function useVoiceDetailEvent<N extends Name>(name: N, hear: (payload: Payload<N>) => void) {
  const { id } = usePage().entry
  listeningPages.set(id, (listeningPages.get(id) ?? 0) + 1)
  onScopeDispose(() => {
    const left = listeningPages.get(id)! - 1
    if (left) listeningPages.set(id, left)
    else listeningPages.delete(id)
  })
  useEvent(name, payload => {
    if (pageStack().findLast(page => listeningPages.has(page.id))?.id === id) hear(payload)
  })
}
