/*
 * Adds a popup for sharing the customer, with an action and two commands that open it in different
 * modes. One reactive object holds the modes, and the popup writes them back through the update
 * handlers.
 */
import { defineAsyncComponent, reactive } from 'vue'
import { definePart } from '../context'

const ShareCustomerPopup = defineAsyncComponent(() => import('../components/ShareCustomerPopup.vue'))

/** Opens the customer to colleagues. */
export default definePart(detail => {
  const popup = reactive({ isWanted: false, visible: false, choosing: false, listing: false })
  // Nothing here resets isWanted, so `when` holds from the first opening on and closing only
  // clears the popup's own flag.
  const open = (what: 'visible' | 'choosing' | 'listing') => () => void (popup.isWanted = popup[what] = true)

  detail.add('actions', { id: 'chooseCollaborator', run: open('choosing') })
  detail.add('popups', {
    id: 'share',
    view: ShareCustomerPopup,
    when: () => popup.isWanted,
    props: () => ({
      userInfo: { id: detail.vorData?.id, vorId: detail.vorId },
      visible: popup.visible,
      choosing: popup.choosing,
      listing: popup.listing,
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
      'onUpdate:choosing': (now: boolean) => (popup.choosing = now),
      'onUpdate:listing': (now: boolean) => (popup.listing = now),
      onMembersChange: () => detail.commands.refreshTodoList(),
    }),
  })

  return { shareCustomer: open('visible'), openCollaborators: open('listing') }
})
