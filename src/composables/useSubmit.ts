import { ref, type Ref } from 'vue'
import { reportError } from '@/platform/log'
import { withReread } from './useReread'

/**
 * A busy button for what saves nothing entered; `useSave` is for the rest. Taps while the task runs are dropped. A
 * failure is only logged, as the HTTP layer has already shown it.
 */
export const useSubmit = <A extends unknown[], R>(task: (...args: A) => R | Promise<R>) =>
  submitter(task, () => undefined)

/**
 * `useSubmit` for the rows of a list: only taps on a row whose own task runs are dropped. `key` names the row's id, as
 * a reload replaces the records; without it the first argument is the id.
 */
export const useRowSubmit = <Row, A extends unknown[], R>(
  task: (row: Row, ...more: A) => R | Promise<R>,
  key?: keyof Row,
) => submitter(task, (row: Row, ..._more: A) => (key ? row[key] : row))

function submitter<A extends unknown[], R>(
  task: (...args: A) => R | Promise<R>,
  idOf: (...args: A) => unknown,
) {
  const running = new Set<unknown>()
  const busy = ref(false)
  /** Resolves to undefined when the tap was dropped or the task failed. */
  async function submit(...args: A): Promise<R | undefined> {
    const id = idOf(...args)
    if (running.has(id)) return
    running.add(id)
    busy.value = true
    try {
      return await withReread(() => task(...args))
    } catch (error) {
      reportError('submission', error)
    } finally {
      running.delete(id)
      busy.value = running.size > 0
    }
  }
  return { submit, busy: busy as Readonly<Ref<boolean>> }
}
