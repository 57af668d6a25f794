import { reactive } from 'vue'
import type { CustomerTodo } from '@/api/customerApi'
import {
  finishTodo,
  getCommunicationTypeOptions,
  ignoreTodo,
  updateTrackLevel2Types,
} from '@/api/customerTodoApi'
import { pankeSopApi, type PankeSop } from '@/api/pankeApi'
import { showToast } from '@/platform/dialogs'
import { pageUrl } from '@/platform/pages'
import { todoLinkTable, todoParams } from '@/services/todo-link-strategy'
import type { EventPopupOptions } from './components/eventPopup'
import { useDetail } from './context'
import { firstPrompt, isSopOver, sopJump, sopPages } from './todoRules'

export interface TypeOption {
  key: string
  label: string
}
interface AnsweredTodo {
  todoId: string
  params: Record<string, any>
  level1Type: string
}

/** The contact whose kind is asked for. */
const typePopup = () => ({
  visible: false,
  track: {} as Record<string, any>,
  trackKey: '',
  options: [] as TypeOption[],
  selected: [] as string[],
  todo: undefined as AnsweredTodo | undefined,
})

type TypePopup = ReturnType<typeof typePopup>

/** The choice stays in sight until the sheet is down. */
const close = (popup: TypePopup) => Object.assign(popup, { visible: false, todo: undefined })

/** Prompts for the one most urgent thing after each load of the customer, and the way into guided reviews. */
export function useTodoPrompts() {
  const detail = useDetail()
  const { commands } = detail
  const stagePopups = reactive({ level2Type: typePopup(), manualLevel2Type: typePopup() })
  /** Answered in this page's life: a reload that still lists it does not ask again. */
  let autoOpenedTodoId = ''
  /** A memo that is done stays in the list: it comes up once. */
  let openedMemoId = ''

  const show = (options: EventPopupOptions) => commands.showEvent?.(options)

  // kinds of contacts

  async function resolveAivoiceNoLevelTwoContext(todo: Partial<CustomerTodo>) {
    const own = todoParams(todo)
    const params = { ...(Object.keys(own).length ? own : todoParams({ params: detail.todoEntry.todoParams })) }
    if (!Object.keys(params).length) return void showToast('缺少待办参数')
    params.vorId ??= detail.vorId
    if (!params.vorId || !params.id || (params.type ?? '') === '') return void showToast('缺少沟通信息')
    try {
      const { data } = await getCommunicationTypeOptions({ type: params.type })
      const answered = { todoId: String(todo.id || detail.todoEntry.todoId), params, level1Type: data.level1TypeCode }
      return {
        ...typePopup(),
        visible: true,
        track: {
          sourceKey: params.type,
          level1TypeV2Code: data.level1TypeCode,
          level1TypeV2Name: data.level1TypeName,
        },
        options: data.level2Types.map(({ code, name }) => ({ key: code, label: name })),
        todo: answered,
      }
    } catch (error) {
      console.error('获取沟通类型失败', error)
      showToast('获取沟通类型失败，请重试')
    }
  }

  async function openAivoiceNoLevelTwoPopup(todo: Partial<CustomerTodo>) {
    if (String(todo.id || detail.todoEntry.todoId) === autoOpenedTodoId) return
    if (stagePopups.level2Type.visible) return
    const popup = await resolveAivoiceNoLevelTwoContext(todo)
    if (popup) stagePopups.level2Type = popup
  }
  async function openAivoiceNoLevelTwoManualPopup(todo: Partial<CustomerTodo>) {
    if (stagePopups.manualLevel2Type.visible) return
    const popup = await resolveAivoiceNoLevelTwoContext(todo)
    if (popup) stagePopups.manualLevel2Type = popup
  }

  /** Asked, and not to be asked again. */
  function settle(todoId: string) {
    autoOpenedTodoId = todoId
    if (detail.todoEntry.todoId === todoId) detail.todoEntry = { linkCode: '', todoId: '', todoParams: '' }
  }

  /** Answers whether the kinds were saved. */
  async function answerTodo({ todoId, params, level1Type }: AnsweredTodo, selected: string[]) {
    const level2Types = selected.filter(Boolean)
    if (!level2Types.length) return void showToast('请选择沟通类型')
    try {
      await updateTrackLevel2Types({ ...params, level1Type, level2Types } as Parameters<typeof updateTrackLevel2Types>[0])
    } catch (error) {
      console.error('更新沟通类型失败', error)
      return void showToast('提交失败')
    }
    if (todoId) await finishTodo({ todoId }).catch(error => console.warn('todo', error))
    settle(todoId)
    showToast('已更新')
    void commands.refreshTodoList()
    return true
  }

  async function confirmStageLevel2TypePopup(selected: string[]) {
    const { todo } = stagePopups.level2Type
    if (!todo || (await answerTodo(todo, selected))) close(stagePopups.level2Type)
  }

  async function ignoreStageLevel2TypePopup() {
    const { todo } = stagePopups.level2Type
    close(stagePopups.level2Type)
    if (!todo) return
    if (todo.todoId) await ignoreTodo(todo).catch(error => console.warn('todo', error))
    settle(todo.todoId)
    void commands.refreshTodoList()
  }

  async function confirmStageManualLevel2TypePopup(selected: string[]) {
    const { todo, trackKey } = stagePopups.manualLevel2Type
    const isDone = todo
      ? await answerTodo(todo, selected)
      : await commands.handleConfirmManualLevel2Popup?.({ selected, trackKey })
    if (!isDone) return
    close(stagePopups.manualLevel2Type)
    void commands.refreshCurrentTrackSummary?.()
  }

  /** The journey asks for the kinds of one of its tracks, and saves them itself. */
  function openStageManualLevel2TypePopup(payload: Partial<TypePopup> = {}) {
    const { track = {}, trackKey = '', options = [], selected = [] } = payload
    stagePopups.manualLevel2Type = { track, trackKey, options, selected, todo: undefined, visible: true }
  }

  // other reminders

  function openHouseNotes(todo?: Partial<CustomerTodo>) {
    if (!todo) return
    const params = todoParams(todo)
    const contentId = params.id || params.contentId
    if (!contentId) return void showToast('暂无可发送内容')
    const query = { contentId, vorId: detail.vorId, todoId: todo.id }
    const url = pageUrl(todoLinkTable[todo.linkCode ?? ''].path, query)
    show({ type: 'house-notes', todoId: todo.id, verifyInfo: { url } })
  }

  // guided reviews

  interface Asked {
    customerId: string
    todoId?: string
    showIgnore?: boolean
  }

  async function startNewSop(asked: Asked) {
    const { data } = await pankeSopApi.sopStage({ vorId: detail.vorId })
    if (!data?.bizId) return void showToast('无需盘客')
    processAbsentSopJump({ ...asked, stage: data.stage ?? 1, bizId: data.bizId })
  }

  function processExistSopJump({ customerId, todoId, showIgnore = true }: Asked, sop: Partial<PankeSop>) {
    const jump = sopJump(sop, { vorId: detail.vorId, customerId })
    if (!jump) return void startNewSop({ customerId, todoId, showIgnore })
    const { kind: type, url } = jump
    show({ type, verifyInfo: { url }, todoId, showIgnore, vorId: detail.vorId, cusId: detail.aiVoiceId })
  }

  function processAbsentSopJump({
    customerId,
    todoId,
    showIgnore = true,
    stage = 0,
    bizId,
  }: Asked & { stage?: number; bizId?: string }) {
    const query = { id: detail.vorId, customerId, stage, type: 3, visitId: bizId }
    show({
      type: 'research-customer',
      verifyInfo: { url: pageUrl(sopPages.splash, query) },
      todoId,
      showIgnore,
      vorId: detail.vorId,
      cusId: detail.aiVoiceId,
    })
  }

  async function lastSop() {
    const { error, data } = await pankeSopApi.lastPankeSop({ vorId: detail.vorId })
    return error ? undefined : (data ?? {})
  }

  async function showReceptionPopup(asked: Asked) {
    const sop = await lastSop()
    if (!sop) return
    if (sop.id) processExistSopJump(asked, sop)
    else await startNewSop(asked)
  }

  /** The toolbar's way in. */
  async function startSop() {
    const sop = await lastSop()
    if (!sop) return
    const asked = { customerId: detail.aiVoiceId, showIgnore: false }
    if (!sop.id || isSopOver(sop)) await startNewSop(asked)
    else processExistSopJump(asked, sop)
  }

  const finishAll = (todos: CustomerTodo[]) =>
    Promise.all(todos.map(({ id }) => finishTodo({ todoId: id }).catch(error => console.warn('todo', error))))

  async function handleTodoList() {
    const { hintList, todoEntry, isManager, hasSop } = detail
    const prompt = firstPrompt(hintList, todoEntry)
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
      case 'nothing':
        return
    }
    if (isManager && hasSop) {
      const sop = await lastSop()
      if (!sop) return
      if (Number(sop.stage) === 3 && Number(sop.status) === 2)
        processExistSopJump({ customerId: detail.aiVoiceId }, sop)
    } else if (isManager) {
      await finishAll(hintList.filter(({ linkCode }) => linkCode === 'panke_cus_sale_perfect'))
    }
    const memo = hintList.find(({ linkCode }) => linkCode === 'memo_reminder')
    if (!memo || memo.id === openedMemoId) return
    openedMemoId = memo.id
    commands.onHintTap?.(memo)
  }

  detail.offer({
    handleTodoList,
    openHouseNotes,
    showReceptionPopup,
    processExistSopJump,
    startSop,
    openStageManualLevel2TypePopup,
  })
  return {
    stagePopups,
    confirmStageLevel2TypePopup,
    ignoreStageLevel2TypePopup,
    confirmStageManualLevel2TypePopup,
  }
}
