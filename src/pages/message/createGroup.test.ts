import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { im } from '@/qv-base/utils/tim'
import AddGroupChatPop from './components/AddGroupChatPop.vue'

vi.mock('@/components/chat/ScrollRows.vue', () => ({
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(row => slots.default({ row })),
}))
afterEach(() => vi.restoreAllMocks())

it('opens the group that was made without an answer, in place of a second one', async () => {
  const user = { id: '1', name: '许诺', imAccId: 'im1' }
  const backend = useBackend({
    'GET /saas/contacts/org/staff-tree': {
      data: { id: '0', type: 'org', subNodes: [{ id: '1', type: 'user', user }] },
    },
  })
  onTestFinished(backend.end)
  const groups = ['g0']
  const conversationOf = (groupID: string) => ({
    conversationID: `GROUP${groupID}`,
    type: 'GROUP',
    groupProfile: { groupID, name: '许诺的群聊' },
  })
  vi.spyOn(im, 'getConversationList').mockImplementation(
    async () => ({ code: 0, data: { conversationList: groups.map(conversationOf) } }) as never,
  )
  const create = vi.spyOn(im, 'createGroup').mockImplementation(async () => {
    groups.push(`g${groups.length}`)
    return { code: -1, msg: '网络错误', data: {} } as never
  })
  const submitted: unknown[] = []
  const { tap } = mount(AddGroupChatPop, { show: true, onSubmit: (one: unknown) => submitted.push(one) })
  await tap('许诺')
  await tap('创建')
  await vi.waitFor(() => expect(submitted).toMatchObject([{ group: { groupID: 'g1' } }]))
  expect(create).toHaveBeenCalledTimes(1)
})
