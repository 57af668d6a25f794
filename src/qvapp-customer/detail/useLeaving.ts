import { goBackOrHome } from '@/composables/goBackOrHome'
import { events } from '@/platform/events'
import { onSystemBack, pageStack, queryText, usePage } from '@/platform/pages'
import { backLocationPage } from '@/qv-base/navigationTarget'
import { getLocationBackPage } from '@/qv-base/utils/globalData'
import { customerEvents } from '@/utils/customerEvents'
import { useDetail } from './context'

/** Leaving the page; a running review session is asked first. */
export function useLeaving() {
  const detail = useDetail()
  const { entry } = usePage()

  /** The page of the sales module that opened this one. Between the two the page stack has started anew. */
  const openedByModule = () =>
    queryText(entry.query, 'appSourceType') === 'vrz' && !!getLocationBackPage().vrz?.fullPath
  const returnToModule = () => backLocationPage('vrz', ({ fullPath }) => fullPath)

  async function navigateBackFromCustomerDetail() {
    if (pageStack().at(-1)?.id !== entry.id) return
    if (openedByModule()) return void (await returnToModule())
    // The list must drop a customer who was deleted or belongs to someone else now.
    if (detail.isGone) events.emit(customerEvents.UpdateCustomerList, { action: 'refresh' })
    await goBackOrHome()
  }

  function backNav() {
    if (!detail.commands.leavePankeSession()) void navigateBackFromCustomerDetail()
  }
  onSystemBack(() => {
    if (detail.commands.leavePankeSession()) return true
    if (openedByModule()) return (void returnToModule(), true)
    if (detail.isGone) events.emit(customerEvents.UpdateCustomerList, { action: 'refresh' })
  })

  return { backNav, navigateBackFromCustomerDetail }
}
