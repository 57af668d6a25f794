/*
 * Steps in between the app and its platform functions. A call first meets any failure ordered for
 * it, is then logged if it leaves the app, and is finally answered by laidOver or the real
 * function, late if a delay is set. A failed call is therefore neither logged nor run.
 */
import { PhoneError, watchCalls } from '../phone'
import { laidOver } from './laidOver'
import { settings, takeFault } from './state'

export interface LoggedCall {
  call: string
  args: unknown[]
  at: number
}

/** What left the app. */
export const log: LoggedCall[] = []
const leaves = /^(?:share\.(?:share|copyText|openMiniProgram)|apps\.(?!isInstalled)|analytics\.)/
const longestLog = 1000

/** Their functions answer at once, so a failure is thrown and nothing can be late. */
const answersAtOnce = /^(?:storage|screen|dialogs|overlay|watermark|analytics|app)\.|^system\.systemInfo$/

const wait = (ms: number) => new Promise(done => setTimeout(done, ms))

export function watchPhone() {
  watchCalls((call, args, go) => {
    const fault = takeFault(call)
    if (fault) {
      const error = new PhoneError(fault.reason, fault.message, fault.code)
      if (answersAtOnce.test(call)) throw error
      return wait(settings.delays[call] ?? 0).then(() => Promise.reject(error))
    }
    if (leaves.test(call)) {
      log.push({ call, args, at: Date.now() })
      // Drops the oldest entry, so the log keeps the latest 1000.
      if (log.length > longestLog) log.shift()
    }
    const over = laidOver[call]
    // `go` is handed over uncalled: the entry decides whether the real function runs.
    const answer = () => (over ? over(go, ...args) : go())
    const delay = settings.delays[call]
    return delay && !answersAtOnce.test(call) ? wait(delay).then(answer) : answer()
  })
}
