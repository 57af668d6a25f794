import { useResizeObserver } from '@vueuse/core'
import type { VirtualizerHandle } from 'virtua/vue'
import { ref, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'

/** The `startMargin` of a windowed list: the height of the content above it, in px. */
export function useStartMargin(
  frame: Ref<HTMLElement | null | undefined>,
  list?: Ref<VirtualizerHandle | null>,
) {
  const { scroller } = usePage()
  const startMargin = ref(0)
  function measure() {
    const area = scroller.value
    // A hidden page can't be measured.
    if (!area || !frame.value?.offsetParent) return
    let top = 0
    for (
      let element: HTMLElement | null = frame.value;
      element && element !== area && area.contains(element);
      element = element.offsetParent as HTMLElement | null
    )
      top += element.offsetTop
    startMargin.value = top
  }
  useResizeObserver(() => scroller.value?.firstElementChild as HTMLElement, measure)
  watch(frame, measure, { flush: 'post' })
  /** The first and the last row on the screen. */
  function rowsOnShow(): [number, number] {
    const { scrollOffset = 0, viewportSize = 0 } = list?.value ?? {}
    const at = (offset: number) => list?.value?.findItemIndex(offset) ?? 0
    return [at(scrollOffset), at(scrollOffset + viewportSize)]
  }
  return { scroller, startMargin, rowsOnShow }
}
