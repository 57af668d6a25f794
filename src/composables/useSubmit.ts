import { ref, type Ref } from 'vue'
import { reportError } from '@/platform/log'

/**
 * A busy button for what saves nothing entered; `useSave` is for the rest. Taps while the task runs are dropped. A
 * failure is only logged, as the HTTP layer has already shown it.
 */
export function useSubmit<A extends unknown[], R>(task: (...args: A) => R | Promise<R>) {
  const busy = ref(false)
  /** Resolves to undefined when the tap was dropped or the task failed. */
  async function submit(...args: A): Promise<R | undefined> {
    if (busy.value) return
    busy.value = true
    try {
      return await task(...args)
    } catch (error) {
      reportError('submission', error)
    } finally {
      busy.value = false
    }
  }
  return { submit, busy: busy as Readonly<Ref<boolean>> }
}
