/*
 * Turns scroll events of the reading area into a progress percentage and a delayed report of the
 * node read up to. Each event is measured first, then filtered by isScrollTracked, and only a
 * tracked one restarts the timer. The node is looked up when the timer fires, from the positions
 * at that moment.
 */
import { ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { screenInfo } from '@/platform/screen'
import type { Ref } from 'vue'
import type { RhetoricContext } from './api/rhetoric'
import { isScrollTracked, readUpTo } from './contentTree'

/** Follows the scrolling of a set and reports the node read up to, 500 ms after the last move. */
export function useReading(
  area: Readonly<Ref<HTMLElement | null>>,
  nodes: Readonly<Ref<RhetoricContext[]>>,
  report: (node: RhetoricContext) => unknown,
) {
  const scrollProgress = ref(0)
  let lastScrollTop = 0

  // Queried afresh on each call because the number of drawn nodes can grow. An index in this list
  // must mean the same node as in `nodes`.
  const views = () => [...(area.value?.querySelectorAll<HTMLElement>('[id^="w_"]') ?? [])]
  const readIndex = () =>
    readUpTo(
      views().map(view => view.getBoundingClientRect().top),
      76 + screenInfo().statusBarHeight,
    )
  const pendingReport = useTimeoutFn(
    () => {
      // readIndex may be -1, which finds no node and so sends no report.
      const node = nodes.value[readIndex()]
      if (node) report(node)
    },
    500,
    { immediate: false },
  )

  function measure() {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = area.value ?? {}
    // The farthest possible scrollTop. With 1 px or less to scroll, the progress is 100 at once,
    // which also avoids dividing by zero.
    const greatest = scrollHeight - clientHeight
    scrollProgress.value =
      greatest <= 1 ? 100 : Math.round(Math.min(1, Math.max(0, scrollTop / greatest)) * 100)
    return { offset: scrollTop, greatest }
  }

  function onScroll() {
    const { offset, greatest } = measure()
    // An untracked event leaves lastScrollTop and a waiting report as they were.
    if (!isScrollTracked(offset, lastScrollTop, greatest)) return
    lastScrollTop = offset
    pendingReport.start()
  }

  function scrollTo(index: number) {
    const view = views()[index]
    // Both tops are relative to the viewport, so their difference is the distance to move: a node
    // at 340 in an area at 100 scrolls 240 further.
    if (view)
      area.value!.scrollTop += view.getBoundingClientRect().top - area.value!.getBoundingClientRect().top
  }

  function isInView(index: number) {
    const view = views()[index]?.getBoundingClientRect()
    const box = area.value?.getBoundingClientRect()
    return !!view && !!box && view.bottom >= box.top && view.top <= box.bottom
  }

  return { scrollProgress, measure, onScroll, readIndex, scrollTo, isInView }
}
