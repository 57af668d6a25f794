import { useThrottleFn } from '@vueuse/core'
import { watch } from 'vue'
import { onPullDownRefresh, onReachBottom } from '@/platform/pages'
import { statisticOffers } from '@/qvapp-vrz/components/customerActions/offers'
import type { ActionResult } from '@/qvapp-vrz/components/customerActions/refreshRules'
import { useCustomerSearch } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { useCustomerList } from '@/qvapp-vrz/composables/useCustomerList'
import type { Permits } from '@/qvapp-vrz/composables/usePermits'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { typeCustomerItem } from './query'

const reloadingChanges: ActionResult['action'][] = [
  'allocation',
  'guest',
  'stage',
  'exemption',
  'pkjy',
  'bqyh',
  'joint',
  'followEdit',
  'userEdit',
]

/** The customers behind a figure, their search layer and the actions on their cards. */
export function useStatisticCustomerList(
  query: () => Record<string, unknown>,
  permits: Permits,
  isNumberFirst: boolean,
) {
  const { roleCode } = getCurrentIdsSync()
  const card = typeCustomerItem(roleCode, query())
  const { fetchStatisticsCustomersApi } = customerCenterApi

  // The service's own page size applies.
  const list = useCustomerList(({ pageSize: _, ...params }) => fetchStatisticsCustomersApi(params))
  list.record.showCompletedIfLimitCount = 16
  watch(query, current => void list.record.reset(current), { immediate: true })
  onReachBottom(() => void (card && list.record.loadMore()))
  onPullDownRefresh(list.record.refresh)

  const request = ({ keyword, ...page }: { keyword?: string }) =>
    fetchStatisticsCustomersApi({ ...query(), customerSearch: keyword, ...page })
  const search = useCustomerSearch({
    variant: card?.variant ?? 'manager',
    placeholder: '请输入手机号或姓名',
    notFoundText: '相关的客户',
    tabs: () => [{ id: 'all', text: '', countKey: '', type: card?.type ?? '', request }],
    count: () => undefined,
    hidesTabs: true,
    keepsOnBlank: true,
  })
  search.search = useThrottleFn(search.search, 500, false)

  const actions = useCustomerActions({
    offers: info => statisticOffers(info, permits, roleCode, isNumberFirst),
    reportsRefusedStage: true,
    onChange({ action, data }) {
      if (reloadingChanges.includes(action)) void Promise.all([list.record.refresh(), search.refresh()])
      // The next choice starts from the tags on the card: it would remove those that the card lacks.
      if (action === 'saveTag' || action === 'detail:saveTag')
        void Promise.all([list.renewCard(data), search.list.renewCard(data)])
    },
  })
  return { card, list, search, actions }
}
