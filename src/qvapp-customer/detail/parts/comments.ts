import { defineAsyncComponent, reactive, ref } from 'vue'
import type { CommentRecord } from '@/api/customerCommentApi'
import { definePart } from '../detailParts'

const AllCommentPop = defineAsyncComponent(() => import('@/qvapp-customer/components/AllCommentPop.vue'))
const CommentEdit = defineAsyncComponent(() => import('@/components/CommentEdit.vue'))

/** What colleagues say of the customer. */
export default definePart(detail => {
  const popup = reactive({ isWanted: false, visible: false })
  const edited = reactive({ visible: false, item: undefined as Partial<CommentRecord> | undefined })
  const list = ref<{ getComment(): Promise<void> } | null>(null)

  /** The counters over the page count again with the reminders. */
  const countAgain = () => void detail.commands.refreshTodoList()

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
      ref: list,
      vorId: detail.vorId,
      visible: popup.visible,
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
      onOpenComment: (item: Partial<CommentRecord>) => Object.assign(edited, { item, visible: true }),
      onChangeHandle: countAgain,
    }),
  })
  detail.add('popups', {
    id: 'comment-edit',
    view: CommentEdit,
    when: () => Boolean(edited.item),
    props: () => ({
      item: edited.item,
      visible: edited.visible,
      'onUpdate:visible': (now: boolean) => (edited.visible = now),
      onReflashComment() {
        void list.value?.getComment()
        countAgain()
      },
    }),
  })
})
