import { watch } from 'vue'
import { usePage } from '@/platform/pages'
import type { useConversation } from './useConversation'

/** Keeps the newest message in view while it is typed, unless the reader has scrolled up. */
export function useChatScroll({ messages, typing }: ReturnType<typeof useConversation>) {
  const { scroller } = usePage()
  function toEnd(within: number) {
    const area = scroller.value
    if (area && area.scrollHeight - area.scrollTop - area.clientHeight <= within)
      area.scrollTop = area.scrollHeight
  }
  watch(
    () => messages.value.length,
    () => toEnd(Infinity),
    { flush: 'post' },
  )
  watch(
    () => typing.shown,
    () => toEnd(100),
    { flush: 'post' },
  )
}
