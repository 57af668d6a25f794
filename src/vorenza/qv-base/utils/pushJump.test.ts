import { afterEach, beforeEach, expect, it } from 'vitest'
import { standIn } from '@/platform/phone'
import { handlePushClick, watchPushClick } from './pushJump'
import { saveAuthConfig, subAppSlots } from './storage'

let moves: string[]
let restore: () => void
beforeEach(() => {
  moves = []
  const move = (kind: string) => async (url: string) => (moves.push(`${kind} ${url}`), { ok: true })
  restore = standIn('pages', { openPage: move('open'), switchTab: move('tab') })
  saveAuthConfig({ menu: [{ pagePath: '/home', visible: true }, { pagePath: '/hidden' }] })
})
// Puts the real page moves back.
afterEach(() => restore())

it.each([
  ['/home', 'tab /home'],
  ['/hidden', 'open /hidden'],
])('holds a tapped push to %s until the tab bar is set, and opens it once', async (path, move) => {
  subAppSlots.tabbarReady = false
  await handlePushClick(path)
  expect(moves).toEqual([])
  await watchPushClick()
  // The second call must find no pending path.
  await watchPushClick()
  expect(moves).toEqual([move])
})
