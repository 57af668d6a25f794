import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import CustomerContextCard from './CustomerContextCard.vue'

it('keeps its place after a failed request and loads again on a tap', async () => {
  const backend = useBackend({ 'GET /customer/customer/detail/7': { code: '500', msg: '客户服务繁忙' } })
  const root = document.createElement('div')
  const app = createApp(CustomerContextCard, { customerId: '7', showSwitch: true })
  app.mount(root)
  await vi.waitFor(() => expect(root.textContent).toContain('客户服务繁忙，点击重试'))
  expect(root.textContent).toContain('切换至所有客户')

  backend.answers['GET /customer/customer/detail/7'] = { data: { cusName: '林先生' } }
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(root.textContent).toContain('林先生'))
  expect(root.textContent).not.toContain('重试')
  app.unmount()
  backend.end()
})
