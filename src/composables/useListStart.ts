import { getCurrentInstance, onMounted, watch } from 'vue'

/** A little air between the page's bar and the first row. */
const gap = 12

function scrollerOf(element: Element): Element | null {
  let area = element.parentElement
  while (area && !/auto|scroll/.test(getComputedStyle(area).overflowY)) area = area.parentElement
  return area
}

/** Scrolls back to this component, which stands where the rows begin, whenever its list starts anew. */
export function useListStart(isStarting: () => boolean) {
  const { proxy } = getCurrentInstance()!
  function showStart() {
    const node = proxy!.$el as Element | Text
    const first = node instanceof Element ? node : node.nextElementSibling
    const area = first && scrollerOf(first)
    // A list in a hidden tab has no place yet.
    if (!area || !first.getClientRects().length) return
    const bar = first.closest('.page-layout')?.querySelector('.page-top')
    const barHeight = bar && area.contains(bar) ? bar.getBoundingClientRect().height : 0
    const covered = area.getBoundingClientRect().top + barHeight - first.getBoundingClientRect().top
    if (covered > 0) area.scrollTop -= covered + gap
  }
  watch(isStarting, now => now && showStart(), { flush: 'post' })
  // It may have stood aside while more rows were loading.
  onMounted(() => isStarting() && showStart())
}
