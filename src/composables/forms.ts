/**
 * Forms are what people enter something in: a page and the popups over it. While a save runs, the newest form of its
 * page accepts no input, and leaving a form asks first when something would be lost.
 */
import { computed, onScopeDispose, ref, watch, type InjectionKey } from 'vue'
import { ask, type Question } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { isRecording } from '@/platform/recording'
import { isSaving, savesEnded } from '@/qv-base/sessionWork'
import { noteTyping } from './typedText'

/** What a save holds until it ends. */
export interface Hold {
  isPopup: boolean
  /** False once the form has closed; a popup may be open again for another record. */
  isCurrent(): boolean
  close(): void
  /** Nothing can be lost any more, but the form stays locked until `release`. */
  settle(): void
  release(): void
}

export interface Form {
  isPopup: boolean
  /** Returns a function that says whether this very opening still lasts. */
  opening(): () => boolean
  /** `isOpen`: the form stays usable meanwhile, as while a comment bar sends. */
  hold(options?: { isOpen?: boolean }): Hold
  wouldAsk(): boolean
  /** What is entered by now counts as untouched. */
  forget(): void
  /**
   * Resolves to true when nothing would be lost, or the user agrees to lose it. While the question is open, another way
   * out is refused, unless it `replaces` that question.
   */
  mayLeave(options?: { replaces?: boolean }): Promise<boolean>
}
export const formKey: InjectionKey<Form> = Symbol('form')

interface Place {
  form: Form
  layer: number
}
const open = new Map<number, Place[]>()
const lowestPopup = 1000

/** Puts a form over those that its page has; the page's own always stays the lowest. */
export function joinForms(page: number, form: Form, wanted = 0) {
  const places = open.get(page) ?? []
  open.set(page, places)
  const layer = form.isPopup ? Math.max(lowestPopup, wanted, (places.at(-1)?.layer ?? 0) + 1) : 0
  const place = { form, layer }
  places.splice(form.isPopup ? places.length : 0, 0, place)
  return {
    layer,
    isNewest: () => places.at(-1) === place,
    leave() {
      places.splice(places.indexOf(place), 1)
      if (!places.length && open.get(page) === places) open.delete(page)
    },
  }
}

export const newestForm = (page: number): Form | undefined => open.get(page)?.at(-1)?.form

/** The page's own form, below its popups. */
export const pageForm = (page: number): Form | undefined =>
  open.get(page)?.find(({ form }) => !form.isPopup)?.form

const forms = () => [...open.values()].flat().map(({ form }) => form)

/** Something that was entered on any page would be lost with it, or is still being saved. */
export const hasInput = () => isSaving() || forms().some(form => form.wouldAsk())

const recordingQuestion = {
  title: '正在录音',
  content: '此操作会停止录音。',
  confirmText: '停止录音',
  cancelText: '继续录音',
  danger: true,
}
const pageRecordings = new Set<() => boolean>()

/** For a page whose recording stops when it closes. */
export function stopsWithPage(isRunning: () => boolean) {
  pageRecordings.add(isRunning)
  onScopeDispose(() => pageRecordings.delete(isRunning))
}

/**
 * Before all pages close: lets running saves end, and asks when something entered would be lost. With `savesGoOn`, where
 * project and account stay, it does not wait for them. `endsRecording`: another account or a restart would also cut off
 * a recording that goes on without its page.
 */
export async function mayCloseAll({ savesGoOn = false, endsRecording = false } = {}): Promise<boolean> {
  const stopsRecording =
    (endsRecording && isRecording()) || [...pageRecordings].some(isRunning => isRunning())
  if (stopsRecording && !(await ask(recordingQuestion))) return false
  // On a bad line this takes up to a minute for each request.
  if (!savesGoOn && isSaving()) await masked('正在保存', savesEnded, { everywhere: true })
  return (
    (await forms()
      .findLast(form => form.wouldAsk())
      ?.mayLeave({ replaces: true })) ?? true
  )
}

const words = {
  popup: { leave: '关闭后', lost: '已修改的内容将丢失。', confirmText: '不保存', cancelText: '继续编辑' },
  page: { leave: '离开后', lost: '已填写的内容将丢失。', confirmText: '离开', cancelText: '继续填写' },
}

/**
 * What is entered in a form, or a function that returns it. It may come late: changes count from its first value on.
 * true and false say directly whether something would be lost. Without a draft typed text counts.
 */
export type Draft = unknown

/** What is asked before something is lost, where the usual words don't fit. */
export type LeaveQuestion = Pick<Question, 'title' | 'content' | 'confirmText' | 'cancelText'>

interface FormOptions {
  draft(): Draft
  question?(): LeaveQuestion | undefined
  close(): void
}

/** The part that popups and pages share. `begin` starts an opening: from then on changes count. */
export function useForm(kind: keyof typeof words, { draft, question: ownWords, close }: FormOptions) {
  const typing = noteTyping()
  const entered = () => {
    const now = draft()
    return typeof now === 'function' ? (now() as unknown) : now
  }
  let untouched: string | undefined
  let stopWaiting = () => {}
  let question: AbortController | undefined
  const opening = ref(0)
  const held = ref(0)
  let running = 0
  /** Running saves of a form; what a comment bar sends is lost only if the bar doesn't keep its text. */
  let saving = 0

  function isUnsaved() {
    const now = entered()
    if (typeof now === 'boolean') return now
    return (untouched !== undefined && JSON.stringify(now) !== untouched) || typing.hasTyped()
  }
  function forget() {
    stopWaiting()
    untouched = JSON.stringify(entered())
    typing.forget()
    if (untouched !== undefined) return
    stopWaiting = watch(entered, now => {
      if (now === undefined) return
      stopWaiting()
      untouched = JSON.stringify(now)
    })
  }

  function startOpening() {
    opening.value++
    running = saving = held.value = 0
    question?.abort()
  }

  const form: Form = {
    isPopup: kind === 'popup',
    opening() {
      const own = opening.value
      return () => own === opening.value
    },
    hold({ isOpen = false } = {}) {
      const isCurrent = form.opening()
      let locks = isOpen ? 0 : 1
      running++
      saving += locks
      held.value += locks
      let isRunning = true
      function settle() {
        if (!isRunning || !isCurrent()) return
        isRunning = false
        running--
        saving -= locks
        // It asked whether to leave before the save has ended.
        question?.abort()
      }
      return {
        isPopup: form.isPopup,
        isCurrent,
        close,
        settle() {
          settle()
          if (locks && isCurrent()) forget()
        },
        release() {
          settle()
          if (isCurrent()) held.value -= locks
          locks = 0
        },
      }
    },
    forget,
    wouldAsk: () => !!question || saving > 0 || (!held.value && isUnsaved()),
    async mayLeave({ replaces = false } = {}) {
      if (question && !replaces) return false
      question?.abort()
      if (!saving && (held.value || !isUnsaved())) return true
      const { leave, lost, confirmText, cancelText } = words[kind]
      const own = (question = new AbortController())
      return ask({
        ...(running
          ? { title: '正在保存', content: `${leave}，如果保存失败，${lost}`, confirmText: leave.slice(0, 2) }
          : { title: '内容尚未保存', content: `${leave}，${lost}`, confirmText }),
        cancelText: running ? '继续等待' : cancelText,
        ...ownWords?.(),
        danger: true,
        signal: own.signal,
      }).finally(() => {
        if (question === own) question = undefined
      })
    },
  }

  return {
    form,
    listeners: typing.listeners,
    isHeld: computed(() => held.value > 0),
    begin() {
      startOpening()
      forget()
    },
    end() {
      stopWaiting()
      startOpening()
    },
  }
}
