import { ref, shallowRef } from 'vue'
import { getTeamUserList } from '@/api/consultantApi'
import { handOverReception } from '@/api/visitor-order'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { toTimestampMs } from '@/utils/date'
import { sameId } from '@/utils/ids'
import type { VirtualVisit } from '@/utils/virtualVisit'
import {
  bindGroupAudio,
  getLongReceptions,
  getReceptionTodos,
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
  const { data } = await getTeamUserList()
  const members = new Map((data ?? []).flatMap(team => team.userInfoList ?? []).map(one => [one.userId, one]))
  return [...members.values()].filter(({ userId }) => String(userId) !== String(getUserInfoSync().id))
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
  /** What the to-dos were loaded for; `virtuallyId` may change while the sheet is open. */
  let loadedFor = ''
  /** Chosen visitors who need a slice whatever the party step decides. */
  let toSlice: ReceptionTodoVisit[] = []

  async function init() {
    const isLatest = begin()
    contentType.value = 'default'
    error.value = ''
    try {
      loadedFor = virtuallyId()
      const todos = await getReceptionTodos(loadedFor)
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

  /** Whether one of the visitors is still listed, for any recording or for that of one reception. */
  async function isWaiting(ids: unknown[], receptionId?: VirtualVisit['id']) {
    const todos = await getReceptionTodos(loadedFor)
    return todos
      .filter(({ relevanceVisit }) => !receptionId || sameId(relevanceVisit?.id, receptionId))
      .some(({ visitList }) => visitList?.some(({ id }) => ids.some(one => sameId(one, id))))
  }
  const handOver = sentOnce(handOverReception, async (_, { id }) => !(await isWaiting([id])))
  /** A second request would cut the recording again. */
  const bind = sentOnce(bindGroupAudio, async (_, { virtuallyVisitId, bindAudioReq }) => {
    const ids = bindAudioReq.map(item => item.virtuallyVisitId)
    return !(await isWaiting(ids, virtuallyVisitId))
  })

  /** The slices that follow lie inside the corrected window, so visitors who came outside it get none. */
  function receptionCorrected({ id, startTime, endTime }: ReceptionTime) {
    const times = { startVisitTime: startTime, endVisitTime: endTime, preCutStartTime: startTime }
    const [start, end] = [startTime, endTime].map(toTimestampMs)
    const isInside = ({ preCutStartTime }: ReceptionTodoVisit) => {
      const sliceStart = toTimestampMs(preCutStartTime)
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
    // After a failure, a retry sends only the visitors that are left.
    for (const { id = '' } of selectCustomerList.value) {
      await handOver({ userId, id })
      selectCustomerList.value = selectCustomerList.value.filter(visitor => visitor.id !== id)
    }
    showToast({ title: '操作成功', icon: 'success' })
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
