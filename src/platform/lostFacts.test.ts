/** A browser that is killed loses the last minute of its storage, but not its files. */
import { beforeEach, expect, it, vi } from 'vitest'

/**
 * One blob serves all paths: a write to any path replaces it, and a read returns it unless the
 * path is `missing`.
 */
let file: Blob | undefined
let missing = ''
vi.mock('./files/store', () => ({
  store: {
    read: async (path: string) => (path !== missing && file) || Promise.reject(new Error('missing')),
    write: async (_: string, data: Blob) => (file = data),
  },
}))

/**
 * A timer fires after the promise callbacks already queued, so a mocked write begun by `set` has
 * run by then.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))
async function start() {
  // A fresh import evaluates the storage module again. Its memory is gone while `localStorage` and
  // `file` stay, as after a restart.
  vi.resetModules()
  const { phoneFacts, factsRestored } = await import('./storage')
  await factsRestored
  return phoneFacts
}
beforeEach(() => {
  file = undefined
  missing = ''
  localStorage.clear()
})

it('knows after a kill what the phone has noted and what it has forgotten since', async () => {
  const facts = await start()
  facts.set('deviceId', 'abc')
  facts.set('recording', 'old')
  await settle()
  // This copy lacks the two changes below. Putting it back later leaves `file` as the only place
  // that knows them.
  const written = { ...localStorage }
  facts.set('recording', undefined)
  facts.set('takes', ['new'])
  await settle()
  localStorage.clear()
  Object.assign(localStorage, written)

  const restored = await start()
  expect(['deviceId', 'recording', 'takes'].map(restored.get)).toEqual(['abc', undefined, ['new']])
})

it('keeps what was written last when there was no room for the file', async () => {
  const facts = await start()
  facts.set('takes', ['sent'])
  await settle()
  const before = file
  facts.set('takes', undefined)
  await settle()
  // Undoes the second write to the file, so only `localStorage` knows of the removal and must win.
  file = before
  expect((await start()).get('takes')).toBeUndefined()
})

it.each([
  ['what an earlier version has noted', { 'phone:count': '3', 'phone:takes': '"kept"' }, 'kept'],
  ['nothing from a document of that name', { 'phone:takes': '"foreign"' }, undefined],
])('restores %s', async (_case, copy, expected) => {
  // Reading this path fails, so the copy has to come from another one. The row without
  // `phone:count` must restore nothing.
  missing = '_doc/phone/facts.json'
  file = new Blob([JSON.stringify({ ...copy, 'app:token': '"foreign"' })])
  expect((await start()).get('takes')).toBe(expected)
  expect(localStorage.getItem('app:token')).toBeNull()
})
