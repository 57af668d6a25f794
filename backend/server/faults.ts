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
  /** How many requests it meets; all when absent. */
  times?: number
}

export const faults = keep('faults', () => [] as Fault[])

export function takeFault(method: string, paths: string[]): Fault | undefined {
  const fault = faults.find(
    ({ path, method: only, times }) =>
      times !== 0 &&
      (!only || only === method) &&
      paths.some(asked => (path.endsWith('*') ? asked.startsWith(path.slice(0, -1)) : asked === path)),
  )
  if (fault?.times) fault.times--
  return fault
}

export const fails = (fault: Fault) =>
  fault.status !== undefined || fault.code !== undefined || fault.msg !== undefined
