/*
 * Keeps the place of a floating button in reactive state and moves it with the finger. It starts
 * in the lower right corner; a touch start notes where the finger holds it, moves shift it within
 * the margins, and the end tells a tap from a drag. The limits are computed from the screen at
 * each use, so they follow a changed window.
 */
import { reactive } from 'vue'
import { screenInfo } from '@/platform/screen'

interface Point {
  clientX: number
  clientY: number
}

/** The button that floats over the list: where it is, and how it is dragged out of the way. */
export function usePortrayal() {
  const portrayalFloat = reactive({
    width: 52,
    height: 52,
    margin: 12,
    /** The tab bar, and a little air. */
    bottomReserve: 62,
    left: 0,
    top: 0,
    inited: false,
  })
  // Not reactive, so changes to it alone cause no rendering.
  const portrayalDrag = { dragging: false, moved: false, startX: 0, startY: 0, offsetX: 0, offsetY: 0 }

  // The farthest place to the right and down. It is never less than the margin, so the limits in a
  // move cannot cross on a tiny screen.
  function corner() {
    const { width, height, margin, bottomReserve } = portrayalFloat
    const { windowWidth, windowHeight, safeAreaInsets } = screenInfo()
    return {
      hasSize: windowWidth > 0 && windowHeight > 0,
      left: Math.max(margin, windowWidth - width - margin),
      top: Math.max(margin, windowHeight - height - margin - safeAreaInsets.bottom - bottomReserve),
    }
  }

  // Without `force` a button that has been placed stays where it is. While the screen has no size
  // nothing is set, `inited` included, so a later call can still place it.
  function initPortrayalFloat(force = false) {
    const { hasSize, left, top } = corner()
    if (hasSize && (force || !portrayalFloat.inited))
      Object.assign(portrayalFloat, { left, top, inited: true })
  }

  function onPortrayalTouchStart({ clientX, clientY }: Point) {
    const { left, top } = portrayalFloat
    Object.assign(portrayalDrag, {
      dragging: true,
      moved: false,
      startX: clientX,
      startY: clientY,
      offsetX: clientX - left,
      offsetY: clientY - top,
    })
  }

  function onPortrayalTouchMove({ clientX, clientY }: Point) {
    const drag = portrayalDrag
    if (!drag.dragging) return
    // Once set, this lasts until the next touch start: a finger that returns to its starting point
    // has still dragged.
    if (Math.abs(clientX - drag.startX) + Math.abs(clientY - drag.startY) > 3) drag.moved = true
    const { margin } = portrayalFloat
    const far = corner()
    portrayalFloat.left = Math.min(Math.max(clientX - drag.offsetX, margin), far.left)
    portrayalFloat.top = Math.min(Math.max(clientY - drag.offsetY, margin), far.top)
  }

  /** Returns whether it was a tap. */
  function onPortrayalTouchEnd(): boolean {
    // An end without a start is no tap.
    const isTap = portrayalDrag.dragging && !portrayalDrag.moved
    portrayalDrag.dragging = false
    return isTap
  }

  return {
    portrayalFloat,
    portrayalDrag,
    initPortrayalFloat,
    onPortrayalTouchStart,
    onPortrayalTouchMove,
    onPortrayalTouchEnd,
  }
}
