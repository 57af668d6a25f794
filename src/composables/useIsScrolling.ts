import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { ref, type Ref } from 'vue'

/**
 * True from a scroll event until `idle` ms after the last one.
 * VueUse's `isScrolling` also drops on every `scrollend`, which can flip it, and re-render its readers, each frame.
 */
export function useIsScrolling(
  area: Readonly<Ref<HTMLElement | null>>,
  idle: number,
): Readonly<Ref<boolean>> {
  const isScrolling = ref(false)
  const { start } = useTimeoutFn(() => (isScrolling.value = false), idle, { immediate: false })
  function onScroll() {
    isScrolling.value = true
    start()
  }
  useEventListener(area, 'scroll', onScroll, { passive: true })
  return isScrolling
}
