import { goBackOrHome } from '@/composables/useLeaveQuestion'
import { events } from '@/platform/events'
import { onSystemBack, pageStack, usePage } from '@/platform/pages'
import { customerEvents } from '@/utils/customerEvents'
import { useDetail } from './context'

/** Leaving the page; a running review session is asked first. */
export function useLeaving() {
  const detail = useDetail()
  const { entry } = usePage()

  async function navigateBackFromCustomerDetail() {
    if (pageStack().at(-1)?.id !== entry.id) return
    // Whoever is gone or no longer the user's must not stay in the list.
    if (detail.isGone) events.emit(customerEvents.UpdateCustomerList, { action: 'refresh' })
    await goBackOrHome()
  }

  function backNav() {
    if (!detail.commands.leavePankeSession?.()) void navigateBackFromCustomerDetail()
  }
  onSystemBack(() => {
    if (detail.commands.leavePankeSession?.()) return true
    if (detail.isGone) events.emit(customerEvents.UpdateCustomerList, { action: 'refresh' })
  })

  detail.offer({ backNav, navigateBackFromCustomerDetail })
}
