import type { ObjectDirective } from 'vue'

function markEnds(strip: HTMLElement) {
  const { scrollLeft, scrollWidth, clientWidth } = strip
  const more = [scrollLeft > 1 && 'before', scrollWidth - clientWidth - scrollLeft > 1 && 'after'].filter(
    Boolean,
  )
  if (more.length) strip.dataset.more = more.join(' ')
  else delete strip.dataset.more
}

const observers = new WeakMap<HTMLElement, ResizeObserver>()
const observeContent = (strip: HTMLElement) => {
  for (const part of strip.children) observers.get(strip)?.observe(part)
}

/** For a row that scrolls sideways: it fades at each end behind which more follows. */
export const vStrip: ObjectDirective<HTMLElement> = {
  mounted(strip) {
    strip.addEventListener('scroll', () => markEnds(strip), { passive: true })
    // The observer calls back right after a layout, so measuring forces no other.
    const observer = new ResizeObserver(() => markEnds(strip))
    observer.observe(strip)
    observers.set(strip, observer)
    observeContent(strip)
  },
  updated: observeContent,
  unmounted: strip => observers.get(strip)?.disconnect(),
}
