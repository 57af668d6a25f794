import { useEvent } from '@/platform/events'
import { managerOffers } from '@/qvapp-vrz/components/customerActions/offers'
import { type RefreshRules, managerRules } from '@/qvapp-vrz/components/customerActions/refreshRules'
import { useCustomerSearch } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { usePermits } from '@/qvapp-vrz/composables/usePermits'
import { managerSearch } from './searches'

const refreshRules: RefreshRules = {
  ...managerRules,
  allocation: 'rebuild',
  stage: 'rebuild',
  exemption: 'card',
  cluesEdit: 'card',
  'detail:allocation': 'rebuild',
  'detail:guest': 'rebuild',
  'detail:yrljx': 'rebuild',
  'detail:szyq': 'card',
  'detail:qxyq': 'card',
}

/** The manager's search layer, and what its cards can do. */
export function useManagerSearch() {
  const search = useCustomerSearch(managerSearch)
  const { permits, loadManagerPermits, mayAddCustomer } = usePermits()
  const actions = useCustomerActions({
    namesConsultantAlways: true,
    offers: card => managerOffers(card, permits),
    isClueList: () => !!search.tab.value?.isClue,
    onChange({ action, data }) {
      const refresh = refreshRules[action]
      return refresh === 'rebuild' ? search.refresh() : search.list.follow(refresh, data)
    },
  })
  useEvent('clienteleEditJump', change => change.editType === 'edit' && search.list.renewCard(change))
  return { search, actions, loadManagerPermits, mayAddCustomer }
}
