import { ref, shallowRef } from 'vue'
import { getSalesConsultantList } from '@/api/consultantApi'
import { handOverReception } from '@/api/visitor-order'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { toTimestampMs } from '@/utils/date'
import { sameId } from '@/utils/ids'
import type { VirtualVisit } from '@/utils/virtualVisit'
import {
  bindGroupAudio,
  getLongReceptions,
  getReceptionTodos,
  type BindGroupAudioRequest,
  type ReceptionTime,
  type ReceptionTodo,
  type ReceptionTodoVisit,
} from './api'
import { getSameAndBind, offeredVisitors, toRecordingItems, type RemainingVisitors } from './todoSteps'

type ContentType =
  | 'default'
  | 'customerReceive'
  | 'similarGroupCustomer'
  | 'recordingConfirm'
  | 'recordingWarning'
  | 'changeReceiveConfirm'

async function getStaffList() {
  const staff = listOf(dataOf(await getSalesConsultantList({ noAdmin: true })))
  const hasLeft = (onTheJob: unknown) => onTheJob === false || onTheJob === 0
  return staff.filter(({ userId, onTheJob }) => !hasLeft(onTheJob) && !sameId(userId, getUserInfoSync().id))
}

/** Leads through the steps of the to-do sheet. After each finished round the server says what is left. */
export function useTodoSheet(virtuallyId: () => string, close: () => void) {
  const contentType = ref<ContentType>('default')
  const error = ref('')
  const visitList = shallowRef<ReceptionTodoVisit[]>([])
  const similarCustomers = shallowRef<ReceptionTodo[]>([])
  const recordingItems = shallowRef<ReceptionTodo[]>([])
  const bigAudioListData = shallowRef<VirtualVisit[]>([])
  const selectCustomerList = shallowRef<ReceptionTodoVisit[]>([])
  const staffList = useLoad(getStaffList)
  const { begin, invalidate } = useLatest()
  let todoList: ReceptionTodo[] = []
  /** Chosen visitors who need a slice whatever the party step decides. */
  let toSlice: ReceptionTodoVisit[] = []

  async function init() {
    const isLatest = begin()
    contentType.value = 'default'
    error.value = ''
    try {
      const todos = await getReceptionTodos(virtuallyId())
      const long = todos.length ? [] : await getLongReceptions()
      if (!isLatest()) return
      todoList = todos
      visitList.value = offeredVisitors(todos)
      bigAudioListData.value = long
      if (todos.length) {
        void staffList.refresh()
        contentType.value = 'customerReceive'
      } else if (long.length) contentType.value = 'recordingWarning'
      else close()
    } catch (thrown) {
      reportError('reception to-dos', thrown)
      if (isLatest()) error.value = failureText(thrown)
    }
  }

  /** The recording may have been cut although the answer was lost, so the to-dos must say what is left. */
  async function bind(request: BindGroupAudioRequest) {
    const isLatest = begin()
    try {
      await bindGroupAudio(request)
    } catch (thrown) {
      if (isUnanswered(thrown) && isLatest()) void init()
      throw thrown
    }
  }

  /** The slices that follow lie inside the corrected window, so visitors who came outside it get none. */
  function receptionCorrected({ id, startTime, endTime }: ReceptionTime) {
    const times = { startVisitTime: startTime, endVisitTime: endTime, preCutStartTime: startTime }
    const [start, end] = [startTime, endTime].map(toTimestampMs)
    const isInside = ({ preCutStartTime, startVisitTime }: ReceptionTodoVisit) => {
      const sliceStart = toTimestampMs(preCutStartTime || startVisitTime)
      return !sliceStart || (sliceStart >= start && sliceStart < end)
    }
    for (const todo of todoList) {
      if (!todo.relevanceVisit || todo.relevanceVisit.id !== id) continue
      Object.assign(todo.relevanceVisit, times)
      todo.visitList = todo.visitList?.filter(isInside)
    }
  }

  function selfReceive(visitors: ReceptionTodoVisit[]) {
    const { sameGroupVisitList, similarGroupVisitList } = getSameAndBind(visitors, todoList)
    toSlice = sameGroupVisitList.flatMap(todo => todo.visitList ?? [])
    similarCustomers.value = similarGroupVisitList
    if (similarGroupVisitList.length) contentType.value = 'similarGroupCustomer'
    else sliceRest()
  }

  /** Visitors of one party who did not belong to it. The step goes on while other parties are left. */
  function noParty({ unselectedItem, otherItem }: RemainingVisitors) {
    const released = unselectedItem.flatMap(todo => todo.visitList ?? [])
    toSlice = [...toSlice, ...released]
    if (otherItem.every(({ id }) => released.some(visitor => visitor.id === id))) sliceRest()
  }

  function sliceRest() {
    const { sameGroupVisitList } = getSameAndBind(toSlice, todoList, { suspectsParties: false })
    if (!sameGroupVisitList.length) return finishRound()
    recordingItems.value = toRecordingItems(sameGroupVisitList)
    contentType.value = 'recordingConfirm'
  }

  function finishRound() {
    showToast({ title: '操作成功', icon: 'success' })
    void init()
  }

  function colleagueReceive(visitors: ReceptionTodoVisit[]) {
    selectCustomerList.value = visitors
    contentType.value = 'changeReceiveConfirm'
  }

  const { submit: confirmChange, busy: isHandingOver } = useSubmit(async (userId: string) => {
    const isLatest = begin()
    try {
      // After a refusal, a retry sends only the visitors that are left.
      for (const { id = '' } of selectCustomerList.value) {
        await handOverReception({ userId, id })
        selectCustomerList.value = selectCustomerList.value.filter(visitor => visitor.id !== id)
      }
      showToast({ title: '操作成功', icon: 'success' })
    } catch (thrown) {
      if (!isUnanswered(thrown)) throw thrown
    }
    // The sheet may have been closed meanwhile, and opened for another reception.
    if (isLatest()) void init()
  })

  function warningHandled({ id }: VirtualVisit) {
    bigAudioListData.value = bigAudioListData.value.filter(reception => reception.id !== id)
    if (!bigAudioListData.value.length) close()
  }

  return {
    contentType,
    error,
    visitList,
    similarCustomers,
    recordingItems,
    bigAudioListData,
    selectCustomerList,
    staffList,
    isHandingOver,
    init,
    stop: invalidate,
    bind,
    receptionCorrected,
    selfReceive,
    noParty,
    sliceRest,
    finishRound,
    colleagueReceive,
    confirmChange,
    warningHandled,
  }
}
