/** The press that a click ends. After a touch, the click may land on another element than the press. */
interface Press {
  down: PointerEvent
  path: EventTarget[]
  end?: number
}
let latest: Press | undefined
let clicked: Press | undefined

// A click comes right after its press. A later one is from the keyboard or a screen reader.
const longestGap = 500
const listen = <N extends keyof WindowEventMap>(name: N, hear: (event: WindowEventMap[N]) => void) =>
  addEventListener(name, hear, { capture: true, passive: true })
const release = (event: PointerEvent) => void (latest && (latest.end = event.timeStamp))

listen('pointerdown', event => (latest = { down: event, path: event.composedPath() }))
listen('pointerup', release)
listen('pointercancel', release)
listen('click', event => {
  clicked = latest && event.timeStamp - (latest.end ?? event.timeStamp) < longestGap ? latest : undefined
  latest = undefined
})

/** For click listeners: the `pointerdown` that began the current click, if any. */
export const pressOfClick = (): PointerEvent | undefined => clicked?.down

/** For click listeners: true when the click's press began outside the element that has the listener. */
export const beganElsewhere = (click: Event): boolean =>
  !!clicked && !clicked.path.includes(click.currentTarget!)
