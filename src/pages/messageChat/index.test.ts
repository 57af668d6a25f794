/*
 * Mounts the whole chat page with a simple message list and no composer, and spies on the chat
 * service. It covers the path from a tap on a failed message to the toast, and the reading of new
 * messages when a covered page is shown again. The profile and history spies have to be in place
 * before the page is mounted, as it loads from them.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { hidePage, showPage } from '@/platform/pages/stack'
import type { ImMessage } from '@/qv-base/utils/imRecords'
import { im } from '@/qv-base/utils/tim'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Chat from './index.page.vue'

// The composer plays no part in these tests, so it renders nothing.
vi.mock('./components/MessageComposer.vue', () => ({ default: () => null }))
vi.mock('./components/MessageList.vue', async () => {
  // `vi.mock` is hoisted above the imports, so the factory has to fetch `h` for itself.
  const { h } = await import('vue')
  const List = ({ messages }: { messages: ImMessage[] }, { emit }: any) =>
    messages.map(one => h('button', { onClick: () => emit('resend', one) }, one.payload.text))
  // A functional component declares its props and emits as properties of the function.
  return { default: Object.assign(List, { props: ['messages'], emits: ['resend'] }) }
})
// Otherwise the service spies of one test would still answer in the next.
afterEach(() => vi.restoreAllMocks())

it('says when a failed text can’t be sent again, and keeps it', async () => {
  const backend = useBackend()
  const failed = { ID: 'm1', type: 'TIMTextElem', status: 'fail', payload: { text: '钥匙还了' } }
  vi.spyOn(im, 'getUserProfile').mockResolvedValue({ code: 0, data: [{ nick: '沈岚' }] } as never)
  vi.spyOn(im, 'getMessageList').mockResolvedValue({ code: 0, data: { messageList: [failed] } } as never)
  vi.spyOn(im, 'setMessageRead').mockResolvedValue(undefined)
  // Without a newly created message there is nothing to send, so the resend fails at its first
  // step.
  vi.spyOn(im, 'createTextMessage').mockResolvedValue(undefined)
  onTestFinished(backend.end)
  const { root, tap } = mount(Chat, {}, '?chatId=im2')
  await tap('钥匙还了')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['消息发送失败，请稍后重试']))
  // Lets a pending render finish; a message that was taken out of the list would be gone by then.
  await nextTick()
  expect([...root.querySelectorAll('button')].map(one => one.textContent)).toContain('钥匙还了')
})

it('shows what was sent meanwhile from the same chat, opened above it by a push', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const written = (ID: string, text: string) => ({
    ID,
    type: 'TIMTextElem',
    status: 'success',
    payload: { text },
  })
  const messageList = [written('m1', '到了吗')]
  vi.spyOn(im, 'getUserProfile').mockResolvedValue({ code: 0, data: [{ nick: '沈岚' }] } as never)
  // Answers from the list as it is at each call. The copy keeps a page that was already handed out
  // from changing with the later push.
  vi.spyOn(im, 'getMessageList').mockImplementation(
    () => Promise.resolve({ code: 0, data: { messageList: [...messageList] } }) as never,
  )
  vi.spyOn(im, 'setMessageRead').mockResolvedValue(undefined)
  const { page, root } = mount(Chat, {}, '?chatId=im2')
  await vi.waitFor(() => expect(root.textContent).toContain('到了吗'))
  hidePage(page)
  // No event announces this message, so it can get into the chat only by a new read once the page
  // is shown.
  messageList.push(written('m2', '刚到'))
  showPage(page)
  await vi.waitFor(() => expect(root.textContent).toContain('刚到'))
})
