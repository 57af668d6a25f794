/*
 * Shows a card with the open reminders and one with what else concerns the customer, and opens the
 * pages behind them. Both cards build on detail.hintList, so a refresh of the reminders reaches
 * them together.
 */
import { openPage, pageUrl } from '@/platform/pages'
import CardToDo from '../components/CardToDo.vue'
import NotifyCard from '../components/NotifyCard.vue'
import { definePart } from '../context'

/** What is to be done next, and what has gathered around the customer. */
export default definePart(detail => {
  const { commands } = detail
  const open = (path: string, query: object) => void openPage(pageUrl(path, { ...query }))
  const openTodoPopup = () => open('/qvapp-customer/noticeList/index', { id: detail.vorId })
  // Both 0 and '0' count as open; a reminder without a status doesn't, as Number(undefined) is
  // NaN.
  const openTodos = () => detail.hintList.filter(({ status }) => Number(status) === 0)

  detail.add('cards', {
    id: 'to-do',
    order: 10,
    view: CardToDo,
    when: () => openTodos().length > 0,
    // commands.openTodo is read when the props are made and not during set-up, so the part that
    // offers it may be set up later.
    props: () => ({ todos: openTodos(), onOpen: commands.openTodo, onAll: openTodoPopup }),
  })
  detail.add('cards', {
    id: 'notify',
    order: 20,
    view: NotifyCard,
    props: () => ({
      vorId: detail.vorId,
      version: detail.hintList,
      onOpenTodoPopup: openTodoPopup,
      onOpenAllCommentPop: commands.openAllCommentPop,
      onOpenHistoryList: () => open('/qvapp-customer/detail/historyList', { vorId: detail.vorId }),
      onCollaborateMember: commands.openCollaborators,
    }),
  })

  return {
    printCustomer: () => open('/qvapp-customer/detail/export', { vorId: detail.vorId }),
  }
})
