/*
 * Checks the two ways a customer card can fail to load, told apart by the backend's answer: code
 * 500 offers a retry in place, code 400 with a missing customer offers the way back. Both tests
 * wait for the message, tap the card's button and look at what follows.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import CustomerContextCard from './CustomerContextCard.vue'

it('keeps its place after a failed request and loads again on a tap', async () => {
  const backend = useBackend({ 'GET /customer/customer/detail/7': { code: '500', msg: '客户服务繁忙' } })
  onTestFinished(backend.end)
  const { root } = mount(CustomerContextCard, { customerId: '7', showSwitch: true })
  await vi.waitFor(() => expect(root.textContent).toContain('客户服务繁忙，点击重试'))
  expect(root.textContent).toContain('切换至所有客户')

  // The answer is changed before the tap, so the second request is the one that succeeds.
  backend.answers['GET /customer/customer/detail/7'] = { data: { cusName: '林先生' } }
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(root.textContent).toContain('林先生'))
  expect(root.textContent).not.toContain('重试')
})

it('leads back from a customer who is gone', async () => {
  const goBack = vi.fn(async () => ({ ok: true }))
  const putBack = standIn('pages', { goBack })
  const backend = useBackend({ 'GET /customer/customer/detail/7': { code: '400', msg: '客户不存在' } })
  onTestFinished(() => {
    backend.end()
    putBack()
  })
  const { root } = mount(CustomerContextCard, { customerId: '7' })
  await vi.waitFor(() => expect(root.textContent).toContain('客户不存在，点击返回'))
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(goBack).toHaveBeenCalled())
  // A single request proves that this tap went back and did not load again.
  expect(backend.requests).toHaveLength(1)
})
