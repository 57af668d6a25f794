import { events } from '@/platform/events'
import { goBack, onSystemBack, pageStack, usePage } from '@/platform/pages'
import { redirectToHome } from '@/qv-base/utils/tools'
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
    const moved = await goBack()
    if (!moved.ok && moved.error.reason === 'notFound') await redirectToHome()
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
