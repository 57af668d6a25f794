import { useEventListener, useResizeObserver } from '@vueuse/core'
import { nextTick, ref, type Ref } from 'vue'

type Box = Readonly<Ref<HTMLElement | null | undefined>>

/** Keeps the end of a growing list in view until the user scrolls away from it. */
export function useFollowEnd(scroller: Box, content: Box, nearEnd = 100) {
  const following = ref(true)
  /** Distance from the end to restore while rows are added above. */
  let keptDistance: number | undefined
  let lastTop = 0

  function adjust() {
    const box = scroller.value
    if (!box?.clientHeight) return
    if (keptDistance !== undefined) box.scrollTop = box.scrollHeight - keptDistance
    else if (following.value) box.scrollTop = box.scrollHeight
    if (box.scrollHeight - box.scrollTop - box.clientHeight <= 2 && keptDistance === undefined)
      following.value = true
    lastTop = box.scrollTop
  }
  useResizeObserver(() => [scroller.value, content.value], adjust)

  function onScroll() {
    const box = scroller.value!
    if (!box.clientHeight || Math.abs(box.scrollTop - lastTop) < 1) return
    const distance = box.scrollHeight - box.scrollTop - box.clientHeight
    // Any move up lets go at once; otherwise a growing answer would pull the list out of the finger.
    following.value = distance <= (box.scrollTop < lastTop ? 2 : nearEnd)
    keptDistance = undefined
    lastTop = box.scrollTop
  }
  useEventListener(scroller, 'scroll', onScroll, { passive: true })
  useEventListener(scroller, 'pointerdown', () => (keptDistance = undefined), { passive: true })

  async function scrollToEnd() {
    keptDistance = undefined
    following.value = true
    await nextTick()
    adjust()
  }

  /** Call before rows are added above: the rows on screen stay where they are, or move down by `reveal` px. */
  function keepPlace(reveal = 0) {
    const box = scroller.value
    if (!box) return
    following.value = false
    keptDistance = box.scrollHeight - box.scrollTop + reveal
  }

  /** Call before the user unfolds a row, so that the list doesn't jump to its end. */
  function release() {
    keptDistance = undefined
    following.value = false
  }

  return { following, scrollToEnd, keepPlace, release }
}
