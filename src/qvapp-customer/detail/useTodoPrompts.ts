/*
 * Decides after each load of the customer what to bring up: a tapped memo or open review, then
 * whatever firstPrompt picks, then a guided review, then a memo. A step that finds something
 * usually returns, so the order of the steps is the order of urgency. Between loads it keeps the
 * open reminders and the id of the last memo opened. The popups and commands of useContactTypes
 * and useGuidedReviews are passed on together with its own.
 */
import type { CustomerTodo } from '@/api/customerApi'
import { finishTodo } from '@/api/customerTodoApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { pageUrl } from '@/platform/pages'
import { openTodoLink, todoLinkTable, todoParams } from '@/services/todo-link-strategy'
import type { EventPopupOptions } from './components/eventPopup'
import { useDetail } from './context'
import { firstPrompt, isSummary } from './todoRules'
import { useContactTypes } from './useContactTypes'
import { useGuidedReviews } from './useGuidedReviews'

/** Prompts for the one most urgent thing after each load of the customer. */
export function useTodoPrompts() {
  const detail = useDetail()
  const { commands } = detail
  const contacts = useContactTypes()
  const { openAivoiceNoLevelTwoPopup, openAivoiceNoLevelTwoManualPopup } = contacts
  const guidedReviews = useGuidedReviews()
  const { lastSop, offerReview, isOffered } = guidedReviews
  /** A memo that is done stays in the list: it comes up once. */
  let openedMemoId = ''
  let openTodos: readonly CustomerTodo[] = []

  const show = (options: EventPopupOptions) => commands.showEvent(options)

  function openHouseNotes(todo?: Partial<CustomerTodo>) {
    if (!todo) return
    const params = todoParams(todo)
    // Either name may hold the id of the content, and an empty id falls through to contentId.
    const contentId = params.id || params.contentId
    if (!contentId) return void showToast('暂无可发送内容')
    const query = { contentId, vorId: detail.vorId, todoId: todo.id }
    const url = pageUrl(todoLinkTable[todo.linkCode ?? ''].path, query)
    show({ type: 'house-notes', todoId: todo.id, verifyInfo: { url } })
  }

  // Each request catches its own failure, so one reminder that cannot be finished neither rejects
  // the whole nor stops the others.
  const finishAll = (todos: CustomerTodo[]) =>
    Promise.all(todos.map(({ id }) => finishTodo({ todoId: id }).catch(error => reportError('todo', error))))

  /** A tap on a reminder of this page. */
  function openTodo(todo: CustomerTodo) {
    const { linkCode, id: todoId } = todo
    if (linkCode === 'aivoice_no_level_two') return void openAivoiceNoLevelTwoManualPopup(todo)
    if (linkCode === 'panke_cus_sale_perfect')
      return void commands.showReceptionPopup({ customerId: detail.aiVoiceId, todoId })
    if (linkCode === 'memo_reminder') return commands.onHintTap(todo)
    void openTodoLink({
      item: todo,
      cardInfo: { ...detail.vorData, id: detail.vorId },
      manage: detail.isManager,
    })
  }

  async function handleTodoList({ isReread = false } = {}) {
    const { todoEntry, isManager, hasSop, isEarlierLayout } = detail
    // Has to be read before openTodos is replaced. The other way round, all open reminders would
    // count as known and a reread would never ask.
    const known = openTodos.map(({ id }) => id)
    // A status of 0, '0' or none at all counts as open.
    openTodos = detail.hintList.filter(({ status }) => !Number(status))
    // A page that has read again by itself asks only about new reminders.
    const hintList = isReread ? openTodos.filter(({ id }) => !known.includes(id)) : detail.hintList
    if (isReread && !hintList.length) return
    // Compared with false on purpose: hasSop can also be unknown after a failed request, and then
    // the reviews must not be finished.
    const hasNoReviews = isManager && hasSop === false
    // A memo or open review whose reminder was tapped comes first, once.
    const tapped = detail.hintList.find(({ id }) => String(id) === todoEntry.todoId)
    const isMemo = tapped?.linkCode === 'memo_reminder'
    const isOpenReview = tapped?.linkCode === 'panke_cus_sale_perfect' && !Number(tapped.status)
    if (tapped && (isMemo || (isOpenReview && !hasNoReviews))) {
      // Forgetting the tap lets the next load go on to the ordinary prompts. Noting the memo keeps
      // that load from opening it again.
      contacts.forgetEntry()
      if (isMemo) openedMemoId = tapped.id
      return openTodo(tapped)
    }
    const prompt = firstPrompt(hintList, todoEntry, { asksTypes: !isEarlierLayout })
    switch (prompt?.kind) {
      case 'entry-types':
        return openAivoiceNoLevelTwoManualPopup(prompt.todo)
      case 'types':
        return openAivoiceNoLevelTwoPopup(prompt.todo)
      case 'house-notes':
        return openHouseNotes(prompt.todo)
      case 'bind-audio': {
        const query = { cusId: detail.aiVoiceId, type: 'bind' }
        const url = pageUrl(todoLinkTable.aivoice_visit_new.path, query)
        return show({ type: 'bind-audio', todoId: prompt.todo.id, verifyInfo: { url } })
      }
      case 'fill-form': {
        const query = { eventRecordId: prompt.eventRecordId, isMaster: isManager ? 1 : 0 }
        const url = pageUrl(todoLinkTable.panke_cus_event_new.path, query)
        return show({ type: 'fill-form', todoId: prompt.todo.id, verifyInfo: { url } })
      }
      // This kind ends the run, whereas no prompt at all goes on to the reviews and memos.
      case 'nothing':
        return
    }
    const reviews = hintList.filter(({ linkCode }) => linkCode === 'panke_cus_sale_perfect')
    if (isManager && hasSop) {
      const sop = await lastSop()
      // Without an answer it is unknown whether a review is due, so the memo waits as well.
      if (!sop) return
      const todo = reviews.find(({ status }) => status === 0)
      const { customerId = detail.aiVoiceId } = todoParams(todo ?? {})
      // A summary is offered if it has not been before, even without a reminder; any other state
      // needs an open review. A summary without a reminder does not return, so a memo can follow
      // in the same load.
      if (isSummary(sop) ? !isOffered(sop) : todo) {
        await offerReview({ customerId, todoId: todo?.id }, sop)
        if (todo) return
      }
    } else if (hasNoReviews) await finishAll(reviews)
    const memos = hintList.filter(({ linkCode }) => linkCode === 'memo_reminder')
    // An open memo wins. A finished one is taken only while no memo has been opened: once 32 has
    // been, a list with 32 and 33 both done gives undefined.
    const memo = memos.find(({ status }) => status === 0) ?? (openedMemoId ? undefined : memos[0])
    if (!memo || memo.id === openedMemoId) return
    openedMemoId = memo.id
    commands.onHintTap(memo)
  }

  detail.loaded.on(handleTodoList)

  return {
    ...contacts,
    commands: { ...contacts.commands, ...guidedReviews.commands, openTodo, openHouseNotes },
  }
}
