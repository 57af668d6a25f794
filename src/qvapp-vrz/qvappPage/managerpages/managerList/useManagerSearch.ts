import { managerOffers } from '@/qvapp-vrz/components/customerActions/offers'
import { managerSearchRefresh } from '@/qvapp-vrz/components/customerActions/refreshRules'
import { useCustomerSearch } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { usePermits } from '@/qvapp-vrz/composables/usePermits'
import { managerSearch } from './searches'

/** The manager's search layer, and what its cards can do. */
export function useManagerSearch() {
  const search = useCustomerSearch(managerSearch)
  const { permits, loadManagerPermits, mayAddCustomer } = usePermits()
  const actions = useCustomerActions({
    namesConsultantAlways: true,
    offers: card => managerOffers(card, permits),
    isClueList: () => !!search.tab.value?.isClue,
    onChange({ action, data }) {
      const refresh = managerSearchRefresh[action]
      return refresh === 'reload' ? search.refresh() : search.list.follow(refresh, data)
    },
  })
  return { search, actions, loadManagerPermits, mayAddCustomer }
}
