import { reactive, watch } from 'vue'
import type { CustomerTodo } from '@/api/customerApi'
import {
  finishTodo,
  getCommunicationTypeOptions,
  ignoreTodo,
  updateTrackLevel2Types,
} from '@/api/customerTodoApi'
import { useLatest } from '@/composables/useLatest'
import { saveWithoutForm, stay, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { todoParams } from '@/services/todo-link-strategy'
import { useDetail } from './context'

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

/** Asks of which kinds a contact was: for a reminder, or for a track of the journey. */
export function useContactTypes() {
  const detail = useDetail()
  const { commands } = detail
  const stagePopups = reactive({ level2Type: typePopup(), manualLevel2Type: typePopup() })
  /** Answered in this page's life: a reload that still lists it does not ask again. */
  let autoOpenedTodoId = ''

  async function resolveAivoiceNoLevelTwoContext(todo: Partial<CustomerTodo>) {
    const own = todoParams(todo)
    const params = {
      ...(Object.keys(own).length ? own : todoParams({ params: detail.todoEntry.todoParams })),
    }
    if (!Object.keys(params).length) return void showToast('缺少待办参数')
    params.vorId ||= detail.vorId
    if (!params.vorId || !params.id || (params.type ?? '') === '') return void showToast('缺少沟通信息')
    try {
      const { data } = await getCommunicationTypeOptions({ type: params.type })
      const answered = {
        todoId: String(todo.id || detail.todoEntry.todoId),
        params,
        level1Type: data.level1TypeCode,
      }
      return {
        ...typePopup(),
        visible: true,
        track: {
          sourceKey: params.type,
          level1TypeV2Code: data.level1TypeCode,
          level1TypeV2Name: data.level1TypeName,
        },
        options: (data.level2Types ?? []).map(({ code, name }) => ({ key: code, label: name })),
        todo: answered,
      }
    } catch (error) {
      reportError('communication types', error)
      showToast(failureText(error, '获取沟通类型失败，请重试'))
    }
  }

  // Each load of the record asks again: a late answer must not reset what the user is choosing, or has answered.
  const latest = { level2Type: useLatest(), manualLevel2Type: useLatest() }
  async function openFor(todo: Partial<CustomerTodo>, name: keyof typeof stagePopups) {
    if (stagePopups[name].visible) return
    const isLatest = latest[name].begin()
    const popup = await resolveAivoiceNoLevelTwoContext(todo)
    if (popup && isLatest() && !stagePopups[name].visible) stagePopups[name] = popup
  }
  async function openAivoiceNoLevelTwoPopup(todo: Partial<CustomerTodo>) {
    if (String(todo.id || detail.todoEntry.todoId) !== autoOpenedTodoId) await openFor(todo, 'level2Type')
  }
  const openAivoiceNoLevelTwoManualPopup = (todo: Partial<CustomerTodo>) => openFor(todo, 'manualLevel2Type')

  const forgetEntry = () => (detail.todoEntry = { linkCode: '', todoId: '', todoParams: '' })
  /** Asked, and not to be asked again. */
  function settle(todoId: string) {
    autoOpenedTodoId = todoId
    if (detail.todoEntry.todoId === String(todoId)) forgetEntry()
  }
  // Closing the popup counts as an answer, or it would open again on every return to the page.
  watch(
    () => stagePopups.manualLevel2Type.visible,
    isOpen => isOpen || forgetEntry(),
  )

  /** Returns whether the kinds were saved. */
  async function answerTodo({ todoId, params, level1Type }: AnsweredTodo, selected: string[]) {
    const level2Types = selected.filter(Boolean)
    if (!level2Types.length) return void showToast('请选择沟通类型')
    try {
      await updateTrackLevel2Types({ ...params, level1Type, level2Types } as Parameters<
        typeof updateTrackLevel2Types
      >[0])
    } catch (error) {
      reportError('saving the communication type', error)
      return void showToast(failureText(error, '提交失败'))
    }
    if (todoId) await finishTodo({ todoId }).catch(error => reportError('todo', error))
    settle(todoId)
    showToast('已更新')
    void commands.refreshTodoList()
    // The journey names the contact by its kinds.
    void commands.handleRefreshTrack({ selectNewVisit: false })
    return true
  }

  const { save: confirmStageLevel2TypePopup } = useSave(async (selected: string[]) => {
    const popup = stagePopups.level2Type
    if (popup.todo && !(await answerTodo(popup.todo, selected))) return
    close(popup)
    return stay
  })

  async function ignoreStageLevel2TypePopup() {
    const { todo } = stagePopups.level2Type
    close(stagePopups.level2Type)
    if (!todo) return
    settle(todo.todoId)
    if (todo.todoId) await saveWithoutForm(() => ignoreTodo(todo)).catch(error => reportError('todo', error))
    void commands.refreshTodoList()
  }

  const { save: confirmStageManualLevel2TypePopup } = useSave(async (selected: string[]) => {
    // The next contact's popup is another record, which a late answer leaves open.
    const popup = stagePopups.manualLevel2Type
    const { todo, trackKey } = popup
    const isDone = todo
      ? await answerTodo(todo, selected)
      : await commands.handleConfirmManualLevel2Popup({ selected, trackKey })
    if (!isDone) return
    close(popup)
    void commands.refreshCurrentTrackSummary()
    return stay
  })

  /** The journey asks for the kinds of one of its tracks, and saves them itself. */
  function openStageManualLevel2TypePopup(payload: Partial<TypePopup> = {}) {
    const { track = {}, trackKey = '', options = [], selected = [] } = payload
    stagePopups.manualLevel2Type = { track, trackKey, options, selected, todo: undefined, visible: true }
  }

  return {
    commands: { openStageManualLevel2TypePopup },
    stagePopups,
    forgetEntry,
    openAivoiceNoLevelTwoPopup,
    openAivoiceNoLevelTwoManualPopup,
    confirmStageLevel2TypePopup,
    ignoreStageLevel2TypePopup,
    confirmStageManualLevel2TypePopup,
  }
}
