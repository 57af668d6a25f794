import { PhoneError } from '../phone'

export type Task<T> = Promise<T> & { abort(): void }

let server = ''
/** Names the app's own server. Others, such as that of the usage events, say nothing about the network. */
export const judgeNetworkBy = (address: string) => void (server = address)

let isAnswering = true
/** False after a request without an answer, until another one is answered, whatever the phone says of its network. */
export const isServerAnswering = () => isAnswering && navigator.onLine

/** The login page of a hotspot, which answers in place of every server. */
function isLoginPage(answer: unknown) {
  const { status, header } = (answer ?? {}) as { status?: number; header?: Record<string, string> }
  const isPage = ([name, value]: string[]) => /^content-type$/i.test(name) && value.includes('text/html')
  return status === 200 && Object.entries(header ?? {}).some(isPage)
}

const hasNoAnswer = (thrown: unknown) =>
  thrown instanceof PhoneError && ['offline', 'timeout'].includes(thrown.reason)

/** Ends at once when aborted or too late, whoever does the work and whether it listens or not. */
export function startTask<T>(
  { url, timeout }: { url: string; timeout?: number },
  work: (signal: AbortSignal) => Promise<T>,
): Task<T> {
  const control = new AbortController()
  const ended = new Promise<never>((_, reject) =>
    control.signal.addEventListener('abort', () => reject(control.signal.reason)),
  )
  const timer = timeout
    ? setTimeout(() => control.abort(new PhoneError('timeout', 'request:fail timeout')), timeout)
    : undefined
  const result = Promise.race([work(control.signal), ended]).finally(() => clearTimeout(timer))
  const isJudge = url.startsWith(server)
  result.then(
    answer => isJudge && (isAnswering = !isLoginPage(answer)),
    thrown => isJudge && hasNoAnswer(thrown) && (isAnswering = false),
  )
  return Object.assign(result, {
    abort: () => control.abort(new PhoneError('cancelled', 'request:fail abort')),
  })
}
