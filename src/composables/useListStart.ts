import { getCurrentInstance, onMounted, watch } from 'vue'

/** Space between the page's bar and the first row, in px. */
const gap = 12

function scrollerOf(element: Element): Element | null {
  let area = element.parentElement
  while (area && !/auto|scroll/.test(getComputedStyle(area).overflowY)) area = area.parentElement
  return area
}

/** Scrolls to the start of a list that loads anew. The calling component must stand where its rows begin. */
export function useListStart(isStarting: () => boolean) {
  const { proxy } = getCurrentInstance()!
  function showStart() {
    const node = proxy!.$el as Element | Text
    const first = node instanceof Element ? node : node.nextElementSibling
    const area = first && scrollerOf(first)
    // A list in a hidden tab has no position.
    if (!area || !first.getClientRects().length) return
    const bar = first.closest('.page-layout')?.querySelector('.page-top')
    const barHeight = bar && area.contains(bar) ? bar.getBoundingClientRect().height : 0
    const covered = area.getBoundingClientRect().top + barHeight - first.getBoundingClientRect().top
    if (covered > 0) area.scrollTop -= covered + gap
  }
  watch(isStarting, now => now && showStart(), { flush: 'post' })
  // Some pages remove the component while more rows can be loaded.
  onMounted(() => isStarting() && showStart())
}
