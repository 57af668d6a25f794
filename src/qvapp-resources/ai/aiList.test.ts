/*
 * Mounts two list pages against a fake backend. The first test makes the replies for two held rows
 * arrive in the wrong order, and the second opens a conversation whose agent id comes only from
 * the detail request.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import AgentList from './aiList.page.vue'
import { readLaunchRecord } from './chat/launch'
import ChatList from './dalkList.page.vue'

it('offers the pin of the agent that was held down last', async () => {
  // The promise runs its executor at once, so `answerFirst` is the real resolver before any
  // request is made.
  let answerFirst = () => {}
  const isSlow = new Promise<void>(resolve => (answerFirst = resolve))
  const backend = useBackend({
    'POST /ai-agent/agent/list': {
      data: { content: ['甲', '乙'].map((name, id) => ({ id, name, module: `m${id}` })) },
    },
    'GET /saas/app/page-config/top-up': ({ data }) =>
      data.path.endsWith('m0') ? isSlow.then(() => ({})) : { data: { id: '9', ifHidden: false } },
  })
  // Only the timeout functions are faked, so the test can advance a press by hand.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => {
    vi.useRealTimers()
    backend.end()
  })
  const { root } = mount(AgentList)
  await vi.advanceTimersByTimeAsync(0)
  for (const row of root.querySelectorAll('[data-row]')) {
    row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    await vi.advanceTimersByTimeAsync(1000)
    row.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  }
  // The reply for 甲 arrives after the one for 乙 and must not replace what the dialog shows.
  answerFirst()
  await vi.advanceTimersByTimeAsync(0)
  expect(root.querySelector('[role=dialog]')?.textContent).toContain('乙')
  expect(root.querySelector('.action')?.textContent?.trim()).toBe('取消置顶')
})

it('reopens a conversation whose row only names its agent', async () => {
  const backend = useBackend({
    'POST /ai-agent/chat/list': { data: [{ id: 'c', name: '户型问答', module: 'm', agentName: '甲' }] },
    'GET /ai-agent/chat/c': { data: { chatId: 'c', agentId: 'a' } },
  })
  onTestFinished(backend.end)
  const { tap } = mount(ChatList, {}, '?module=m')
  await tap('户型问答')
  // Polls because the record is written only after the detail request has answered.
  await expect.poll(readLaunchRecord).toMatchObject({ module: 'm', chatId: 'c', agentId: 'a' })
})
