import { useResizeObserver } from '@vueuse/core'
import { ref, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'

/** The `startMargin` of a windowed list: the height of the content above it, in px. */
export function useStartMargin(frame: Ref<HTMLElement | null | undefined>) {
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
  return { scroller, startMargin }
}
