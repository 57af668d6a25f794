/*
 * Searches for badges and gathers them in a list without duplicates. Each `search` call takes a
 * ticket from `useLatest`, and a call whose ticket is outdated neither starts the library's search
 * nor handles its answers.
 */
import { ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { sleep } from '@/qv-base/utils/tools'
import { initBadgeSdk, searchBadges } from '@/utils/bleUtils'
import { setupProvider } from '@/utils/deviceModel'

/** The badges in reach. `pause` is waited before and after the library starts. */
export function useBadgeSearch({ pause = 0, endsAtFirstBatch = false } = {}) {
  const searches = useLatest()
  const list = ref<{ name: string; deviceId: string }[]>([])
  const isSearching = ref(false)
  const hasSearched = ref(false)

  async function search() {
    const isLatest = searches.begin()
    isSearching.value = hasSearched.value = true
    await sleep(pause)
    await initBadgeSdk(setupProvider)
    list.value = []
    await sleep(pause)
    // A newer search may have begun during the pauses; without this check both would register a
    // callback.
    if (!isLatest()) return
    searchBadges({}, ({ code, data, msg }) => {
      if (!isLatest()) return
      // Every batch repeats the badges that are still in reach.
      if (code === 200)
        list.value.push(...data.filter(found => !list.value.some(one => one.deviceId === found.deviceId)))
      else if (code !== 'SEARCH_DEVICE_TIMEOUT') showToast(msg)
      // With `endsAtFirstBatch` only the indicator stops here; later batches still reach the list.
      if (code !== 200 || endsAtFirstBatch) isSearching.value = false
    })
  }

  return { list, isSearching, hasSearched, search }
}
