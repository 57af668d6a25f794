/*
 * Chooses one of two consultants, then searches for the other, and expects the choice to survive
 * although its row has gone from the list.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import RedistributeCustomerPopup from './RedistributeCustomerPopup.vue'

it('names the consultant who gets the customer also when a search hides them', async () => {
  const backend = useBackend({
    'GET /customer/sevc/1/redistribute-targets': {
      data: ['韩知远', '方小满'].map((name, id) => ({ id: id + 1, name })),
    },
    'GET /customer/customer-collaborate/v2/project-member': { data: [] },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(RedistributeCustomerPopup, { vorId: '1', visible: true })
  await tap('韩知远')
  await typeInto(root.querySelector('input'), '方小满')
  // List and footer are read apart, because the chosen name must be missing from the first and
  // still stand in the second.
  const texts = ['.list', 'footer'].map(part => root.querySelector(part)!.textContent)
  expect(texts).toEqual([expect.not.stringContaining('韩知远'), expect.stringContaining('韩知远')])
})
