import { watch, type Ref } from 'vue'
import { watchScrollEnd } from '@/platform/pages/scrollEnd'

/** `onReachBottom` for a list with a scroll area of its own. */
export function useScrollEnd(area: Readonly<Ref<HTMLElement | null>>, onEnd: () => void, distance = 50) {
  watch(
    area,
    (element, _, onCleanup) => element && onCleanup(watchScrollEnd(element, () => distance, onEnd)),
    {
      immediate: true,
    },
  )
}
