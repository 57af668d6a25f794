/*
 * Checks that a role check does not overwrite what the user did while it was under way. Showing
 * the app sends the check, the test changes the stored session while the answer is held back, and
 * only then lets the answer arrive. `checkRoleInfo` compares the session user before and after,
 * and must drop the stale answer.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { installStandalone } from './launch'
import { getAuthConfig, saveAuthConfig, type SessionUser } from './utils/storage'

const restores: (() => void)[] = []
afterEach(() => restores.splice(0).forEach(restore => restore()))

const sessionOf = (currentEstateId: string) => ({
  user: { currentRoleType: 'project', currentEstateId } as SessionUser,
  menu: [{ pagePath: '/vorenza/qv-base/pages/mine/index', visible: true }],
})

it.each([
  ['keeps the project that is chosen', () => saveAuthConfig(sessionOf('2')), '2'],
  ['stays signed out', () => storage.clear(), undefined],
])('%s while the role is still being checked', async (_, change, estateId) => {
  // Both are filled in later: `show` when the app hook is registered, `answer` when the request
  // arrives.
  let show = () => {}
  let answer = () => {}
  const relaunch = vi.fn(async () => ({ ok: true }))
  const backend = useBackend({
    'GET /auth/v6/check-role': () => new Promise(done => (answer = () => done({ data: sessionOf('1') }))),
  })
  restores.push(
    backend.end,
    standIn('app', { onAppLaunch() {}, onAppHide() {}, onAppShow: (hook: () => void) => (show = hook) }),
    standIn('pages', { relaunch }),
  )
  saveAuthConfig(sessionOf('1'))
  await installStandalone()
  show()
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  change()
  answer()
  // A full timer turn lets the rest of the check run; without it the assertions could pass too
  // early.
  await new Promise(done => setTimeout(done))
  expect(getAuthConfig().user?.currentEstateId).toBe(estateId)
  expect(relaunch).not.toHaveBeenCalled()
})
