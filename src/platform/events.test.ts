/*
 * Checks the bus through its public calls: order, one-time listeners, errors, and changes made
 * during a delivery. The tests share one answer event, whose listeners are all removed after each
 * test because the bus lives as long as the module.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { answerEvent, events } from './events'
import * as log from './log'

const test = answerEvent('test')

afterEach(() => events.off(test))

it('delivers at once, in the order of listening, and goes on after a listener that throws', () => {
  const heard: string[] = []
  const logged = vi.spyOn(log, 'reportError')
  events.on(test, () => {
    heard.push('a')
    throw new Error('broken')
  })
  events.once(test, text => heard.push(`once ${text}`))
  const stop = events.on(test, () => heard.push('c'))
  events.emit(test, 1)
  events.emit(test, 2)
  stop()
  events.emit(test, 3)
  expect(heard).toEqual(['a', 'once 1', 'c', 'a', 'c', 'a'])
  // The first listener throws at each of the three emits.
  expect(logged).toHaveBeenCalledTimes(3)
  logged.mockRestore()
})

it('takes effect within the same delivery: a listener taken away is not called, a new one waits', () => {
  const heard: string[] = []
  const last = () => heard.push('last')
  events.on(test, () => {
    events.off(test, last)
    // `add` stores a new array while `emit` still walks the old one, so this listener misses the
    // current delivery.
    events.on(test, () => heard.push('new'))
  })
  events.on(test, last)
  events.emit(test)
  expect(heard).toEqual([])
})

it('an answer never arrives as an event of the app, whatever its address names', () => {
  const heard = vi.fn()
  const stop = events.on('sessionExpired', heard)
  events.emit(answerEvent('sessionExpired'))
  stop()
  expect(heard).not.toHaveBeenCalled()
})
