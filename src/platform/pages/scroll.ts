import { watchScrollEnd } from './scrollEnd'
import { runHooks, type Page } from './stack'

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')
/** The phone asks for calm: no slides. */
export const isCalm = (): boolean => reducedMotion.matches

export function scrollPage(page: Page, to: { top?: number; selector?: string; duration?: number }): void {
  const area = page.scroller.value
  if (!area) return
  const target = to.selector ? area.querySelector(to.selector) : undefined
  if (to.selector && !target) return
  const top = target
    ? area.scrollTop + target.getBoundingClientRect().top - area.getBoundingClientRect().top + (to.top ?? 0)
    : (to.top ?? 0)
  const duration = isCalm() ? 0 : (to.duration ?? 300)
  if (duration <= 0) return void (area.scrollTop = top)

  const start = area.scrollTop
  const distance = Math.max(0, Math.min(top, area.scrollHeight - area.clientHeight)) - start
  const began = performance.now()
  let last = start
  requestAnimationFrame(function step(now) {
    // A finger that scrolls in the meantime wins.
    if (Math.abs(area.scrollTop - last) > 2) return
    const part = Math.min(1, Math.max(0, (now - began) / duration))
    area.scrollTop = last = start + distance * (1 - (1 - part) ** 3)
    last = area.scrollTop
    if (part < 1) requestAnimationFrame(step)
  })
}

/** Reports the page's scrolling and its end. */
export function watchScroll(page: Page, area: HTMLElement): void {
  area.addEventListener(
    'scroll',
    () => page.hooks.scroll.length && runHooks(page, 'scroll', { scrollTop: area.scrollTop }),
    { passive: true },
  )
  watchScrollEnd(
    area,
    () => page.options.reachBottom ?? 50,
    () => runHooks(page, 'reachBottom'),
    () => page.hooks.reachBottom.length > 0,
  )
}
