/*
 * Joins a paged customer list, the permits and the card actions for an overdue page. An action's
 * result is looked up in `rules` and handed to the list, which renews, refills or rebuilds. The
 * first load is left to the page, which has to call `list.record.reset` and, if needed,
 * `loadJoint`.
 */
import { useEvent } from '@/platform/events'
import { onPullDownRefresh, onReachBottom } from '@/platform/pages'
import type { CustomerAction } from '../components/customerActions/actions'
import type { RefreshRules } from '../components/customerActions/refreshRules'
import type { CustomerCard } from '../util/api/records'
import { useCustomerActions } from './useCustomerActions'
import { useCustomerList } from './useCustomerList'
import { type Permits, usePermits } from './usePermits'

interface OverdueListOptions {
  /** Absent when the page has no list for its kind and role. */
  request?: Parameters<typeof useCustomerList>[0]
  offers(card: CustomerCard, permits: Permits): CustomerAction[]
  rules: RefreshRules
}

/** The frame of both overdue pages: paging, the cards' actions, and following their results. */
export function useOverdueList({ request, offers, rules }: OverdueListOptions) {
  // The list exists even without a request, but it must not be loaded then.
  const list = useCustomerList(query => request!(query))
  const { permits, loadButtons, loadJoint } = usePermits()
  const actions = useCustomerActions({
    // `permits` is read at each call, so buttons that load later still count.
    offers: card => offers(card, permits),
    onChange: ({ action, data }) => request && list.follow(rules[action], data),
    jointWithCusId: true,
  })

  if (request) {
    // Not awaited, so the page's hooks below are registered during setup.
    void loadButtons()
    onPullDownRefresh(list.record.refresh)
    onReachBottom(list.record.loadMore)
    // Other kinds of change leave the cards alone.
    useEvent('clienteleEditJump', change => change.editType === 'edit' && list.renewCard(change))
  }
  return { list, actions, loadJoint }
}
