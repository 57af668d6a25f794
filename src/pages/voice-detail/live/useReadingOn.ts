import { nextTick, watch } from 'vue'
import { usePage } from '@/platform/pages'

/** Whoever has read to the end is taken along when something is added; all others stay where they read. */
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
