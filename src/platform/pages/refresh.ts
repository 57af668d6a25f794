/** Pulling a page down refreshes it: a round mark comes down over the page, which itself stays where it is. */
import { safely, type Page } from './stack'

const enough = 64
const shortest = 400

/** Runs the page's refresh hooks and shows the mark until all of them have ended. */
export async function refresh(page: Page): Promise<void> {
  if (page.refreshing.value || !page.hooks.pullDown.length) return
  page.refreshing.value = true
  const ends = page.hooks.pullDown.map(hook => safely(hook))
  await Promise.allSettled([...ends, new Promise(done => setTimeout(done, shortest))])
  page.refreshing.value = false
}

function isScrolledWithin(target: EventTarget | null, area: HTMLElement): boolean {
  for (
    let element = target as HTMLElement | null;
    element && element !== area;
    element = element.parentElement
  )
    if (element.scrollTop > 0) return true
  return area.scrollTop > 0
}

/** `move` hears how far the finger has pulled, 0 to 1 and a little more; 0 when it let go. */
export function watchPull(page: Page, area: HTMLElement, move: (pulled: number) => void): () => void {
  let start: Touch | undefined
  let pulled = 0
  const stop = new AbortController()
  const options = { passive: true, signal: stop.signal }
  const end = (event: TouchEvent) => {
    if (pulled >= 1 && event.type === 'touchend') void refresh(page)
    start = undefined
    if (pulled) move((pulled = 0))
  }
  area.addEventListener(
    'touchstart',
    ({ touches, target }) => {
      const free = touches.length === 1 && !page.refreshing.value && !page.locks.value
      start = free && !isScrolledWithin(target, area) ? touches[0] : undefined
    },
    options,
  )
  area.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (!start) return
      const [x, y] = [touches[0].clientX - start.clientX, touches[0].clientY - start.clientY]
      if (!pulled && (y < -4 || Math.abs(x) > Math.max(8, y))) return void (start = undefined)
      // The further, the harder.
      const now = y <= 8 ? 0 : Math.min(1.4, (y - 8) / (enough * (1 + y / 400)) / 1.4)
      if (now !== pulled) move((pulled = now))
    },
    options,
  )
  area.addEventListener('touchend', end, options)
  area.addEventListener('touchcancel', end, options)
  return () => stop.abort()
}
