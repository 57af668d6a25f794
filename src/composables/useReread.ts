/**
 * The server may have made a change although its answer got lost. So after such an action every page reads again what it
 * shows: the one on top at once, the others when they are shown. The same happens on a new day.
 */
import { useTimeoutFn } from '@vueuse/core'
import { getCurrentInstance, nextTick, onScopeDispose, shallowRef, watch } from 'vue'
import { useEvent } from '@/platform/events'
import { isServerAnswering } from '@/platform/http'
import { reportError } from '@/platform/log'
import { usePage } from '@/platform/pages'
import { canReachInternet } from '@/platform/system'
import { unsureChangeCount } from '@/qv-base/http/failure'
import { limitRequests } from '@/qv-base/sessionWork'
import { noteDay, today } from '@/utils/today'
import { newestForm, pageForm } from './forms'
import { popupsClosed } from './popupsClosed'

/** Replaced after every action. `unsure` counts the unanswered changes up to the last action that had one. */
const actions = shallowRef({ unsure: 0 })

/** Runs what the user asked for. `useSave` and `useSubmit` do this for their tasks. */
export async function withReread<T>(action: () => T | Promise<T>): Promise<T> {
  const before = unsureChangeCount()
  try {
    return await action()
  } finally {
    const now = unsureChangeCount()
    actions.value = { unsure: now > before ? now : actions.value.unsure }
  }
}

/** For the task of a confirmed question: 'unsure' when it has failed and a change of it got no answer. */
export async function carryOut(task: () => unknown): Promise<boolean | 'unsure'> {
  const before = unsureChangeCount()
  const isUnsure = () => unsureChangeCount() > before
  // The question can't be left meanwhile.
  const stopLimit = limitRequests()
  try {
    return (await withReread(task)) !== false || (isUnsure() && 'unsure')
  } catch (thrown) {
    if (isUnsure()) return 'unsure'
    throw thrown
  } finally {
    stopLimit()
  }
}

/** Puts a response on show. Returns false when the user has begun to enter something since it was requested. */
export type Apply = (fill: () => void) => boolean

/**
 * `read` loads again what a page or component shows. When it returns false, or while the page holds unsaved input, it
 * is called again after the next action, or when the page is next shown. `fillsForm`: the form may be in a popup.
 */
export function useReread(read: (apply: Apply) => unknown, fillsForm = false) {
  if (!getCurrentInstance()) return
  const { entry, shown } = usePage()
  const forms = () => [pageForm(entry.id), fillsForm ? newestForm(entry.id) : undefined]
  const hasInput = () => forms().some(form => form?.wouldAsk())
  function apply(fill: () => void) {
    if (hasInput()) return false
    fill()
    // A page's draft changes with its next render. What came from the server is no input.
    void nextTick(() => forms().forEach(form => form?.forget()))
    return true
  }
  const state = () => `${actions.value.unsure} ${today()}`
  let known = state()
  let isGone = false
  onScopeDispose(() => (isGone = true))
  const retry = useTimeoutFn(
    async (left: number) => {
      // Each failed read would show the network toast again.
      if (await canReachInternet()) void readAgain(left)
      else if (left) retry.start(left - 1)
    },
    5000,
    { immediate: false },
  )
  async function readAgain(retries = 3) {
    // After a sleep the midnight timer may be late. The page's periods must move before it reads.
    noteDay()
    const now = state()
    if (isGone || known === now || !shown.value) return
    if (hasInput()) {
      // The popup of the unanswered change may close without another action.
      if (newestForm(entry.id)?.isPopup) void popupsClosed(entry.id).then(() => readAgain())
      return
    }
    const before = known
    known = now
    try {
      if ((await read(apply)) === false) known = before
    } catch (thrown) {
      reportError('reading again', thrown)
      known = before
    }
    if (isServerAnswering()) return
    // Many reads handle a failure themselves and don't report it.
    known = before
    // A phone that wakes may have no network for some seconds, and reports neither that nor its return.
    if (retries && navigator.onLine) retry.start(retries - 1)
  }
  watch([actions, shown, today], () => void readAgain(), { flush: 'sync' })
  useEvent('networkBack', () => void readAgain())
}
