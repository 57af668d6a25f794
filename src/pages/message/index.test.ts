import { expect, it, onTestFinished, vi } from 'vitest'
import { Fragment, h } from 'vue'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { im } from '@/qv-base/utils/tim'
import MessageList from './index.page.vue'

vi.mock('@/components/page/WindowedRows.vue', () => ({
  default: {
    props: ['rows', 'keyOf'],
    setup:
      (props: any, { slots }: any) =>
      () =>
        props.rows.map((item: object) => h(Fragment, { key: props.keyOf(item) }, slots.default({ item }))),
  },
}))

it('opens no chat that a new message has put under the finger', async () => {
  onTestFinished(useBackend().end)
  const opened: string[] = []
  onTestFinished(standIn('pages', { openPage: async (url: string) => (opened.push(url), { ok: true }) }))
  const chats = ['许诺', '沈岚'].map((name, at) => ({
    type: 'C2C',
    conversationID: `C2C${at}`,
    userProfile: { userID: `${at}`, name },
  }))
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
  list([...chats].reverse())
  events.emit('CONVERSATION_LIST_UPDATED', { name: 'CONVERSATION_LIST_UPDATED', data: {} })
  await expect.poll(() => rows()[0].textContent).toContain('沈岚')
  rows()[0].click()
  expect(opened).toEqual([])
  press(rows()[0])
  rows()[0].click()
  expect(opened).toHaveLength(1)
})
