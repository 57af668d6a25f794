/*
 * Places the popup for choosing a colleague and offers its opening as the command
 * redistributeCustomer. useRedistribute holds the popup's state and does the handing over when the
 * choice is confirmed.
 */
import { defineAsyncComponent } from 'vue'
import { definePart } from '../context'
import { useRedistribute } from '../useRedistribute'

const RedistributeCustomerPopup = defineAsyncComponent(
  () => import('../components/RedistributeCustomerPopup.vue'),
)

/** Hands the customer over to a colleague. */
export default definePart(detail => {
  const { popup, open, confirmRedistributeCustomer, redistributeSubmitting } = useRedistribute()

  detail.add('popups', {
    id: 'redistribute',
    view: RedistributeCustomerPopup,
    when: () => popup.isWanted,
    // Until the record is loaded, the consultant's id and name are both undefined.
    props: () => ({
      vorId: detail.vorId,
      visible: popup.visible,
      consultant: { id: detail.vorData?.consultantId, name: detail.vorData?.consultantName },
      submitting: redistributeSubmitting.value,
      onConfirm: confirmRedistributeCustomer,
      onClose: () => (popup.visible = false),
    }),
  })

  return { redistributeCustomer: open }
})
