/*
 * Submits a new password, leaves the page while the request is pending, and then lets it succeed.
 * The relaunch to the login must follow the answer even though the page is already unmounted.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { relaunch } from '@/platform/pages'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ChangePassword from './changePassword.page.vue'

// Replaces only `relaunch`; the page still needs the module's other exports.
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), relaunch: vi.fn() }))

it('has the user sign in again also after leaving before the answer', async () => {
  let answer = () => {}
  const sent = answerWith({ 'modify-password': () => new Promise<void>(done => (answer = done)) })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root, tap, unmount } = mount(ChangePassword)
  for (const [at, text] of ['Alt12345', 'Neu12345', 'Neu12345'].entries())
    await typeInto(root.querySelectorAll('input')[at], text)
  await tap('确认')
  // Makes sure the request is out before unmounting, and that `answer` is set.
  await vi.waitFor(() => expect(sent('modify-password')).toHaveLength(1))
  unmount()
  answer()
  await vi.waitFor(() => expect(relaunch).toHaveBeenCalledWith('/vorenza/qv-base/pages/login/index'))
})
