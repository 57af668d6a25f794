/*
 * Checks the app's values and the phone's facts both through `get` and as raw `localStorage`
 * entries. Fake timers make the delayed writes of `setSoon` countable.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { phoneFacts, replaceClearing, storage } from './storage'

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => {
  // Writes that wait live in the module, where `localStorage.clear()` does not reach them; they
  // would leak into the next test.
  storage.clear()
  vi.useRealTimers()
})

test('a value comes back as what it was', () => {
  // Strings that look like JSON are the hard cases: `'12'` must not come back as the number 12.
  for (const value of ['{"a":1}', '12', '', { a: [1, null] }, 0, false, null]) {
    storage.set('key', value)
    expect(storage.get('key')).toStrictEqual(value)
  }
  storage.set('key', undefined)
  expect(storage.keys()).toEqual([])
})

test('what changes all the time is asked for once a second and read at once', () => {
  let count = 0
  const value = vi.fn(() => ({ count }))
  // Thirty rounds of 100 ms make 3000 ms. The first call starts a timer of 1000 ms and later calls
  // join it, so the function is asked at 1000, 2000 and 3000 ms.
  for (; count < 30; count++) {
    storage.setSoon('progress', value)
    vi.advanceTimersByTime(100)
  }
  expect(value).toHaveBeenCalledTimes(3)
  storage.setSoon('progress', value)
  // Reading asks the waiting function directly, so it gives 30 before anything is written.
  expect(storage.get('progress')).toEqual({ count: 30 })
  storage.flush()
  expect(Object.values({ ...localStorage })).toEqual(['{"count":30}'])
})

test('hiding the app writes what waits', () => {
  storage.setSoon('tasks', () => [1])
  dispatchEvent(new Event('pagehide'))
  expect(Object.values({ ...localStorage })).toEqual(['[1]'])
})

test.each([
  ['clear', () => storage.clear()],
  ['remove', () => storage.remove('user')],
  ['set', () => storage.set('user', 'new')],
])('%s drops the write that waits', (name, act) => {
  storage.setSoon('user', () => 'old')
  expect(storage.keys()).toEqual(['user'])
  act()
  // Long enough for the timer to fire, which would bring `old` back if its write still waited.
  vi.advanceTimersByTime(5000)
  expect(storage.get('user')).toBe(name === 'set' ? 'new' : undefined)
})

test('a clearing that keeps something holds for everybody, and the phone itself is never cleared', async () => {
  phoneFacts.set('deviceId', 'abc')
  // `keys()` also lists values that wait, so `late` is removed before it was ever stored.
  const keepAccount = () => storage.keys().forEach(key => key === 'account' || storage.remove(key))
  replaceClearing({ clear: keepAccount, clearAsync: async () => keepAccount() })
  for (const clear of [() => storage.clear(), () => storage.clearAsync()]) {
    storage.set('account', '138')
    storage.set('token', 'secret')
    storage.setSoon('late', () => 1)
    await clear()
    expect(storage.keys()).toEqual(['account'])
  }
  // Explicit `undefined` overwrites the replaced functions and brings the built-in clearing back;
  // leaving them out would keep the replacements.
  replaceClearing({ clear: undefined, clearAsync: undefined })
  storage.clear()
  expect(storage.keys()).toEqual([])
  expect(phoneFacts.get('deviceId')).toBe('abc')
})

test.each([
  ['value', storage],
  ['fact of the phone', phoneFacts],
])('a %s that finds no room holds all the same, and is stored once there is some', (_, place) => {
  place.set('token', 'old')
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  place.set('token', 'new')
  // This flush fails too, and the value must survive it to be written by the flush after
  // `mockRestore`.
  storage.flush()
  expect(place.get('token')).toBe('new')
  full.mockRestore()
  storage.flush()
  expect(Object.values({ ...localStorage })).toEqual(['"new"'])
})
