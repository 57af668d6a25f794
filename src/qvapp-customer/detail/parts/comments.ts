import { addPopup } from '@/components/page/addPopup'
import { definePart } from '../context'

/** What colleagues say of the customer. */
export default definePart(detail => {
  const { open } = addPopup(detail, {
    id: 'comments',
    load: () => import('@/qvapp-customer/components/AllCommentPop.vue'),
    props: () => ({
      vorId: detail.vorId,
      // The counters over the page count again with the reminders.
      onChangeHandle: () => detail.commands.refreshTodoList(),
    }),
  })
  return { openAllCommentPop: open }
})
