/*
 * Offers the call as a toolbar action and the dialog for binding a phone number. usePhoneCall
 * holds the dialog's state and handlers, and its commands are passed on to the other parts.
 */
import { defineAsyncComponent } from 'vue'
import { definePart } from '../context'
import { usePhoneCall } from '../usePhoneCall'

const BindPhoneDialog = defineAsyncComponent(() => import('../components/BindPhoneDialog.vue'))

/** Calls the customer. */
export default definePart(detail => {
  const { busy, dialog, handleCallFollow, handleBindPhoneConfirm, handleBindPhoneModify, commands } =
    usePhoneCall()

  detail.add('actions', { id: 'qv-cus-click-call-phone', run: handleCallFollow })
  detail.add('popups', {
    id: 'phone',
    view: BindPhoneDialog,
    // Depends on the options and not on visible: closing sets only visible to false, so the dialog
    // isn't removed by it.
    when: () => Boolean(dialog.options),
    props: () => ({
      visible: dialog.visible,
      options: dialog.options,
      busy: busy.value,
      'onUpdate:visible': (now: boolean) => (dialog.visible = now),
      onConfirm: handleBindPhoneConfirm,
      onModify: handleBindPhoneModify,
    }),
  })

  return commands
})
