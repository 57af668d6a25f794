/*
 * Connects a consultant's card actions with the search and, where there is one, the list beneath
 * it. The kind of list in view decides the menu, the way a card opens and how the search follows a
 * change. Results go to the host first and then to the search if it is open.
 */
import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import type { ActionResult } from '@/qvapp-vrz/components/customerActions/refreshRules'
import type { CustomerSearchState } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { usePermits } from '@/qvapp-vrz/composables/usePermits'
import type { CustomerCard } from '@/qvapp-vrz/util/api/records'
import { consultantOffers, type ListKind, listRefresh } from './listRules'

/** The list under the search, on a page that has one. */
interface HostList {
  /**
   * A function, so that it is read anew at each use and follows a switch of tabs.
   */
  kind(): ListKind
  onChange(result: ActionResult): unknown
}

/** The card actions of the consultant's lists and searches. The open search follows every change by itself. */
export function useConsultantActions(search: CustomerSearchState, host?: HostList) {
  const { permits, loadApply, loadButtons, loadJoint } = usePermits()
  // Nothing waits for the first load, so an action that depends on a permit can be missing until
  // its answer comes.
  const loadPermits = () => Promise.all([loadApply(), loadButtons(), loadJoint()])
  void loadPermits()
  useEvent('authConfigRefresh', loadPermits)

  // An open search covers the host's list, so its tab counts. Its tab ids must match the list
  // kinds 1 to 3.
  const shownKind = () => (host && !search.state.show ? host.kind() : (search.tab.value.id as ListKind))

  function follow(result: ActionResult) {
    host?.onChange(result)
    if (!search.state.show) return
    // `guest` has a rule for list 2 but none for 1 and 3, which is why it is tested by name below.
    const refresh = listRefresh(shownKind())[result.action]
    // The customer now stands under 客户.
    if (result.action === 'snatch' || result.data.isConverted) void search.refresh(2)
    else if (refresh === 'card') void search.list.renewCard(result.data)
    else if (refresh || result.action === 'guest') void search.refresh()
  }
  // The same event also announces changes without this `editType`; those leave the search alone.
  useEvent('clienteleEditJump', change => {
    if (change.editType === 'edit' && search.state.show) void search.list.renewCard(change)
  })

  const actions = useCustomerActions({
    // Pinning is offered where a list lies under the search.
    offers: card => consultantOffers(card, permits, shownKind(), !!host),
    onChange: follow,
    jointWithCusId: true,
  })
  const openCard = (info: CustomerCard) =>
    shownKind() === 3
      ? showToast('当前客户不属于你，不能查看详情')
      : actions.goDetail(info, shownKind() === 1)

  return { actions, openCard }
}
