import { onScopeDispose, ref, watch, type Ref } from 'vue'

export type Side = 'bottom' | 'top' | 'left' | 'right' | 'center'

const ways = { bottom: [0, 1], top: [0, -1], left: [-1, 0], right: [1, 0], center: [0, 0] } as const
const scrolls = /auto|scroll/

/** Does something between the finger and the panel scroll first? */
function scrollsFirst(target: Element, panel: Element, [x, y]: readonly [number, number]): boolean {
  for (let at: Element | null = target; at && panel.contains(at); at = at.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(at)
    const hidden = y
      ? [at.scrollTop, at.scrollHeight - at.clientHeight - at.scrollTop, overflowY]
      : [at.scrollLeft, at.scrollWidth - at.clientWidth - at.scrollLeft, overflowX]
    const [before, after, overflow] = hidden as [number, number, string]
    if (scrolls.test(overflow) && (x + y > 0 ? before : after) > 1) return true
  }
  return false
}

/** A touch may belong to a wheel, a slider or a dragged row (`data-own-touch`, empty or the selector of its handle)
 *  or move the cursor in a text. */
function ownsTouch(target: Element): boolean {
  if (target === document.activeElement && target.matches('input, textarea')) return true
  const owner = target.closest<HTMLElement>('[data-own-touch]')
  const handle = owner?.dataset.ownTouch
  return !!owner && (!handle || !!target.closest(handle))
}

/** Lets the panel follow the finger towards its side; let go beyond a third or with a flick, it is gone. */
export function useSwipeAway(
  panel: Ref<HTMLElement | undefined>,
  options: { side: () => Side; enabled: () => boolean; onAway: () => void },
) {
  /** How much of the panel is pulled out, 0 to 1; undefined while no finger pulls. */
  const pulled = ref<number>()
  let start: { x: number; y: number; blocked: boolean } | undefined
  let last = { way: 0, time: 0, speed: 0 }

  const lengthOf = (element: HTMLElement) =>
    ways[options.side()][1] ? element.offsetHeight : element.offsetWidth

  function touchStart(event: TouchEvent) {
    const target = event.target as Element
    const [{ clientX: x, clientY: y }] = event.touches
    start = undefined
    if (event.touches.length > 1 || !options.enabled() || options.side() === 'center') return
    if (ownsTouch(target)) return
    start = { x, y, blocked: scrollsFirst(target, panel.value!, ways[options.side()]) }
    last = { way: 0, time: event.timeStamp, speed: 0 }
  }

  function touchMove(event: TouchEvent) {
    if (!start || start.blocked || !event.cancelable) return
    const [dx, dy] = ways[options.side()]
    const x = event.touches[0].clientX - start.x
    const y = event.touches[0].clientY - start.y
    const way = x * dx + y * dy
    if (pulled.value === undefined) {
      if (!x && !y) return
      // The first movement decides whose touch it is.
      if (way <= 0 || Math.abs(dx ? y : x) >= way) {
        start = undefined
        return
      }
    }
    event.preventDefault()
    const time = event.timeStamp - last.time
    if (time > 0) last = { way, time: event.timeStamp, speed: (way - last.way) / time }
    pulled.value = Math.max(0, way) / lengthOf(panel.value!)
  }

  function touchEnd(event: TouchEvent) {
    const far = pulled.value
    start = undefined
    pulled.value = undefined
    if (!far) return
    const flicked = last.speed > 0.5 && event.timeStamp - last.time < 80
    if (flicked || last.way > Math.min(160, lengthOf(panel.value!) / 3)) options.onAway()
  }

  const listeners = {
    touchstart: touchStart,
    touchmove: touchMove,
    touchend: touchEnd,
    touchcancel: touchEnd,
  }
  function listen(element: HTMLElement | undefined, way: 'addEventListener' | 'removeEventListener') {
    for (const [name, hear] of Object.entries(listeners))
      element?.[way](name, hear as EventListener, { passive: false } as AddEventListenerOptions)
  }
  watch(
    panel,
    (now, before) => {
      listen(before, 'removeEventListener')
      listen(now, 'addEventListener')
    },
    { flush: 'post', immediate: true },
  )
  onScopeDispose(() => listen(panel.value, 'removeEventListener'))
  return pulled
}
