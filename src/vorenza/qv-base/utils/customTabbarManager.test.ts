/*
 * Checks by which move the manager reaches a tab from different page stacks, written from the
 * bottom page to the top one. The mocked page host takes its stack from `host.routes` and notes
 * each move in `host.moves` without making it.
 */
import { expect, it, vi } from 'vitest'
import { CustomTabbarManager } from './customTabbarManager'

/**
 * The mock factory is hoisted above the imports, so what it uses has to be hoisted with it.
 */
const host = vi.hoisted(() => ({ routes: [] as string[], moves: [] as string[] }))
vi.mock('@/platform/pages', () => {
  const move = (name: string) => async (to: unknown) => (host.moves.push(`${name} ${to}`), { ok: true })
  return {
    pageStack: () => host.routes.map(route => ({ route })),
    goBack: move('back'),
    relaunch: move('relaunch'),
    replacePage: move('replace'),
  }
})

it.each([
  ['b', false, []],
  ['b', true, ['relaunch /b']],
  ['b x x', false, ['back 2']],
  ['a', false, ['replace /b']],
  ['a x', false, ['relaunch /b']],
  ['x x x x a', false, ['replace /b']],
  ['x x x x x a', false, ['relaunch /b']],
])('from the stack "%s" (force: %s) reaches the second visible tab by %j', async (stack, force, moves) => {
  Object.assign(host, { routes: stack.split(' '), moves: [] })
  const manager = new CustomTabbarManager()
  manager.setTabbar([{ pagePath: '/a' }, { pagePath: '/hidden', visible: false }, { pagePath: '/b' }])
  // Position 1 is `/b`, because the hidden tab is not counted.
  await manager.switchTab(1, force)
  expect(host.moves).toEqual(moves)
  expect(manager.getState().currentIndex).toBe(1)
})
