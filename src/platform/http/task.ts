import { PhoneError } from '../phone'

export type Task<T> = Promise<T> & { abort(): void }

let isReached = true
/** False after a request without an answer, until another one is answered, whatever the phone says of its network. */
export const isServerReached = () => isReached && navigator.onLine

/** The login page of a hotspot, which answers in place of every server. */
function isLoginPage(answer: unknown) {
  const { status, header } = (answer ?? {}) as { status?: number; header?: Record<string, string> }
  const isPage = ([name, value]: string[]) => /^content-type$/i.test(name) && value.includes('text/html')
  return status === 200 && Object.entries(header ?? {}).some(isPage)
}

function noteFailure(thrown: unknown) {
  if (thrown instanceof PhoneError && ['offline', 'timeout'].includes(thrown.reason)) isReached = false
}

/** Ends at once when aborted or too late, whoever does the work and whether it listens or not. */
export function startTask<T>(work: (signal: AbortSignal) => Promise<T>, timeout?: number): Task<T> {
  const control = new AbortController()
  const ended = new Promise<never>((_, reject) =>
    control.signal.addEventListener('abort', () => reject(control.signal.reason)),
  )
  const timer = timeout
    ? setTimeout(() => control.abort(new PhoneError('timeout', 'request:fail timeout')), timeout)
    : undefined
  const result = Promise.race([work(control.signal), ended]).finally(() => clearTimeout(timer))
  result.then(answer => (isReached = !isLoginPage(answer)), noteFailure)
  return Object.assign(result, {
    abort: () => control.abort(new PhoneError('cancelled', 'request:fail abort')),
  })
}
