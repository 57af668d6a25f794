import { ref, type Ref } from 'vue'
import { reportError } from '@/platform/log'

export interface Submission<A extends unknown[], R> {
  /** Resolves to undefined when the tap was dropped or the task failed. */
  submit(...args: A): Promise<R | undefined>
  busy: Readonly<Ref<boolean>>
}

/**
 * A busy button: taps while the task runs are dropped. A failure is only logged, as the HTTP layer has
 * already shown it.
 * With `once`, for forms that close after saving, the task returns whether it saved; after true the button
 * stays locked, so a second tap can't submit again before the page closes.
 */
export function useSubmit<A extends unknown[]>(
  task: (...args: A) => boolean | Promise<boolean>,
  options: { once: true },
): Submission<A, boolean>
export function useSubmit<A extends unknown[], R>(
  task: (...args: A) => R | Promise<R>,
  options?: { once?: false },
): Submission<A, R>
export function useSubmit<A extends unknown[], R>(
  task: (...args: A) => R | Promise<R>,
  options: { once?: boolean } = {},
): Submission<A, R> {
  const busy = ref(false)
  async function submit(...args: A) {
    if (busy.value) return
    busy.value = true
    let done = false
    try {
      const answer = await task(...args)
      done = answer === true
      return answer
    } catch (error) {
      reportError('submission', error)
    } finally {
      busy.value = done && !!options.once
    }
  }
  return { submit, busy }
}
