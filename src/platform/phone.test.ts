import { afterEach, describe, expect, it } from 'vitest'
import { asPhoneError, facility, PhoneError, simulate, standIn, watchCalls } from './phone'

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

  it('is simulated only where the browser lacks it, whether it throws or rejects', async () => {
    const lacks = facility('lacks', {
      later: lacking,
      now(): string {
        throw new PhoneError('notAvailable', 'no such thing')
      },
      denied: () => Promise.reject(new PhoneError('denied', 'no')),
    })
    await expect(lacks.later()).rejects.toMatchObject({ reason: 'notAvailable' })
    simulate('lacks', { later: async () => 1, now: () => 'simulated', denied: async () => 2 })
    expect(await lacks.later()).toBe(1)
    expect(lacks.now()).toBe('simulated')
    await expect(lacks.denied()).rejects.toMatchObject({ reason: 'denied' })
  })

  it('rejects with the errors of this layer, whatever the browser threw', async () => {
    const { open } = facility('throws', { open: (thrown: unknown) => Promise.reject(thrown) })
    await expect(open(new DOMException('no', 'NotAllowedError'))).rejects.toMatchObject({
      reason: 'denied',
      code: 0,
      errMsg: 'no',
    })
    expect(asPhoneError(undefined)).toMatchObject({ reason: 'failed' })
  })

  it('keeps getters and `this`, and lets a watcher answer', () => {
    const counter = facility('counter', {
      count: 0,
      get double(): number {
        return this.count * 2
      },
      add() {
        return ++this.count
      },
    })
    const { add } = counter
    add()
    expect([counter.count, counter.double]).toEqual([1, 2])
    watchCalls((call, args, go) => (call === 'counter.add' && args.length === 0 ? 7 : go()))
    expect(add()).toBe(7)
    expect(counter.count).toBe(1)
  })
})
