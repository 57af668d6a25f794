/*
 * Mounts the report page against a fake backend and checks what it shows when a request changes
 * the data but its answer is lost. In both tests the handler alters the records first and then
 * returns an error, so the page can learn the outcome only by reading the list again.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { carryOut } from '@/composables/useReread'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Reports from './index.page.vue'

const agent = '/agent-survey/agents/report'

function openReports(records: object[]) {
  const backend = useBackend({
    'POST /report-agent/threads': { data: { thread_id: 't' } },
    // Reads the shared array on each request and answers with a copy, so a later list shows what
    // the other handlers changed.
    [`POST ${agent}/list`]: () => ({ data: { records: [...records] } }),
    [`POST ${agent}/generate/start`]: () => {
      records.unshift({ id: '2', title: '持销期报告', reportStatus: 'ANALYZING' })
      return new Error('request:fail')
    },
    [`DELETE ${agent}/1`]: () => (records.pop(), new Error('request:fail')),
  })
  onTestFinished(backend.end)
  return mount(Reports)
}

it('shows a report that was started without an answer, so that nobody starts it again', async () => {
  const { root, tap } = openReports([])
  await tap('开始分析')
  await expect.poll(() => root.textContent).toContain('持销期报告')
})

it('drops a report that was deleted without an answer, and asks no longer', async () => {
  // The spy keeps the promise that carryOut returns, so the last expectation can check how the
  // confirmed question ended.
  const onConfirm = vi.fn(question => carryOut(question.onConfirm))
  onTestFinished(standIn('dialogs', { ask: async (question: any) => onConfirm(question) }))
  const { root, tap } = openReports([{ id: '1', title: '开盘期报告', reportStatus: 'COMPLETED' }])
  await tap('删除')
  await expect.poll(() => root.textContent).toContain('暂无报告')
  // False would leave the question open for another try.
  await expect(onConfirm.mock.results[0].value).resolves.toBe('unsure')
})
