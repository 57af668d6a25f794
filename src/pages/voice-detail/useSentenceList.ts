import { ref, watch, type Ref } from 'vue'
import { useEventListener, useResizeObserver } from '@vueuse/core'
import type { VirtualizerHandle } from 'virtua/vue'
import { usePage } from '@/platform/pages'

/**
 * The windowed list inside the page's scrolling area: where it begins, how it comes to a sentence, and whether it
 * still follows the sound. A reader who scrolls is left alone.
 */
export function useSentenceList(list: Ref<VirtualizerHandle | null>, frame: Ref<HTMLElement | null>) {
  const { scroller } = usePage()
  /** What stands above the list. */
  const startMargin = ref(0)
  const isFollowing = ref(true)

  function measure() {
    const area = scroller.value
    if (!area || !frame.value?.offsetParent) return
    startMargin.value =
      frame.value.getBoundingClientRect().top - area.getBoundingClientRect().top + area.scrollTop
  }
  useResizeObserver(() => scroller.value?.firstElementChild as HTMLElement, measure)
  watch(frame, measure, { flush: 'post' })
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
