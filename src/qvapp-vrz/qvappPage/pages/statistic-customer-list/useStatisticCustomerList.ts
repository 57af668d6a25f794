/*
 * Joins three parts for the customers behind a statistics figure: the paged list, a search layer
 * on the same endpoint and the actions on the cards. The query drives the list, which starts over
 * whenever the query is replaced. Changes made through an action or on another page lead to a new
 * read of both the list and the search.
 */
import { useThrottleFn } from '@vueuse/core'
import { watch } from 'vue'
import { renewShown, type ShownRows } from '@/composables/renewShown'
import { onPageShow, onPullDownRefresh, onReachBottom, usePage } from '@/platform/pages'
import { statisticOffers } from '@/qvapp-vrz/components/customerActions/offers'
import { useCustomerSearch } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { useCustomerList } from '@/qvapp-vrz/composables/useCustomerList'
import type { Permits } from '@/qvapp-vrz/composables/usePermits'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { typeCustomerItem } from './query'

/** The customers behind a figure, their search layer and the actions on their cards. */
export function useStatisticCustomerList(
  query: () => Record<string, unknown>,
  permits: Permits,
  isNumberFirst: boolean,
  cards: () => ShownRows | null = () => null,
) {
  const { roleCode } = getCurrentIdsSync()
  // Worked out once from the first query; later queries do not change the card. It is undefined
  // for roles without one.
  const card = typeCustomerItem(roleCode, query())
  const { fetchStatisticsCustomersApi } = customerCenterApi

  // The service's own page size applies.
  const list = useCustomerList(({ pageSize: _, ...params }) => fetchStatisticsCustomersApi(params))
  list.record.showCompletedIfLimitCount = 16
  // `immediate` also makes this the first load, so nothing else has to start the list.
  watch(query, current => void list.record.reset(current), { immediate: true })
  // Without a card for the role, scrolling loads no further pages.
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
  // Calls within 500 ms of one that ran are dropped, not postponed, so a double tap searches once.
  search.search = useThrottleFn(search.search, 500, false)

  // An empty list is skipped; the search is refreshed in either case.
  const reread = () =>
    Promise.all([list.record.list.length && renewShown(list.record, cards()), search.refresh()])
  const { shown } = usePage()
  onPageShow(reread)

  // A change that moves the customer to another group is followed in the list at once. Other
  // changes trigger a new read only while this page is on show; otherwise `onPageShow` does it
  // later.
  const actions = useCustomerActions({
    offers: info => statisticOffers(info, permits, roleCode, isNumberFirst),
    reportsRefusedStage: true,
    // What another page has changed is read when this one shows again.
    onChange: ({ data }) =>
      data.movesGroup ? Promise.all([list.follow('card', data), search.refresh()]) : shown.value && reread(),
  })
  return { card, list, search, actions }
}
