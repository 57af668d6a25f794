import { computed, shallowReactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import type { ChooserTree, ConditionTab } from '@/qvapp-vrz/components/conditions/types'
import { useIntentLevelFilter } from '@/qvapp-vrz/composables/useIntentLevelFilter'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { fetchChannelOptions, fetchKnowWayOptions, treeNodes } from '@/qvapp-vrz/util/filterOptions'
import { createSafeRequest } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

type TreeRequest = () => Promise<HttpAnswer<ChooserTree>>

/** Fills a filter bar's cells with their options. A failed request leaves the options that the cell had. */
export function useFilterOptions(table: () => ConditionTab[]) {
  /** By cell id. */
  const trees = shallowReactive<Record<string, ChooserTree | undefined>>({})
  const intents = useIntentLevelFilter()
  const { begin } = useLatest()

  async function load(cellId: number, request: TreeRequest, isLatest = () => true) {
    const { code, data } = await request()
    if (isOk(code) && isLatest()) trees[cellId] = data
  }
  const loadConsultants = (request: TreeRequest) => load(2, request, begin())

  async function loadFields() {
    const { estateId } = getCurrentIdsSync()
    const [ok, list] = await createSafeRequest(customerCenterApi.getFiltCusFields)({ estateId })
    if (ok) trees[7] = { showGroup: true, list: treeNodes(list) }
  }

  const getFilterData = (consultants: TreeRequest) =>
    Promise.all([
      loadConsultants(consultants),
      load(4, fetchChannelOptions),
      load(5, fetchKnowWayOptions),
      loadFields(),
      intents.fetchIntentLevels(),
    ])

  const filterTabs = computed(() =>
    table().map(cell => {
      if (cell.type === 'filter') return { ...cell, data: intents.matchIntentToFilterTab(cell.data ?? []) }
      return trees[cell.id] ? { ...cell, data: [trees[cell.id]] } : cell
    }),
  )
  return {
    filterTabs,
    fieldTree: () => trees[7]?.list,
    getFilterData,
    loadConsultants,
    retryIntentLevels: intents.retryIntentLevels,
  }
}
