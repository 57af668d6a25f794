import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Robot from '../robot.page.vue'
import { scriptedStreams } from '../testing/streams'

it.each([
  ['comes back', '', '哪些客户该跟进'],
  ['leaves the next one alone', '还有', '还有'],
])('a typed question that gets no answer %s', async (_, next, left) => {
  const server = scriptedStreams()
  const backend = useBackend({
    'POST /ai-agent/chat/open': { data: { chatId: 'c', agentId: 'a' } },
    'GET /ai-agent/agent/a': { data: { id: 'a', name: '助理' } },
  })
  onTestFinished(() => {
    backend.end()
    vi.unstubAllGlobals()
  })
  const { root, tap } = mount(Robot)
  const field = root.querySelector('textarea')!
  await vi.waitFor(() => expect(field.disabled).toBe(false))
  await typeInto(field, '哪些客户该跟进')
  await tap('发送')
  await vi.waitFor(() => expect(field.value).toBe(''))
  await typeInto(field, next)
  await server.fail()
  await vi.waitFor(() => expect(root.textContent).toContain('连接出现异常'))
  await vi.waitFor(() => expect(field.value).toBe(left))
})
