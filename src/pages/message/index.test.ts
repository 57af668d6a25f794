/*
 * Mounts the message page on a mocked conversation list and checks two things: that a tap opens a
 * chat only if it began on that chat's row, and that colleagues with the same name are told apart
 * by their teams. The order of rows follows whatever the mocked `getConversationList` answers
 * last.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { Fragment, h } from 'vue'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { im } from '@/qv-base/utils/tim'
import MessageList from './index.page.vue'

// Renders all rows without windowing. The keys matter: when the order changes, Vue moves the
// existing row elements instead of writing new content into them.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  default: {
    props: ['rows', 'keyOf'],
    setup:
      (props: any, { slots }: any) =>
      () =>
        props.rows.map((item: object) => h(Fragment, { key: props.keyOf(item) }, slots.default({ item }))),
  },
}))

/**
 * User and conversation ids are the positions in the list, so the first chat belongs to account 0.
 */
const chatsWith = (...names: string[]) =>
  names.map((name, at) => ({
    type: 'C2C',
    conversationID: `C2C${at}`,
    userProfile: { userID: `${at}`, name },
  }))

it('opens no chat that a new message has put under the finger', async () => {
  onTestFinished(useBackend().end)
  const opened: string[] = []
  // Records the pages that would be opened.
  onTestFinished(standIn('pages', { openPage: async (url: string) => (opened.push(url), { ok: true }) }))
  const chats = chatsWith('许诺', '沈岚')
  const answer = vi.spyOn(im, 'getConversationList')
  const list = (conversationList: object[]) =>
    answer.mockResolvedValue({ code: 0, data: { conversationList } } as never)
  list(chats)
  const { root } = mount(MessageList)
  const rows = () => [...root.querySelectorAll<HTMLElement>('.message-cell')]
  await expect
    .poll(() => rows().map(row => row.querySelector('.ellipsis')!.textContent))
    .toEqual(['许诺', '沈岚'])

  const press = (row: HTMLElement) =>
    row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true }))
  press(rows()[0])
  // The order turns round between press and click, so the row now on top is not the one that was
  // pressed.
  list([...chats].reverse())
  events.emit('CONVERSATION_LIST_UPDATED', { name: 'CONVERSATION_LIST_UPDATED', data: {} })
  await expect.poll(() => rows()[0].textContent).toContain('沈岚')
  // A click without a press on this row opens nothing; the press and click below open exactly one
  // chat.
  rows()[0].click()
  expect(opened).toEqual([])
  press(rows()[0])
  rows()[0].click()
  expect(opened).toHaveLength(1)
})

it('shows the teams of two colleagues with one name, and no toast when the address book fails', async () => {
  const tree = 'GET /saas/contacts/org/staff-tree'
  const backend = useBackend({ [tree]: { code: '500', msg: '忙' } })
  onTestFinished(backend.end)
  const conversationList = chatsWith('方小满', '方小满', '许诺')
  vi.spyOn(im, 'getConversationList').mockResolvedValue({ code: 0, data: { conversationList } } as never)
  const notes = (root: Element) =>
    [...root.querySelectorAll('.message-cell')].map(row => row.querySelector('small')?.textContent)
  mount(MessageList)
  // Waiting for the request makes sure that the failing address book was really asked before its
  // answer is replaced.
  await expect.poll(backend.paths).toContain(tree)

  // The user id differs from the chat account, 90 against 0, so a team is found only by way of the
  // account.
  const team = (name: string, imAccId: string) => ({
    type: 'org',
    org: { name },
    subNodes: [{ type: 'user', user: { id: `9${imAccId}`, name: '方小满', imAccId } }],
  })
  backend.answers[tree] = { data: { type: 'org', subNodes: [team('一组', '0'), team('二组', '1')] } }
  const { root } = mount(MessageList)
  // The third name occurs once and needs no note.
  await expect.poll(() => notes(root)).toEqual(['一组', '二组', undefined])
  expect(backend.toasts).toEqual([])
})
