import { computed, ref, watch, type Ref } from 'vue'
import type { CustomerGroup } from '@/api/customerGroupApi'
import { useEvent } from '@/platform/events'
import { onPageScroll, usePage } from '@/platform/pages'
import { appEvents } from '@/qv-base/utils/globalData'
import { groupAfterSwipe, invalidGroupId } from './groups'

const scrollThreshold = { hideEntrance: 72, showTop: 900 }
const maxDistance = 60

/** How far the list has been scrolled: pinned entrances fold away, and the tab becomes the way back to the top. */
export function useListPlace(
  tabBar: Ref<{ showTop(): void; hideTop(): void } | null>,
  hasEntrances: () => boolean,
) {
  const { scrollTo } = usePage()
  const scrollTop = ref(0)
  const isAtTop = computed(() => scrollTop.value <= 0)
  const showMenuTop = computed(() => scrollTop.value > scrollThreshold.showTop)
  const showEntranceShortcut = computed(
    () => !hasEntrances() || scrollTop.value > scrollThreshold.hideEntrance,
  )
  onPageScroll(at => (scrollTop.value = at.scrollTop))
  watch(showMenuTop, isFar => (isFar ? tabBar.value?.showTop() : tabBar.value?.hideTop()))
  // The bar's panel restores all tabs when it opens.
  useEvent(appEvents.actionTabbarMore, ({ action }) => {
    if (action === 'close' && showMenuTop.value) tabBar.value?.showTop()
  })
  /** Asking the page for its place, or setting one that it has, would lay it out once more. */
  function toTop(duration = 0) {
    if (!isAtTop.value) scrollTo({ top: 0, duration })
  }
  return { isAtTop, showEntranceShortcut, toTop }
}

/** A swipe over the cards leads to the next or the last group. */
export function useGroupSwipe(
  groups: Ref<CustomerGroup[]>,
  activeFilterId: Ref<string>,
  choose: (group: CustomerGroup) => void,
) {
  const excludePinGroup = computed(() =>
    groups.value.filter(({ realId }) => String(realId) !== invalidGroupId),
  )
  let [startX, startY] = [0, 0]
  return {
    onTouchStart({ touches }: TouchEvent) {
      ;[startX, startY] = [touches[0].clientX, touches[0].clientY]
    },
    onTouchEnd({ changedTouches: [touch] }: TouchEvent) {
      if (!touch) return
      const way = { dx: touch.clientX - startX, dy: touch.clientY - startY, maxDistance }
      const group = groupAfterSwipe(excludePinGroup.value, activeFilterId.value, way)
      if (group) choose(group)
    },
  }
}
