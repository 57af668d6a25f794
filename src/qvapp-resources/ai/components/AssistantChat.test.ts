/*
 * Mounts whole assistant pages on a fake backend and scripted streams, and judges them by what the
 * page shows. One test follows a question whose stream fails, with two variants of what is typed
 * meanwhile. The other opens a chat with stored options and then the list of assistants.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Agent from '../agent.page.vue'
import Robot from '../robot.page.vue'
import { scriptedStreams } from '../testing/streams'

// Each row holds the end of the test's name, the text typed after sending, and the text expected
// in the field after the failure.
it.each([
  ['comes back', '', '哪些客户该跟进'],
  ['leaves the next one alone', '还有', '还有'],
])('a typed question that gets no answer %s', async (_, next, left) => {
  const server = scriptedStreams()
  const backend = useBackend({
    'POST /ai-agent/chat/open': { data: { chatId: 'c', agentId: 'a' } },
    'GET /ai-agent/agent/a': { data: { id: 'a', name: '助理' } },
  })
  // Runs after a failed expectation too, so the fakes don't leak into the next test.
  onTestFinished(() => {
    backend.end()
    vi.unstubAllGlobals()
  })
  const { root, tap } = mount(Robot)
  const field = root.querySelector('textarea')!
  await vi.waitFor(() => expect(field.disabled).toBe(false))
  await typeInto(field, '哪些客户该跟进')
  await tap('发送')
  // Sending clears the field; typing earlier would lose the next text.
  await vi.waitFor(() => expect(field.value).toBe(''))
  await typeInto(field, next)
  await server.fail()
  // Part of `streamTexts.failed`, the note for a stream error.
  await vi.waitFor(() => expect(root.textContent).toContain('连接出现异常'))
  await vi.waitFor(() => expect(field.value).toBe(left))
})

it('offers no assistant that needs a customer, and shows a stored choice whose values are numbers', async () => {
  scriptedStreams()
  const module = 'common'
  const values = [0, 1, ''].map(value => ({ value, name: `语气${value}` }))
  const promptOptions = [{ variable: 'tone', label: '语气', values }]
  const options = [{ option: 'tone', values: ['0', ''] }]
  const backend = useBackend({
    'POST /ai-agent/agent/list': {
      data: {
        content: [
          { id: 'a', module, name: '通用助理' },
          { id: 'b', module: 'agent_ai_portrait_assistant', name: '画像助理' },
        ],
      },
    },
    'POST /ai-agent/chat/open': { data: { chatId: 'c', agentId: 'a' } },
    'GET /ai-agent/chat/c': { data: { chatId: 'c', agentId: 'a', options } },
    'GET /ai-agent/agent/a': { data: { id: 'a', module, name: '助理', promptOptions } },
  })
  onTestFinished(() => {
    backend.end()
    vi.unstubAllGlobals()
  })
  const { root, tap } = mount(Agent)
  // getLabel gives this name when the stored '0' is matched to the number 0; without a match it
  // would give the label 语气.
  await tap('语气0')
  // A function, so that each retry of waitFor reads the page anew.
  const checked = () => [...root.querySelectorAll('[aria-checked=true]')].map(one => one.textContent)
  await vi.waitFor(() => expect(checked()).toEqual(['语气0', '语气']))
  await tap('切换智能体')
  await vi.waitFor(() => expect(root.textContent).toContain('通用助理'))
  // Checked only once the other assistant is listed, since before that the absence would prove
  // nothing.
  expect(root.textContent).not.toContain('画像助理')
})
