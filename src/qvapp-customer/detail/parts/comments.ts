import { defineAsyncComponent, reactive } from 'vue'
import { definePart } from '../detailParts'

const AllCommentPop = defineAsyncComponent(() => import('@/qvapp-customer/components/AllCommentPop.vue'))

/** What colleagues say of the customer. */
export default definePart(detail => {
  const popup = reactive({ isWanted: false, visible: false })

  detail.offer({
    openAllCommentPop() {
      popup.isWanted = popup.visible = true
    },
  })
  detail.add('popups', {
    id: 'comments',
    view: AllCommentPop,
    when: () => popup.isWanted,
    props: () => ({
      vorId: detail.vorId,
      visible: popup.visible,
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
      // The counters over the page count again with the reminders.
      onChangeHandle: () => detail.commands.refreshTodoList(),
    }),
  })
})
