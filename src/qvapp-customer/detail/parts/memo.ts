import { defineAsyncComponent, reactive } from 'vue'
import { definePart } from '../detailParts'

const RemarkPopup = defineAsyncComponent(() => import('@/qvapp-customer/components/RemarkPopup.vue'))

/** The customer's memo, from the toolbar and from its reminder. */
export default definePart(detail => {
  const popup = reactive({ visible: false, isWanted: false })
  const open = () => void (popup.visible = popup.isWanted = true)

  detail.offer({ onHintTap: open })
  detail.add('actions', { id: 'remark', run: open })
  detail.add('popups', {
    id: 'memo',
    view: RemarkPopup,
    when: () => popup.isWanted,
    props: () => ({
      vorId: detail.vorId,
      visible: popup.visible,
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
    }),
  })
})
