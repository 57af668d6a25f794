import { promiseTimeout } from '@vueuse/core'
import {
  computed,
  getCurrentInstance,
  getCurrentScope,
  nextTick,
  onScopeDispose,
  reactive,
  ref,
  shallowRef,
  watch,
  type Ref,
} from 'vue'
import { reportError } from '@/platform/log'
import { keepWayOut } from '@/platform/masked'
import { onPageShow, pageStack, usePage } from '@/platform/pages'
import { newestFrame, type Hold } from './frames'
import { useLatest } from './useLatest'
import { goBackOrHome } from './goBackOrHome'

/** Returned by a save that leaves its form open for the next change. */
export const stay = () => {}

/**
 * true: saved, so the popup closes, or the page goes back. A function: saved, and it runs in place of going back.
 * Anything else: not saved, and the form comes back as it was.
 */
export type Outcome = true | (() => unknown) | false | void

interface SaveOptions {
  /** ms for which the message of a success can be read before the form closes. */
  pause?: number
  /** The popup to close; by default the one on top. */
  visible?: Ref<boolean>
}

/**
 * Saves what people have entered. While the task runs, the popup on top, else the page, accepts no input, and leaving
 * it asks first. A success closes only this very opening of the popup, and a page only when it is on top again.
 */
export function useSave<A extends unknown[]>(
  task: (...args: A) => Outcome | Promise<Outcome>,
  { pause = 0, visible }: SaveOptions = {},
) {
  const pageId = getCurrentInstance() ? usePage().entry.id : 0
  const running = shallowRef<{ hold?: Hold }>()
  const busy = computed(() => !!running.value && running.value.hold?.isCurrent() !== false)

  let isGone = false
  if (getCurrentScope()) onScopeDispose(() => (isGone = true))
  let onNextShow: (() => unknown) | undefined
  if (getCurrentInstance())
    onPageShow(() => {
      const run = onNextShow
      onNextShow = undefined
      void run?.()
    })

  async function close(
    outcome: true | (() => unknown),
    { hold, isLeft, release }: { hold?: Hold; isLeft(): boolean; release(): void },
  ) {
    hold?.settle()
    if (outcome === stay) return release()
    if (pause) await promiseTimeout(pause)
    if (isLeft()) return release()
    const isPopup = visible || hold?.isPopup
    if (visible) visible.value = false
    else if (isPopup) hold!.close()
    if (isPopup) release()
    const leave = outcome === true ? !isPopup && goBackOrHome : outcome
    if (!leave) return
    // A saved page stays locked until it is gone, or somebody comes back to it.
    const go = () => {
      onNextShow = release
      return leave()
    }
    const top = pageStack().at(-1)
    // Outside the page host there are no pages.
    if (!top || top.id === pageId) await go()
    else onNextShow = go
  }

  /** Resolves to whether it was saved. Taps while it runs are dropped. */
  async function save(...args: A): Promise<boolean> {
    if (busy.value) return false
    running.value = {}
    // Some fields report their value only when they lose the focus.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    // A question or picker that this very tap has answered closes first; it may do so after telling us.
    await Promise.resolve()
    await nextTick()
    const hold = newestFrame(pageId)?.hold()
    const own = (running.value = { hold })
    let isOpen = true
    if (visible) watch(visible, () => (isOpen = false), { flush: 'sync', once: true })
    const lockAgain = keepWayOut()
    let outcome: Outcome = false
    try {
      outcome = await task(...args)
    } catch (error) {
      reportError('save', error)
    }
    lockAgain()
    const release = () => {
      hold?.release()
      if (running.value === own) running.value = undefined
    }
    const isLeft = () => !isOpen || (hold ? !hold.isCurrent() : isGone)
    // A callback's own result may come through; it says nothing.
    const isSaved = outcome === true || typeof outcome === 'function'
    if (isSaved) await close(outcome as true | (() => unknown), { hold, isLeft, release })
    else release()
    return isSaved
  }
  return { save, busy }
}

/**
 * A popup that edits one record. The task receives the record that the popup was opened with, whatever the page shows
 * by then.
 */
export function useEditor<R, A extends unknown[]>(
  task: (record: R, ...input: A) => Outcome | Promise<Outcome>,
) {
  const pageId = getCurrentInstance() ? usePage().entry.id : 0
  const visible = ref(false)
  const record = shallowRef<R>()
  const latest = useLatest()
  const { save, busy } = useSave(task, { visible })

  /** A record that has yet to load opens nothing when the user has moved on by then. */
  async function open(next: R | Promise<R>) {
    const isLatest = latest.begin()
    if (next instanceof Promise) {
      const isStillThere = newestFrame(pageId)?.opening()
      next = await next
      if (!isLatest() || isStillThere?.() === false) return
    }
    record.value = next
    visible.value = true
  }
  return reactive({ visible, record, busy, open, save: (...input: A) => save(record.value as R, ...input) })
}
