/*
 * Checks that the popup for a new group chat copes with a creation whose answer was lost. The chat
 * service is replaced by a small server that keeps its groups in an array, and creating a group
 * and listing conversations both work on that array. The tests tap names and buttons by their text
 * and look at what the popup submits.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { im } from '@/qv-base/utils/tim'
import AddGroupChatPop from './components/AddGroupChatPop.vue'

// Renders every row through the slot, with no scrolling around it.
vi.mock('@/components/chat/ScrollRows.vue', () => ({
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(row => slots.default({ row })),
}))
afterEach(() => vi.restoreAllMocks())

const people = ['许诺', '沈岚'].map((name, at) => ({
  id: `${at + 1}`,
  type: 'user',
  user: { id: `${at + 1}`, name, imAccId: `im${at + 1}` },
}))

/** Each new group is made, but nobody hears of the first one. */
function openPopup() {
  const backend = useBackend({
    'GET /saas/contacts/org/staff-tree': { data: { id: '0', type: 'org', subNodes: people } },
  })
  onTestFinished(backend.end)
  const groups = [{ groupID: 'g0', name: '' }]
  // While false, the conversation list fails too, so the popup cannot find out whether its group
  // was made.
  const server = { isReachable: true }
  vi.spyOn(im, 'getConversationList').mockImplementation(async () => {
    const conversationList = groups.map(groupProfile => ({ type: 'GROUP', groupProfile }))
    return (server.isReachable ? { code: 0, data: { conversationList } } : { code: -1 }) as never
  })
  const create = vi.spyOn(im, 'createGroup').mockImplementation(async ({ name }) => {
    const group = { groupID: `g${groups.length}`, name }
    groups.push(group)
    // g0 is there from the start. The first creation makes g1, two groups in all, and reports an
    // error; the second makes g2, the third group, and succeeds.
    return (groups.length > 2 ? { code: 0, data: { group } } : { code: -1, msg: '网络错误' }) as never
  })
  const submitted: unknown[] = []
  const { tap } = mount(AddGroupChatPop, { show: true, onSubmit: (one: unknown) => submitted.push(one) })
  return { server, create, submitted, tap, toasts: backend.toasts }
}

it('opens the group that was made without an answer, in place of a second one', async () => {
  const { create, submitted, tap } = openPopup()
  await tap('许诺')
  await tap('创建')
  await vi.waitFor(() => expect(submitted).toMatchObject([{ group: { groupID: 'g1' } }]))
  expect(create).toHaveBeenCalledTimes(1)
})

it('makes another group when other people are chosen after a lost answer', async () => {
  const { server, create, submitted, tap, toasts } = openPopup()
  await tap('许诺')
  server.isReachable = false
  await tap('创建')
  await vi.waitFor(() => expect(toasts).toEqual(['网络错误']))
  server.isReachable = true
  // A second tap takes the first person out again, so only the other one is left for the new
  // group.
  await tap('许诺')
  await tap('沈岚')
  await tap('创建')
  await vi.waitFor(() => expect(submitted).toMatchObject([{ group: { groupID: 'g2' } }]))
  // Reusing g1 here would open a chat with the wrong person.
  expect(create.mock.lastCall![0].memberList).toMatchObject([{ userID: 'im2' }])
})
