import { AsyncLocalStorage } from 'node:async_hooks'
import { keep } from './kept'

/** A delay or a failure that a person or a test has switched on. */
export interface Fault {
  /** A path as the service file writes it or as it is asked; a "*" at the end takes all that begin so. */
  path: string
  method?: string
  delay?: number
  /** HTTP status of the answer; 0 breaks the connection. */
  status?: number
  code?: string | number
  msg?: string
  /** The request is carried out, but its answer never arrives. */
  lost?: boolean
  /** Breaks an event stream off after this many events. */
  after?: number
  /**
   * ms that the work behind a stream rests after its first event: it then still runs when the user comes back or stops
   * it. Where `after` breaks the stream off, it rests there until the app has joined it again.
   */
  rest?: number
  /** Only requests of this session: tests that run side by side share the back end. */
  token?: string
  /** How many requests it meets; all when absent. */
  times?: number
}

export const faults = keep('faults', () => [] as Fault[])

/** The fault that the request being answered has met. */
export const faultMet = new AsyncLocalStorage<Fault | undefined>()

export function takeFault({ method, headers }: Request, paths: string[]): Fault | undefined {
  const fault = faults.find(
    ({ path, method: only, token, times }) =>
      times !== 0 &&
      (!only || only === method) &&
      (!token || token === headers.get('x-auth-token')) &&
      paths.some(asked => (path.endsWith('*') ? asked.startsWith(path.slice(0, -1)) : asked === path)),
  )
  if (fault?.times) fault.times--
  return fault
}

export const fails = (fault: Fault) =>
  fault.status !== undefined || fault.code !== undefined || fault.msg !== undefined

/** The stream's first events, and then a connection that breaks. */
export function breakOff({ body, status, headers }: Response, after: number, hangUp: () => void) {
  let left = after
  const events = new TransformStream({
    transform(event, controller) {
      if (left-- > 0) controller.enqueue(event)
      else hangUp()
    },
  })
  return new Response(body?.pipeThrough(events), { status, headers })
}
