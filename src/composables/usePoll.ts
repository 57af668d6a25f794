import { onScopeDispose, watch } from 'vue'
import { isAppShown } from '@/platform/app'
import { reportError } from '@/platform/log'
import { usePage } from '@/platform/pages'
import { isRefusal } from '@/qv-base/http/failure'

export interface PollOptions {
  /** `start` runs the task at once, not only after the first `ms`. */
  immediate?: boolean
  /** Keeps polling while another page covers this one. */
  background?: boolean
  /** Called when the task throws a refusal, which then ends the polling. Without it the polling goes on. */
  onRefused?(thrown: unknown): unknown
}

/**
 * Repeats a task until it returns false, `stop` is called or the page is gone. The next run begins `ms` after the
 * last has ended, so that runs never overlap. It pauses while the page is hidden; a run that was due
 * meanwhile starts on return. A failure is only logged and doesn't end the polling (see `onRefused`), so a task must
 * not pass on the `false` that `refresh` of a list or record returns after a failure.
 */
export function usePoll(task: () => unknown, ms: number, options: PollOptions = {}) {
  const { shown } = usePage()
  let timer: ReturnType<typeof setTimeout> | undefined
  let round: object | undefined
  let running = false
  let due = 0

  function wait(delay: number) {
    clearTimeout(timer)
    due = Date.now() + delay
    timer = setTimeout(run, delay)
  }

  async function run() {
    if (options.background ? !isAppShown() : !shown.value) {
      // A covered page gets no show event when the app returns to the foreground.
      if (options.background) timer = setTimeout(run, ms)
      return
    }
    const own = round
    running = true
    let answer: unknown
    try {
      answer = await task()
    } catch (error) {
      reportError('poll', error)
      if (own === round && options.onRefused && isRefusal(error)) {
        stop()
        return void options.onRefused(error)
      }
    }
    if (own !== round) return
    running = false
    if (answer === false) stop()
    else wait(ms)
  }

  function start() {
    stop()
    round = {}
    if (options.immediate) void run()
    else wait(ms)
  }

  function stop() {
    round = undefined
    running = false
    clearTimeout(timer)
  }

  watch(shown, now => {
    if (now && round && !running) wait(Math.max(0, due - Date.now()))
  })
  onScopeDispose(stop)
  return { start, stop }
}
