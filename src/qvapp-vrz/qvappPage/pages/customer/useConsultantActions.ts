import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import type { ActionResult } from '@/qvapp-vrz/components/customerActions/refreshRules'
import type { CustomerSearchState } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { usePermits } from '@/qvapp-vrz/composables/usePermits'
import type { CustomerCard } from '@/qvapp-vrz/util/api/records'
import { consultantOffers, type ListKind, listRefresh } from './listRules'

/** The card actions of the consultant's lists and searches. The open search follows every change by itself. */
export function useConsultantActions(
  search: CustomerSearchState,
  onChange?: (result: ActionResult) => unknown,
) {
  const { permits, loadApply, loadButtons, loadJoint } = usePermits()
  const loadPermits = () => Promise.all([loadApply(), loadButtons(), loadJoint()])
  void loadPermits()
  useEvent('authConfigRefresh', loadPermits)

  function follow(result: ActionResult) {
    onChange?.(result)
    if (!search.state.show) return
    const refresh = listRefresh(search.tab.value.id as ListKind)[result.action]
    if (refresh === 'card') void search.list.renewCard(result.data)
    else if (refresh || ['snatch', 'guest'].includes(result.action)) void search.refresh()
  }
  useEvent('clienteleEditJump', change => {
    if (change?.editType === 'edit' && search.state.show) void search.list.renewCard(change)
  })

  const actions = useCustomerActions({
    offers: card => consultantOffers(card, permits),
    onChange: follow,
    jointWithCusId: true,
  })
  const openCard = (info: CustomerCard, kind: unknown) =>
    kind === 3 ? showToast('当前客户不属于你，不能查看详情') : actions.goDetail(info, kind === 1)

  return { actions, openCard }
}
