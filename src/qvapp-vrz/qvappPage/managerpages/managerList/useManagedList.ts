import { ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'
import { onPullDownRefresh, onReachBottom } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import type { ConditionValues } from '@/qvapp-vrz/components/conditions/useConditions'
import type { ActionResult } from '@/qvapp-vrz/components/customerActions/refreshRules'
import { useCustomerList } from '@/qvapp-vrz/composables/useCustomerList'
import { filterReportToQuery } from '@/qvapp-vrz/qvappPage/pages/customer/filterTables'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { clueTimes, managerConditionTables } from '@/qvapp-vrz/util/managerConditionTables'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import type { ListType } from './listTypes'
import { useBatchSelection } from './useBatchSelection'
import { useFilterOptions } from './useFilterOptions'

export type ManagedList = ReturnType<typeof useManagedList>

/** What the sales manager's and the team leader's list share: filter bar, status chips, paging and batch choice. */
export function useManagedList(type: () => ListType, { asksIdsWithEveryPage = false } = {}) {
  const filterData = ref<ConditionValues>({})
  /** The chosen status chip; 0 is all. */
  const status = ref(0)
  /** Replaces the bar's starting sort. */
  const startSort = ref<number>()
  const { begin } = useLatest()

  const options = useFilterOptions(() =>
    managerConditionTables[type().bar].map(cell =>
      cell.type === 'sort' && startSort.value ? { ...cell, defaultValue: [startSort.value] } : cell,
    ),
  )

  async function loadAllIds(query: object) {
    const isLatest = begin()
    const { getClientBatchAssignClueids: clueIds, getClientBatchAssignOppIds: oppIds } = customerCenterApi
    const { data } = await (type().isClue ? clueIds : oppIds)(query)
    if (isLatest()) batch.allIds = listOf(data).map(String)
  }

  const list = useCustomerList(
    async query => {
      const { request, handleType, isClue } = type()
      // Customers who have left must not stay in "select all" when the new ids fail to load.
      if (query.pageNo === 1) batch.allIds = []
      if (query.pageNo > 1 && !asksIdsWithEveryPage) return request(query)
      if (isClue) await loadAllIds(query)
      if (handleType === undefined) return request(query)
      loadAllIds({ ...query, handleType }).catch(error => reportError('ids of the list', error))
      return request({ ...query, handleType })
    },
    () => !!type().isClue,
  )
  const batch = useBatchSelection(
    () => list.record.list.flatMap(({ rowKey }) => rowKey ?? []),
    () => list.record.total,
  )

  function tidyParams(): Record<string, any> {
    const { query, isClue } = type()
    const defaults = { ...query, ...(startSort.value && { sort: startSort.value }) }
    const chosen = filterReportToQuery(defaults, filterData.value, options.fieldTree())
    if (isClue) return { ...chosen, ...clueTimes(filterData.value), estateId: getCurrentIdsSync().estateId }
    return { ...chosen, cusStatus: status.value ? [status.value] : [] }
  }

  let shownConditions = ''
  function filterChange(data = filterData.value) {
    filterData.value = data
    const query = tidyParams()
    // Another order shows the same customers, so the chosen ones stay.
    const conditions = JSON.stringify({ ...query, sort: undefined, sortType: undefined })
    if (conditions !== shownConditions) batch.clear()
    shownConditions = conditions
    return list.record.reset(query)
  }

  function follow({ action, data }: ActionResult) {
    const refresh = type().refresh[action]
    if (data.isBatch) batch.setMode(action !== 'allocation' && action !== 'stage')
    // A card that left must not return through "select all".
    if (refresh === 'refill') {
      const gone = String(type().isClue ? data.estateClueId : data.oppId)
      batch.allIds = batch.allIds.filter(id => id !== gone)
    }
    return list.follow(refresh, data)
  }

  onReachBottom(list.record.loadMore)
  onPullDownRefresh(list.record.refresh)

  return {
    type,
    list,
    batch,
    options,
    status,
    startSort,
    filterData,
    tidyParams,
    filterChange,
    follow,
  }
}
