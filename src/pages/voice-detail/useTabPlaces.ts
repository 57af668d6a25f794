import { nextTick, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'

/** Tabs share the page's scrolling area: each keeps its own place, once the row of tabs has reached the top. */
export function useTabPlaces(
  tab: () => number,
  above: Readonly<Ref<HTMLElement | null>>,
  row: Readonly<Ref<HTMLElement | null>>,
) {
  const { scroller } = usePage()
  const places = new Map<number, number>()

  watch(tab, async (now, before) => {
    const area = scroller.value
    if (!area || !above.value || !row.value) return
    places.set(before, area.scrollTop)
    const stuckFrom =
      above.value.offsetTop + above.value.offsetHeight - parseFloat(getComputedStyle(row.value).top)
    if (area.scrollTop < stuckFrom) return
    await nextTick()
    area.scrollTop = Math.max(stuckFrom, places.get(now) ?? 0)
  })
}
