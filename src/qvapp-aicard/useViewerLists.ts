import { reactive, ref, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'

interface Viewer {
  /** Set for a colleague: the avatar opens their page. */
  userId?: string
  name?: string
  avatarUrl?: string
  count?: number
}
export interface ViewerGroup {
  title: string
  people: Viewer[]
}

/** Loads who has viewed something, again whenever the tab or the staff filter changes. */
export function useViewerLists(
  tabs: { type: number; text: string }[],
  request: (filter: { type: number; hasStaff: number }) => Promise<ViewerGroup[]>,
) {
  const activeTabType = ref(tabs[0].type)
  const hasStaff = ref(0)
  const groups = useLoad(() => request({ type: activeTabType.value, hasStaff: hasStaff.value }))
  watch([activeTabType, hasStaff], () => groups.load(), { immediate: true })

  return reactive({
    tabs,
    activeTabType,
    hasStaff,
    groups,
    onTabTypeChange: (type: number) => void (activeTabType.value = type),
    handleStaff: () => void (hasStaff.value = 1 - hasStaff.value),
  })
}
