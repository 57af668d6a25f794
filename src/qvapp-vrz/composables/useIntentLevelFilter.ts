/*
 * Loads a project's intent levels, turns them into filter options and puts them into the matching
 * groups of a filter. The options are shared by both `match…` functions, and a failure flag
 * decides whether a retry sends anything. Load first and match afterwards, or match inside a
 * computed, so that new options show up.
 */
import { shallowRef } from 'vue'
import { listOf } from '@/qv-base/http/dataOf'
import { createSafeRequest } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import type { ConditionTab, FilterGroup, FilterOption } from '../components/conditions/types'
import { crmApi } from '../util/api/crm'
import type { Id } from '../util/api/records'

type IntentLevel = { id?: Id; fieldKey: Id; fieldValue: string }

/**
 * A level without an `id` gets one from its key: `fieldKey` 1 becomes 'intention1'.
 */
const transformIntentLevel = ({ id, fieldKey, fieldValue }: IntentLevel): FilterOption => ({
  field: 'intentLevel',
  id: String(id ?? `intention${fieldKey}`),
  name: fieldValue,
  value: fieldKey,
})

/** The project's own intent levels as filter options. The two `match…` functions return changed copies. */
export function useIntentLevelFilter() {
  const options = shallowRef<FilterOption[]>([])
  let hasFailed = false

  async function fetchIntentLevels() {
    // Cleared before the request, so a retry during a running load doesn't send a second one.
    hasFailed = false
    const { estateId } = getCurrentIdsSync()
    const [isLoaded, levels] = await createSafeRequest(crmApi.getIntentLevels)({ estateId })
    hasFailed = !isLoaded
    // A failure empties the options instead of keeping those of an earlier load.
    options.value = isLoaded ? listOf<IntentLevel>(levels).map(transformIntentLevel) : []
  }

  // Groups of another type are passed on as the same objects.
  const matchIntentToFilterTab = (groups: readonly FilterGroup[]) =>
    groups.map(group => (group.type === 'intentionG' ? { ...group, children: options.value } : group))

  return {
    fetchIntentLevels,
    /** Loads the levels again if the last request failed. Call it whenever the filter opens. */
    retryIntentLevels: () => void (hasFailed && fetchIntentLevels()),
    matchIntentToFilterTab,
    // Goes one level deeper: the groups lie in a tab's `data`, and an 'intention' tab without any
    // gets an empty list.
    matchIntentToSingleFilterTab: (tabs: readonly ConditionTab[]) =>
      tabs.map(tab =>
        tab.type === 'intention' ? { ...tab, data: matchIntentToFilterTab(tab.data ?? []) } : tab,
      ),
  }
}
