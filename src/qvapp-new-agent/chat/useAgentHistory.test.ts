/*
 * Exercises the history loader against a fake backend whose answer for one path is swapped between
 * calls. openHistory runs the loader in its own effect scope, so stopping that scope at the end of
 * a test outdates a read still under way before the backend ends.
 */
import { expect, it, onTestFinished } from 'vitest'
import { effectScope } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { useAgentHistory } from './useAgentHistory'

const path = 'GET /new-agent/conversations/c/turns'
const turn = (status: string, content = '') => ({
  ...{ turn_id: 't', active_run_id: 'r', status },
  ...{ user_message: { content: '问' }, assistant_message: { content } },
})
const page = (...turns: object[]) => ({ data: { turns, hasMore: false } })

function openHistory() {
  const backend = useBackend()
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    backend.end()
  })
  const position = { keepPlace() {}, showMessage() {} }
  const loader = scope.run(() => useAgentHistory(() => ({ id: 'c', agentId: 'a' }), position))!
  return { backend, ...loader }
}

it('reports only the failure of a read that the user asked for', async () => {
  const { backend, history, ...loader } = openHistory()
  backend.answers[path] = { code: '500', msg: 'No message available' }
  loader.resetHistoryState()
  // The reset does not hand back its promise, so the test polls. Going on while loading is still
  // true would make loadOlderHistory return at once.
  await expect.poll(() => history.loading).toBe(false)
  expect(backend.toasts).toEqual([])
  await loader.loadOlderHistory()
  expect(backend.toasts).toEqual(['历史加载失败'])
  backend.answers[path] = page(turn('completed', '答'))
  // The count failed before, so this pull counts first and then reads the page; one answer serves
  // both.
  await loader.loadOlderHistory()
  expect(history.messages).toMatchObject([{ text: '问' }, { text: '答' }])
})

it('shows a reply that was still being written once it is complete, and keeps it when the refresh fails', async () => {
  const { backend, history, ...loader } = openHistory()
  backend.answers[path] = page(turn('running', '一半'))
  await loader.loadOlderHistory()
  backend.answers[path] = { code: '500', msg: '服务繁忙' }
  await loader.refreshHistory()
  expect(history.messages).toMatchObject([{}, { text: '一半', status: 'streaming' }])
  backend.answers[path] = page(turn('completed', '全文'))
  // Both answers use turn 't', so the refresh swaps the rows in place by role and turn instead of
  // adding new ones.
  await loader.refreshHistory()
  expect(history.messages).toMatchObject([{}, { text: '全文', status: 'done' }])
  expect(backend.toasts).toEqual(['服务繁忙'])
})
