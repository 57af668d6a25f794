/*
 * Submits one phone number, types another while the request is still open, and checks that the
 * confirmation shows the last digits of the first. The faked answer waits until the test calls
 * `arrive`.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import SendCode from './index.page.vue'

it('names the number that the code went to, whatever was typed meanwhile', async () => {
  let arrive: (() => void) | undefined
  answerWith({ '': () => new Promise<null>(done => (arrive = () => done(null))) })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root } = mount(SendCode)
  const field = root.querySelector('input')
  await typeInto(field, '13800000001')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  // `arrive` is set once the request is out, so the second number cannot be the one that was sent.
  await vi.waitFor(() => expect(arrive).toBeTruthy())
  await typeInto(field, '13800000002')
  arrive!()
  await vi.waitFor(() => expect(root.textContent).toContain('验证码发送至'))
  expect(root.textContent).toContain('0001')
})
