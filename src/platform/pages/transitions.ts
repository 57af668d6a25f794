/** How pages come and go, and which of them can be seen and touched. */
import { facility } from '../phone'
import { isCalm } from './scroll'
import { stack, topPage, type Page } from './stack'

export interface MoveOptions {
  animation?: 'slide' | 'none'
  /** ms, 200. */
  duration?: number
}

const curve = 'cubic-bezier(0.32, 0.72, 0, 1)'
const off = { transform: 'translate3d(100%, 0, 0)' }
const aside = { transform: 'translate3d(-28%, 0, 0)' }
const there = { transform: 'translate3d(0, 0, 0)' }

let running: { animations: Animation[]; end: () => void } | undefined
/** What the page that closes next does; the host asks when its view goes. */
let closing: { frame: HTMLElement; duration: number } | undefined

const lengthOf = ({ animation, duration = 200 }: MoveOptions) =>
  animation === 'none' || isCalm() || document.visibilityState === 'hidden' ? 0 : duration

/** A shell draws the swipe from the edge; a browser's own cannot be switched off. */
const { allowSwipeBack } = facility('pages', { allowSwipeBack(_allowed: boolean): void {} })

/**
 * Only the page on top can be used. Those below keep their state; a slide that uncovers one shows it meanwhile.
 * Nothing here may change what a page's elements inherit: a long page would be styled anew, and the slide stutter.
 */
export function layStack(uncovered?: Page): void {
  const top = topPage()
  allowSwipeBack(top?.options.swipeBack !== false)
  for (const page of stack) {
    const frame = page.frame.value
    if (!frame) continue
    if (page === top) frame.removeAttribute('aria-hidden')
    else frame.setAttribute('aria-hidden', 'true')
    if (page !== top && frame.contains(document.activeElement)) (document.activeElement as HTMLElement).blur()
    frame.classList.toggle('covered', page !== top && page !== uncovered)
  }
}

export function endTransition(): void {
  running?.end()
}

function run(
  moves: [HTMLElement | undefined, Keyframe, Keyframe][],
  duration: number,
  then: () => void,
): void {
  endTransition()
  const host = moves[0][0]?.parentElement
  host?.classList.add('moving')
  const animations = moves.flatMap(([frame, from, to]) =>
    frame ? [frame.animate([from, to], { duration, easing: curve, fill: 'both' })] : [],
  )
  const mine = {
    animations,
    end() {
      if (running !== mine) return
      running = undefined
      host?.classList.remove('moving')
      then()
      for (const animation of animations) animation.cancel()
    },
  }
  running = mine
  animations[0].onfinish = mine.end
  // A window that is hidden meanwhile may never finish the animation.
  setTimeout(mine.end, duration + 200)
}

export function slideIn(page: Page, below: Page | undefined, options: MoveOptions): void {
  const duration = lengthOf(options)
  const frame = page.frame.value
  if (!duration || !frame || !below) {
    endTransition()
    return layStack()
  }
  run(
    [
      [frame, off, there],
      [below.frame.value, there, aside],
    ],
    duration,
    () => layStack(),
  )
  layStack(below)
}

/** To be called before the page leaves the stack. */
export function planSlideOut(page: Page, options: MoveOptions): void {
  endTransition()
  const duration = lengthOf(options)
  const frame = page.frame.value
  closing = duration && frame ? { frame, duration } : undefined
}

/** The component has ended; its last picture slides out before `remove` takes it from the document. */
export function leave(frame: Element, remove: () => void): void {
  const plan = closing
  if (plan?.frame !== frame) return remove()
  closing = undefined
  plan.frame.setAttribute('aria-hidden', 'true')
  for (const media of plan.frame.querySelectorAll('video, audio')) (media as HTMLMediaElement).pause()
  run(
    [
      [plan.frame, there, off],
      [topPage()?.frame.value, aside, there],
    ],
    plan.duration,
    remove,
  )
}
