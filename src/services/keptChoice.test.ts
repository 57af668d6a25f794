/*
 * Keeps a choice, signs out and signs in again, once after an expired session and once by the
 * user's wish. Both sign-ins use the same user and project, so a missing choice can't come from a
 * different key.
 */
import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { setLoginInfoSync, setToken } from '@/qv-base/utils/store'
import { signOut } from '@/qv-base/utils/signOut'
import { keepChoice, keptChoice } from './keptChoice'

it.each([
  ['lets a tab go on after the session has expired', true, '待办提醒'],
  ['opens a tab afresh after the user has signed out', false, undefined],
])('%s', async (_, expired, kept) => {
  const backend = useBackend()
  const putBack = standIn('pages', { relaunch: async () => ({ ok: true }) })
  // Registered before the checks, so the cleanup also runs when one fails.
  onTestFinished(() => [backend.end, putBack].forEach(end => end()))
  const signIn = () => {
    setToken('T')
    setLoginInfoSync({ userinfo: { id: '1', phone: '138', name: '' }, tenant: { id: '11', name: '' } })
  }
  signIn()
  keepChoice('customers', '待办提醒')
  await signOut({ expired })
  signIn()
  expect(keptChoice('customers')).toBe(kept)
})
