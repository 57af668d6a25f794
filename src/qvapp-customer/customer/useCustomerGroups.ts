/*
 * Loads the customer groups and the pinned entrances together, then asks for the counts without
 * waiting for them. The choice of group is a separate step: it reads the stored temporary
 * condition and settles `activeFilterId`, from which `query` and `activeGroup` follow. Config
 * loads and count requests each drop answers that a newer request of their own kind has overtaken.
 * Rereads repeat the config load once a first one has settled.
 */
import { computed, ref } from 'vue'
import { customerGroupCount, type TempCondition } from '@/api/customerApi'
import { getCustomerGroups, type CustomerGroup } from '@/api/customerGroupApi'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { getPinTopConfig, type PinnedEntrance } from '@/services/top-trance'
import { takeForceTempFlag } from '../utils/storage'
import {
  groupQuery,
  hasConditions,
  queryTempCondition,
  removeOtherValue,
  resolveDefaultGroupId,
  temporaryId,
} from './groups'

/** The user's groups with their counts, the one on show, and the entrances pinned above the list. */
export function useCustomerGroups(estateId: () => string) {
  /** "0" is the temporary group. */
  const activeFilterId = ref('')
  const allGroups = ref<CustomerGroup[]>([])
  const recentGroupNum = ref<Record<string, number>>({})
  const tempCondition = ref<TempCondition>({})
  const entranceList = ref<PinnedEntrance[]>([])
  /** Whether there are pinned entrances is known. */
  const isSettled = ref(false)
  const { begin } = useLatest()
  // Counts have a sequence of their own, so asking for them again doesn't make a running config
  // load outdated.
  const counting = useLatest()

  // A group without a `realId` is counted under the temporary id.
  const allGroupIds = computed(() => allGroups.value.map(({ realId }) => String(realId || temporaryId)))
  const intentGroupId = computed(
    () => allGroups.value.find(({ groupName }) => groupName === 'AI意向待处理')?.realId ?? '',
  )
  const activeGroup = computed(() =>
    allGroups.value.find(({ realId }) => String(realId) === activeFilterId.value),
  )
  // Without any counts nothing is known yet, so this stays false; `{ 7: 0 }` gives true, `{ 7: 0,
  // 8: 3 }` false.
  const allGroupEmpty = computed(() => {
    const counts = Object.values(recentGroupNum.value)
    return counts.length > 0 && counts.every(count => !count)
  })

  /**
   * Settles which group is on show; `force`: the temporary one, if there is one. Returns whether another page has handed
   * it over.
   */
  function getTemporaryGroupInfo(force = false): boolean {
    // Called before `force` is looked at: behind `force ||` it would be skipped, and the flag
    // would be left for a later call.
    const isHandedOver = takeForceTempFlag()
    const isForced = isHandedOver || force
    tempCondition.value = queryTempCondition()
    const hasTemp = hasConditions(tempCondition.value)
    // Unforced, a chosen group stays, except the temporary one when its conditions are gone.
    if (isForced) activeFilterId.value = hasTemp ? temporaryId : resolveDefaultGroupId()
    else if (!activeFilterId.value || (activeFilterId.value === temporaryId && !hasTemp))
      activeFilterId.value = resolveDefaultGroupId()
    return isHandedOver
  }

  /** Old counts stay when the request fails. */
  async function customerGroupCounts(groupIds = allGroupIds.value) {
    const isLatest = counting.begin()
    const condition = queryTempCondition()
    try {
      // The set matters when a group without `realId` already stands for the temporary one: 7, 0
      // and the added 0 are sent as 7, 0.
      const { data } = await customerGroupCount({
        groupIds: [...new Set([...groupIds, ...(hasConditions(condition) ? [temporaryId] : [])])],
        tempCondition: { ...condition, conditions: removeOtherValue(condition.conditions) },
      })
      if (isLatest()) recentGroupNum.value = data?.groupCounts ?? {}
    } catch (error) {
      reportError('group counts', error)
    }
  }

  /** Returns false when something is still missing. */
  async function getFilterConfig() {
    const isLatest = begin()
    const [groups, pins] = await Promise.all([
      getCustomerGroups({}).catch(() => undefined),
      getPinTopConfig({ estateId: estateId() }),
    ])
    // An overtaken load returns undefined, as a complete one does; false alone reports something
    // missing.
    if (!isLatest()) return
    // Set even if the groups failed, so that a later reread tries again.
    isSettled.value = true
    if (!groups) return false
    allGroups.value = groups.data?.allGroups ?? []
    void customerGroupCounts()
    // The groups are already in place here, and the entrances shown before stay.
    if (pins.error) return false
    const { pinTopUps, displayConfig } = pins.data ?? {}
    // An explicit false hides the entrances; a missing setting shows them.
    entranceList.value = displayConfig?.customerApplicationDisplay === false ? [] : (pinTopUps ?? [])
  }

  useReread(() => (isSettled.value ? getFilterConfig() : undefined))

  return {
    activeFilterId,
    activeGroup,
    allGroups,
    allGroupEmpty,
    entranceList,
    intentGroupId,
    isSettled,
    recentGroupNum,
    tempCondition,
    query: () => groupQuery(activeFilterId.value, tempCondition.value),
    customerGroupCounts,
    getFilterConfig,
    getTemporaryGroupInfo,
  }
}
