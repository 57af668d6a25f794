/** Time that passes only when a trial lets it; work that waits for nothing else runs in between. */
export class TrialClock {
  time = 1_760_000_000_000
  /** How wrong the phone's clock is. */
  drift = 0
  private timers = new Map<number, { at: number; work: () => void }>()
  private count = 0
  private happened = 0

  now = () => this.time + this.drift
  setTimeout = (work: () => void, ms: number) => {
    this.timers.set(++this.count, { at: this.time + Math.max(0, ms), work })
    return this.count
  }
  clearTimeout = (timer: unknown) => void this.timers.delete(timer as number)

  private next() {
    let first: [number, { at: number; work: () => void }] | undefined
    for (const entry of this.timers) if (!first || entry[1].at < first[1].at) first = entry
    return first
  }

  /** Until nothing happens any more before that time; or only the next few things that happen. */
  async pass(ms: number, steps = Infinity) {
    const end = this.time + ms
    await settle()
    for (let step = 0; step < steps; step++) {
      const next = this.next()
      if (!next || next[1].at > end) {
        this.time = end
        return
      }
      this.timers.delete(next[0])
      this.time = Math.max(this.time, next[1].at)
      next[1].work()
      if (++this.happened > 200_000) throw new Error('something never comes to rest')
      await settle()
    }
  }
}

const settle = () => new Promise<void>(done => setImmediate(done))

/** The same seed gives the same numbers. */
export function randomOf(seed: number) {
  let state = seed * 2654435761 + 1
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
  return {
    next,
    chance: (share: number) => next() < share,
    between: (from: number, to: number) => from + Math.floor(next() * (to - from + 1)),
    pick: <T>(list: readonly T[]) => list[Math.floor(next() * list.length)],
  }
}
export type Random = ReturnType<typeof randomOf>
