import { addPopup } from '@/components/page/addPopup'
import { definePart } from '../context'

/** The customer's memo, from the toolbar and from its reminder. */
export default definePart(detail => {
  const { open } = addPopup(detail, {
    id: 'memo',
    load: () => import('@/components/customer/memo/RemarkPopup.vue'),
    props: () => ({ vorId: detail.vorId }),
  })
  detail.add('actions', { id: 'remark', run: open })
  return { onHintTap: open }
})
