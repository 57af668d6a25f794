import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { buildSearchParams, type Period, statusFilters, type StatusKind } from './agentStat'
import { marketingApi } from './api'
import { openFiltered } from './links'

interface FigureScope {
  queryType: number
  period: Period
  sourceType: number
  /** Undefined for all agents. */
  repAgentIds?: Id[]
}

/** Opens the customers that a figure of the channel statistics counts. */
export function useFigureCustomers() {
  const recommenders = useLoad(marketingApi.getRecommenderTree)
  void recommenders.load()

  return useSubmit(async (kind: StatusKind, { queryType, ...scope }: FigureScope) => {
    // The list knows a source only by its recommenders. If they fail to load, the request shows why.
    if (scope.sourceType && recommenders.status !== 'ready' && !(await recommenders.refresh())) return
    const searchParams = buildSearchParams({
      ...scope,
      statuses: statusFilters[kind],
      recommenders: recommenders.data,
    })
    // An empty filter would list everybody.
    if ([searchParams.repAgentIds, searchParams.reportAgents].some(ids => ids?.length === 0))
      return showToast('所选范围内没有人员')
    await openFiltered('customerList', { queryType }, searchParams)
  }).submit
}
