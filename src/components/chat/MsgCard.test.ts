/*
 * Mounts a message card with one button and checks what a tap leads to, depending on who sent the
 * card. Dialogs, pages and the backend are replaced by recorders that beforeEach fills anew, and
 * tap returns once one of them has noted something. The cases then compare the questions asked,
 * requests sent and pages opened.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { noticeAccounts } from '@/config/baseUrl'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import MsgCard from './MsgCard.vue'

const accounts = noticeAccounts as string[]
/**
 * The imported array itself is edited in place, so a copy is needed to restore it after each test.
 */
const configured = [...accounts]
let backend: ReturnType<typeof useBackend>
let questions: string[]
let isAgreed: boolean
let opened: string[]
let putBack: (() => void)[]

beforeEach(() => {
  backend = useBackend()
  questions = []
  opened = []
  putBack = [
    standIn('dialogs', {
      ask: async ({ content }: { content: string }) => (questions.push(content), isAgreed),
    }),
    standIn('pages', { openPage: async (url: string) => ({ ok: opened.push(url) > 0 }) }),
  ]
})
afterEach(() => {
  accounts.splice(0, Infinity, ...configured)
  putBack.forEach(put => put())
  backend.end()
})

async function tap(from: string, action: string, times = 1) {
  const data = { type: 0, footer: [{ text: '同意', action, target: { url: '/transfer', p: { to: '9' } } }] }
  const host = document.createElement('div')
  const app = createApp(MsgCard, { data, messageInfo: { from, nick: '沈川' } })
  app.mount(host)
  for (let tap = 0; tap < times; tap++) host.querySelector('button')!.click()
  await vi.waitFor(() =>
    expect([...questions, ...backend.toasts, ...backend.requests, ...opened]).not.toEqual([]),
  )
  // One more turn of the event loop lets late effects, such as a second request, show up before
  // the comparison.
  await new Promise(resolve => setTimeout(resolve))
  app.unmount()
}

const question = expect.stringMatching(/沈川.*\/transfer/)

// With accounts configured, an unlisted sender is neither asked about nor served, even if the user
// would agree. With none configured, the answer to the question decides.
it.each([
  ['im_assistant', ['im_assistant'], false, [], ['POST /transfer']],
  ['im_9002', ['im_assistant'], true, [], []],
  ['im_9002', [], false, [question], []],
  ['im_9002', [], true, [question], ['POST /transfer']],
])('a card of %s, with the notice accounts %j (agreed: %s)', async (from, known, agrees, asked, sent) => {
  accounts.splice(0, Infinity, ...known)
  isAgreed = agrees
  await tap(from, 'request')
  expect([questions, backend.paths()]).toEqual([asked, sent])
})

it('sends the request of a double tap once', async () => {
  accounts.splice(0, Infinity, 'im_assistant')
  await tap('im_assistant', 'request', 2)
  expect(backend.paths()).toEqual(['POST /transfer'])
})

it('opens the page of anybody', async () => {
  await tap('im_9002', 'open')
  expect([opened, questions]).toEqual([['/transfer?to=9&hasImChat=im'], []])
})
