import type { ContentList } from '@/qvapp-vrz/composables/useContentTabs'

/** Returns a function to call when a tab is left. Of the lists left with over 100 items, three keep them. */
export function createTabMemory(listAt: (index: number) => ContentList | undefined) {
  const cacheTab: number[] = []
  return (left: number) => {
    if ((listAt(left)?.dataList.length ?? 0) > 100 && !cacheTab.includes(left)) cacheTab.push(left)
    if (cacheTab.length > 3) listAt(cacheTab.shift()!)?.clear()
  }
}
