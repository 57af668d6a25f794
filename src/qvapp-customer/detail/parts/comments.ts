import { defineAsyncComponent } from 'vue'
import { addPopup, definePart } from '../detailParts'

/** What colleagues say of the customer. */
export default definePart(detail => {
  const { open } = addPopup(detail, {
    id: 'comments',
    view: defineAsyncComponent(() => import('@/qvapp-customer/components/AllCommentPop.vue')),
    props: () => ({
      vorId: detail.vorId,
      // The counters over the page count again with the reminders.
      onChangeHandle: () => detail.commands.refreshTodoList(),
    }),
  })
  detail.offer({ openAllCommentPop: open })
})
