/*
 * Shows a bar while a running reception can be ended by hand, and the popup that confirms it. Both
 * work on the state of the single useManualEnd call: the bar opens the popup, and the popup's
 * confirmation ends the reception.
 */
import { defineAsyncComponent } from 'vue'
import ReceptionBar from '../components/ReceptionBar.vue'
import { definePart } from '../context'
import { useManualEnd } from '../useManualEnd'

const ManualEndReceivePopup = defineAsyncComponent(
  () => import('@/qvapp-aicard/receive/components/ManualEndReceivePopup.vue'),
)

/** Ends a running reception by hand. */
export default definePart(detail => {
  const manualEnd = useManualEnd()
  const { popup } = manualEnd

  detail.add('cards', {
    id: 'reception',
    order: 5,
    view: ReceptionBar,
    when: () => manualEnd.showManualEndEntry.value,
    props: () => ({ onEnd: manualEnd.openManualEnd }),
  })
  detail.add('popups', {
    id: 'manual-end',
    view: ManualEndReceivePopup,
    when: () => popup.isWanted,
    // The duration is read only while the popup is visible, so a hidden popup doesn't depend on
    // the running time.
    props: () => ({
      visible: popup.visible,
      duration: popup.visible ? manualEnd.duration.value : undefined,
      loading: manualEnd.manualEndSubmitting.value,
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
      onConfirm: manualEnd.confirmManualEndReceive,
    }),
  })
  return {}
})
