/** Runs `fn` at most once per window; without `trailing` it is a tap guard. */
export function throttle<A extends unknown[]>(
  fn: (...args: A) => unknown,
  wait = 0,
  { leading = true, trailing = true }: { leading?: boolean; trailing?: boolean } = {},
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let last = 0
  let latest: { self: unknown; args: A } | undefined

  const run = (time: number) => {
    const call = latest
    last = time
    timer = latest = undefined
    if (call) fn.apply(call.self, call.args)
  }

  return function (this: unknown, ...args: A): void {
    const now = Date.now()
    if (last === 0 && !leading) last = now
    const remaining = wait - (now - last)
    latest = { self: this, args }
    if (remaining <= 0 || remaining > wait) {
      clearTimeout(timer)
      run(now)
    } else if (!timer && trailing) {
      timer = setTimeout(() => run(leading ? Date.now() : 0), remaining)
    }
  }
}

/** `immediate`: the first call runs at once, later ones within `wait` are dropped and start it anew. */
export function debounce<A extends unknown[]>(fn: (...args: A) => unknown, wait = 0, immediate = false) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => {
    clearTimeout(timer)
    timer = undefined
  }
  const debounced = function (this: unknown, ...args: A): void {
    const isFirst = !timer
    cancel()
    timer = setTimeout(() => {
      timer = undefined
      if (!immediate) fn.apply(this, args)
    }, wait)
    if (immediate && isFirst) fn.apply(this, args)
  }
  return Object.assign(debounced, { cancel })
}
