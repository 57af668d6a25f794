import { ref, watch } from 'vue'
import { onReachBottom } from '@/platform/pages'

export interface ContentList {
  dataList: readonly unknown[]
  loadData(): unknown
  clear(): void
}

/** Tabs of content lists that load when first shown. Of the long lists only three are kept. */
export function useContentTabs(listAt: (index: number) => ContentList | undefined) {
  const tabIndex = ref(0)
  const cacheTab: number[] = []

  watch(
    () => listAt(tabIndex.value),
    list => {
      if (!list) return
      if (!list.dataList.length) list.loadData()
      if (list.dataList.length > 100 && !cacheTab.includes(tabIndex.value)) cacheTab.push(tabIndex.value)
      if (cacheTab.length > 3) listAt(cacheTab.shift()!)?.clear()
    },
    { flush: 'post' },
  )
  onReachBottom(() => listAt(tabIndex.value)?.loadData())
  return tabIndex
}
