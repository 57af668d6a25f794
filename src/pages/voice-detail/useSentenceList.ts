import { ref, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'
import type { VirtualizerHandle } from 'virtua/vue'
import { useStartMargin } from '@/composables/useStartMargin'

/**
 * The windowed list inside the page's scrolling area: where it begins, how it comes to a sentence, and whether it
 * still follows the sound. A reader who scrolls is left alone.
 */
export function useSentenceList(list: Ref<VirtualizerHandle | null>, frame: Ref<HTMLElement | null>) {
  const { scroller, startMargin } = useStartMargin(frame)
  const isFollowing = ref(true)
  useEventListener(scroller, ['wheel', 'touchmove'], () => (isFollowing.value = false), { passive: true })

  function scrollToSentence(index: number, smooth = false) {
    const handle = list.value
    if (!handle || index < 0) return
    const distance = Math.abs(handle.getItemOffset(index) + startMargin.value - handle.scrollOffset)
    // Rows on the way would all have to be measured.
    handle.scrollToIndex(index, { align: 'center', smooth: smooth && distance < 2 * handle.viewportSize })
  }
  return { scroller, startMargin, isFollowing, scrollToSentence }
}
