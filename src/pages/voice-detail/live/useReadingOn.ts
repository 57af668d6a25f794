import { nextTick, watch } from 'vue'
import { usePage } from '@/platform/pages'

/** Follows new content while the user is at the end of the page; further up, the page stays where it is. */
export function useReadingOn(content: () => unknown) {
  const { scroller, scrollTo } = usePage()
  async function scrollToBottom() {
    const box = scroller.value
    if (!box?.scrollTop || box.scrollHeight - box.scrollTop - box.clientHeight > 24) return
    await nextTick()
    requestAnimationFrame(() => scrollTo({ top: box.scrollHeight, duration: 300 }))
  }
  watch(content, scrollToBottom)
}
