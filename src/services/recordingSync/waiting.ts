/** A promise that somebody else settles. One that fails unheard is no error. */
export interface Waiting<T = void> {
  promise: Promise<T>
  resolve(value: T): void
  reject(reason: unknown): void
}

export function waiting<T = void>(): Waiting<T> {
  let settle!: Omit<Waiting<T>, 'promise'>
  const promise = new Promise<T>((resolve, reject) => (settle = { resolve, reject }))
  promise.catch(() => {})
  return { promise, ...settle }
}

export interface Clock {
  now(): number
  setTimeout(work: () => void, ms: number): unknown
  clearTimeout(timer: unknown): void
}

export const sleep = (clock: Clock, ms: number) =>
  new Promise<void>(resolve => void clock.setTimeout(resolve, ms))

/** The outcome of `work`, or the failure when it takes longer. */
export function within<T>(clock: Clock, ms: number, work: Promise<T>, failure: () => unknown): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = clock.setTimeout(() => reject(failure()), ms)
    work.then(resolve, reject).finally(() => clock.clearTimeout(timer))
  })
}

/** One pass of the sync. Whatever it awaits, it awaits through `until`: a pass that was ended does nothing more. */
export class Run {
  private failure: { reason: unknown } | undefined
  private readonly pending = new Set<(reason: unknown) => void>()

  constructor(
    readonly trigger: string,
    readonly foregroundGeneration?: number,
  ) {}

  get hasEnded() {
    return !!this.failure
  }

  until<T>(work: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      if (this.failure) return reject(this.failure.reason)
      this.pending.add(reject)
      work.then(resolve, reject).finally(() => this.pending.delete(reject))
    })
  }

  end(reason: unknown) {
    this.failure ??= { reason }
    for (const reject of this.pending) reject(reason)
    this.pending.clear()
  }
}

/** Operations on the panel, one after another. */
export function operationQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return function enqueue<T>(operation: () => Promise<T>): Promise<T> {
    const done = last.then(operation, operation)
    last = done.catch(() => {})
    return done
  }
}
