/*
 * Pins down who answers a call made through `facility`, what callers get when it fails, and that
 * plain properties and `this` survive the wrapping. Each test uses a module name of its own,
 * because what `simulate` registers stays for the whole run; the shell and the watcher are cleared
 * after each test.
 */
import { afterEach, describe, expect, it } from 'vitest'
import { facility, PhoneError, simulate, standIn, watchCalls } from './phone'

const lacking = () => Promise.reject(new PhoneError('notAvailable', 'no such thing'))
type Shell = { phoneShell?: Record<string, object> }

describe('a function of the phone', () => {
  afterEach(() => {
    delete (globalThis as Shell).phoneShell
    watchCalls(undefined)
  })

  it('is answered by the stand-in, the shell, the browser or the simulated phone, in this order', async () => {
    const { read } = facility('order', { read: async (_name: string) => 'browser' })
    simulate('order', { read: async () => 'simulated' })
    expect(await read('x')).toBe('browser')
    ;(globalThis as Shell).phoneShell = { order: { read: async (name: string) => `shell ${name}` } }
    expect(await read('x')).toBe('shell x')
    const putBack = standIn('order', { read: async () => 'stand-in' })
    expect(await read('x')).toBe('stand-in')
    putBack()
    expect(await read('x')).toBe('shell x')
  })

  it('can call the browser’s function from the shell’s', async () => {
    const { read } = facility('listening', { read: async (name: string) => `browser ${name}` })
    const heard: string[] = []
    const shell = {
      read(this: { read: typeof read }, name: string) {
        heard.push(name)
        // `this` is the object given to `facility`, not the one it returned; through the latter
        // the call would come back here without end.
        return this.read(name)
      },
    }
    ;(globalThis as Shell).phoneShell = { listening: shell }
    expect([await read('x'), heard]).toEqual(['browser x', ['x']])
  })

  it('is simulated only where the browser lacks it, whether it throws or rejects', async () => {
    const lacks = facility('lacks', {
      later: lacking,
      // Throws at once, while `later` rejects: the two take different paths to the simulated
      // phone.
      now(): string {
        throw new PhoneError('notAvailable', 'no such thing')
      },
      denied: () => Promise.reject(new PhoneError('denied', 'no')),
    })
    await expect(lacks.later()).rejects.toMatchObject({ reason: 'notAvailable' })
    simulate('lacks', { later: async () => 1, now: () => 'simulated', denied: async () => 2 })
    expect(await lacks.later()).toBe(1)
    expect(lacks.now()).toBe('simulated')
    // A real refusal stands, although the simulated phone offers an answer.
    await expect(lacks.denied()).rejects.toMatchObject({ reason: 'denied' })
  })

  // An `AbortError` carries the number 20, which must come out as 0, while a shell's own `BUSY` is
  // kept. Null fields fall back like absent ones, and a thrown string becomes the message.
  it.each([
    [new DOMException('no', 'NotAllowedError'), { reason: 'denied', code: 0, errMsg: 'no' }],
    [new DOMException('closed', 'AbortError'), { reason: 'cancelled', code: 0, errMsg: 'closed' }],
    [
      { reason: 'busy', code: 'BUSY', message: 'no' },
      { reason: 'busy', errorCode: 'BUSY', errMsg: 'no' },
    ],
    [
      { reason: null, code: null, message: null },
      { reason: 'failed', code: 0, errMsg: '' },
    ],
    ['no', { reason: 'failed', code: 0, errMsg: 'no' }],
    [undefined, { reason: 'failed', code: 0, errMsg: '' }],
  ])('rejects with an error of this layer where the browser or the shell threw %o', async (thrown, error) => {
    const { open } = facility('throws', { open: () => Promise.reject(thrown) })
    await expect(open()).rejects.toMatchObject(error)
  })

  it('keeps getters and `this`, and lets a watcher answer', () => {
    const counter = facility('counter', {
      count: 0,
      get double(): number {
        // `this` is the original object, so the getter sees the count that `add` has raised: 1
        // gives 2.
        return this.count * 2
      },
      add() {
        return ++this.count
      },
    })
    const { add } = counter
    add()
    expect([counter.count, counter.double]).toEqual([1, 2])
    // The watcher answers 7 without calling `go`, so `add` never runs and the count stays at 1.
    watchCalls((call, args, go) => (call === 'counter.add' && args.length === 0 ? 7 : go()))
    expect(add()).toBe(7)
    expect(counter.count).toBe(1)
  })
})
