/*
 * Mounts two components that search for people, against a stubbed backend that finds nobody, and
 * checks when they say so. Typing alone must not claim that a person was not found; only a
 * submitted search may, and changing the name takes the message back.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import AddGroupChatPop from '@/pages/message/components/AddGroupChatPop.vue'
import SearchAddress from './SearchAddress.vue'

it.each([
  ['the address book', SearchAddress],
  ['the choice of group members', AddGroupChatPop],
])('%s says that nobody was found only after a search for that name', async (_, component) => {
  const backend = useBackend({
    'GET /saas/contacts/org/staff-tree': { data: { id: '0', type: 'org', subNodes: [{ id: '1' }] } },
    'GET /saas/contacts/search': { data: { users: [] } },
  })
  // Registered before the first assertion, so the stub is removed even if the test fails.
  onTestFinished(backend.end)
  const { root } = mount(component as typeof SearchAddress, { show: true })
  const field = await vi.waitFor(() => {
    // Waits until one of these elements shows before typing, as the first view is filled
    // asynchronously.
    expect(root.querySelector('.caption, .no-data, [role="status"], nav')).toBeTruthy()
    return root.querySelector('input')!
  })
  const says = (text: string) => vi.waitFor(() => expect(root.textContent).toContain(text))
  await typeInto(field, '许诺')
  await says('暂无数据')
  expect(root.textContent).not.toContain('没有找到')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await says('没有找到联系人')
  await typeInto(field, '许诺一')
  // Checked at once after typing: the message belonged to the former name.
  expect(root.textContent).not.toContain('没有找到')
})
