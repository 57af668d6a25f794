import { afterEach, expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { pageKey } from '@/platform/pages/hooks'
import { loadPage, makePage } from '@/platform/pages/stack'
import type { ImMessage } from '@/qv-base/utils/imRecords'
import { im } from '@/qv-base/utils/tim'
import { useBackend } from '@/qv-base/testing/backend'
import Chat from './index.page.vue'

vi.mock('./components/MessageComposer.vue', () => ({ default: () => null }))
vi.mock('./components/MessageList.vue', async () => {
  const { h } = await import('vue')
  const List = ({ messages }: { messages: ImMessage[] }, { emit }: any) =>
    messages.map(one => h('button', { onClick: () => emit('resend', one) }, one.payload.text))
  return { default: Object.assign(List, { props: ['messages'], emits: ['resend'] }) }
})
afterEach(() => vi.restoreAllMocks())

it('says when a failed text can’t be sent again, and keeps it', async () => {
  const backend = useBackend()
  const failed = { ID: 'm1', type: 'TIMTextElem', status: 'fail', payload: { text: '钥匙还了' } }
  vi.spyOn(im, 'getUserProfile').mockResolvedValue({ code: 0, data: [{ nick: '沈岚' }] } as never)
  vi.spyOn(im, 'getMessageList').mockResolvedValue({ code: 0, data: { messageList: [failed] } } as never)
  vi.spyOn(im, 'setMessageRead').mockResolvedValue(undefined)
  vi.spyOn(im, 'createTextMessage').mockResolvedValue(undefined)
  const page = makePage('/pages/messageChat/index?chatId=im2')
  const root = document.createElement('div')
  const app = createApp(Chat).provide(pageKey, page)
  app.mount(root)
  loadPage(page)
  const message = () => [...root.querySelectorAll('button')].find(one => one.textContent === '钥匙还了')
  await vi.waitFor(() => expect(message()).toBeTruthy())
  message()!.click()
  await vi.waitFor(() => expect(backend.toasts).toEqual(['消息发送失败，请稍后重试']))
  await nextTick()
  expect(message()).toBeTruthy()
  app.unmount()
  backend.end()
})
