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
import { noteSave } from '@/qv-base/sessionWork'
import { newestForm, pageForm, type Hold } from './forms'
import { goBackOrHome } from './goBackOrHome'
import { useLatest } from './useLatest'
import { withReread } from './useReread'

/** Where a success leads. */
class Next {
  constructor(
    readonly ends: 'nothing' | 'popup' | 'page',
    readonly go: () => unknown = () => {},
    readonly tell: () => unknown = () => {},
  ) {}
}

/** Saved, and the form stays open for the next change. */
export const stay = new Next('nothing')
const closed = new Next('popup')

/**
 * Saved, and the page has done its work, also when a popup over it did the saving. `leave` only moves on: it does not
 * run for somebody who has left already. `tell` always runs, after leaving where it can: it is for the page below, as a
 * covered list can't scroll to its start.
 */
export const pageDone = (leave: () => Promise<unknown> = goBackOrHome, tell?: () => unknown) =>
  new Next('page', () => leave(), tell)

/** Saved, and the popup closes. Unless the user has closed it before, `next` runs: the next popup, or a phone call. */
export const ifStillOpen = (next: () => unknown) => new Next('popup', next)

type Success = true | Next

/** true: saved, so the popup closes, or the page goes back. false or nothing: not saved, and the form comes back. */
export type Outcome = Success | false | void

interface SaveOptions {
  /** ms for which the message of a success can be read before the form closes. */
  pause?: number
  /** The popup to close; by default the one on top. */
  visible?: Ref<boolean>
  /** The form stays usable while the task runs, as a comment bar does. */
  isOpen?: boolean
}

/** A form whose save can't succeed would stay open for good: such a task does not compile. */
type Ends<R, O extends unknown[]> = [Extract<R, Success>] extends [never]
  ? ['The task never returns true.']
  : O

/**
 * Saves what people have entered. While the task runs, the popup on top, else the page, accepts no input, and leaving
 * it asks first. The user may be gone when it succeeds, so the task itself does all that follows from the success; what
 * it returns only closes this very opening of the popup, or leaves the page once it is on top.
 */
export function useSave<A extends unknown[], R extends Outcome>(
  task: (...args: A) => R | Promise<R>,
  ...[options]: Ends<R, [options?: SaveOptions]>
) {
  return useSaver(task, options as SaveOptions | undefined)
}

function useSaver<A extends unknown[]>(
  task: (...args: A) => unknown,
  { pause = 0, visible, isOpen: staysOpen }: SaveOptions = {},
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

  /** A saved page stays locked until it is gone, or somebody comes back to it. */
  async function leavePage({ go, tell }: Next, release: () => void) {
    const top = pageStack().at(-1)
    const leave = async () => {
      onNextShow = release
      try {
        await go()
      } finally {
        // The next page has not opened.
        if (pageStack().at(-1)?.id === pageId) release()
      }
    }
    // Outside the page host there are no pages.
    if (!top || top.id === pageId) await leave()
    else onNextShow = leave
    tell()
  }

  async function follow(
    next: Next,
    { hold, isPopup, isLeft, isBusyElsewhere, release }: ReturnType<typeof begin>,
  ) {
    const { ends, go, tell } = next
    // A popup that is closed early still ends its page.
    const endsPage = isPopup && ends === 'page'
    const isOver = () => isLeft() && !endsPage
    const isDropped = ends === 'nothing' || isOver() || (isLeft() && isBusyElsewhere())
    const page = endsPage && !isDropped ? pageForm(pageId)?.hold() : undefined
    page?.settle()
    if (pause && !isDropped) await promiseTimeout(pause)
    if (isDropped || isOver()) {
      release()
      return tell()
    }
    if (isPopup && !isLeft()) {
      if (visible) visible.value = false
      else hold!.close()
    }
    if (ends === 'page')
      return leavePage(next, () => {
        page?.release()
        release()
      })
    release()
    await go()
  }

  function begin() {
    const hadInput = pageForm(pageId)?.wouldAsk()
    const hold = newestForm(pageId)?.hold({ isOpen: staysOpen })
    const own = (running.value = { hold })
    let isOpen = true
    if (visible) watch(visible, () => (isOpen = false), { flush: 'sync', once: true })
    return {
      hold,
      isPopup: !!visible || !!hold?.isPopup,
      isLeft: () => !isOpen || (hold ? !hold.isCurrent() : isGone),
      /** After closing the popup that saves, the user has begun something else on its page. */
      isBusyElsewhere: () => newestForm(pageId)?.isPopup || (!hadInput && pageForm(pageId)?.wouldAsk()),
      release() {
        hold?.release()
        if (running.value === own) running.value = undefined
      },
    }
  }

  /** Resolves to whether it was saved. Taps while it runs are dropped. */
  async function save(...args: A): Promise<boolean> {
    if (busy.value) return false
    const end = noteSave()
    running.value = {}
    // Some fields report their value only when they lose the focus.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    // A question or picker that this very tap has answered closes first; it may do so after telling us.
    await Promise.resolve()
    await nextTick()
    const current = begin()
    const lockAgain = keepWayOut()
    let next: unknown
    // A form that stays open is free again before it reads anew what it shows. A page that is done closes without it.
    return withReread(async () => {
      try {
        const outcome = await task(...args)
        next = outcome === true ? (current.isPopup ? closed : pageDone()) : outcome
      } catch (error) {
        reportError('save', error)
      }
      lockAgain()
      // A callback's own result may come through; it says nothing.
      const isSaved = next instanceof Next
      if (isSaved) current.hold?.settle()
      else current.release()
      end()
      if (isSaved) await follow(next as Next, current)
      return isSaved
    })
  }
  return { save, busy }
}

/**
 * For everything else that saves: what one tap changes, or what goes on after a form has closed. The page stays usable.
 * Another project or account is opened only after the task, so that none of its requests ends up there.
 */
export async function saveWithoutForm<T>(task: () => T | Promise<T>): Promise<T> {
  const end = noteSave()
  try {
    return await withReread(task)
  } finally {
    end()
  }
}

/**
 * A popup that edits one record. The task receives the record that the popup was opened with, whatever the page shows
 * by then.
 */
export function useEditor<T, A extends unknown[], R extends Outcome>(
  task: (record: T, ...input: A) => R | Promise<R>,
  ..._: Ends<R, []>
) {
  const pageId = getCurrentInstance() ? usePage().entry.id : 0
  const visible = ref(false)
  const record = shallowRef<T>()
  const latest = useLatest()
  const { save, busy } = useSaver(task, { visible })

  /** A record that has yet to load opens nothing when the user has moved on by then. */
  async function open(next: T | Promise<T>) {
    const isLatest = latest.begin()
    if (next instanceof Promise) {
      const isStillThere = newestForm(pageId)?.opening()
      next = await next
      if (!isLatest() || isStillThere?.() === false) return
    }
    record.value = next
    visible.value = true
  }
  return reactive({ visible, record, busy, open, save: (...input: A) => save(record.value as T, ...input) })
}
