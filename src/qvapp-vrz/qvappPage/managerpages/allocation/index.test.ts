/*
 * Checks that the allocation page treats an empty customer answer as a missing customer.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { subAppHttp } from '@/vorenza/qv-base/http'
import Allocation from './index.page.vue'

it('shows no nameless customer when the server answers with an empty record', async () => {
  answerWith({ '/get-team-people': { userSet: [{ saleId: 5, name: '林晓' }] } })
  vi.spyOn(subAppHttp, 'POST').mockResolvedValue({} as never)
  const { root } = mount(Allocation, {}, '?oppId=1&cusId=2')
  await vi.waitFor(() => expect(root.textContent).toContain('未获取到客户信息'))
  // The message alone would not do: an empty record could still draw a blank customer card beside
  // it.
  expect(root.querySelector('.customer')).toBeNull()
})
