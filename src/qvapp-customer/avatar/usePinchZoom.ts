/*
 * Turns pointer events on an element into a CSS transform that enlarges and moves it. The page
 * binds `listeners` and `style`; pointers that are down are kept in a map, and each move is
 * compared with the last position of its finger. Scale stays between 1 and 4, and a double click
 * resets both scale and offset.
 */
import { computed, ref } from 'vue'

interface Point {
  x: number
  y: number
}
const most = 4

/** Two fingers enlarge a picture up to four times; one moves it then. */
export function usePinchZoom() {
  const scale = ref(1)
  const offset = ref<Point>({ x: 0, y: 0 })
  const fingers = new Map<number, Point>()
  const distance = () => {
    const [a, b] = [...fingers.values()]
    // The 1 stands in for a distance of 0, which would otherwise divide by zero or pass for no
    // pinch.
    return Math.hypot(a.x - b.x, a.y - b.y) || 1
  }

  function reset() {
    scale.value = 1
    offset.value = { x: 0, y: 0 }
  }

  const down = (event: PointerEvent) => {
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
    fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
  }

  function move(event: PointerEvent) {
    const before = fingers.get(event.pointerId)
    if (!before) return
    // Measured before the new position is stored, since afterwards the old distance is lost. Going
    // from 100 to 150 apart at scale 1 gives 1.5.
    const apart = fingers.size === 2 ? distance() : 0
    fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
    if (apart) scale.value = Math.min(most, Math.max(1, (scale.value * distance()) / apart))
    // The picture never leaves its frame.
    const room = ((event.currentTarget as HTMLElement).clientWidth * (scale.value - 1)) / 2
    // A width of 300 at scale 2 leaves 150 to either side; at scale 1 there is no room, so the
    // offset returns to 0.
    const within = (value: number) => Math.min(room, Math.max(-room, value))
    // Two fingers that both move 10 px send separate events, and half of each adds up to 10.
    const share = 1 / fingers.size
    offset.value = {
      x: within(offset.value.x + (event.clientX - before.x) * share),
      y: within(offset.value.y + (event.clientY - before.y) * share),
    }
  }

  const up = (event: PointerEvent) => void fingers.delete(event.pointerId)

  return {
    reset,
    style: computed(() => ({
      transform: `translate(${offset.value.x}px, ${offset.value.y}px) scale(${scale.value})`,
    })),
    listeners: { pointerdown: down, pointermove: move, pointerup: up, pointercancel: up, dblclick: reset },
  }
}
