/*
 * Checks that the summary history keeps the right entry when a regeneration overlaps with other
 * requests or loses its answer. Each test taps the retry button of a failed summary and controls
 * what the history endpoint returns around that moment: an outdated list, a later page that has
 * changed, or no connection at all.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import SummaryHistory from './index.page.vue'

it('keeps a regenerated summary when a list from before it arrives', async () => {
  const staff = '/staff/app/sales-center/staff/5/detail'
  const history = `GET ${staff}/summary/history`
  const failed = { taskId: '1', summaryStatus: 'FAILED', retryable: true }
  const before = { data: { items: [failed], hasMore: false } }
  const backend = useBackend({
    [`GET ${staff}/info`]: { data: { canViewHistoryAndRecords: true } },
    [history]: before,
    [`POST ${staff}/summary/history/1/retry`]: { data: { retryTaskId: '2' } },
  })
  onTestFinished(backend.end)
  const { page, root, tap } = mount(SummaryHistory, {}, '?targetUserId=5')
  await expect.poll(() => root.textContent, { message: backend.paths().join() }).toContain('重新生成')

  let arrive = () => {}
  // From here on the history request hangs until arrive() is called, and then brings the list as
  // it was before the retry.
  backend.answers[history] = () => new Promise(done => (arrive = () => done(before)))
  await tap('重新生成')
  // Not awaited yet, because the reload has to be under way while the retry is accepted.
  const reload = page.hooks.pullDown[0]()
  // The toast proves that the retry went through before the outdated list is let in; without this
  // wait the order would be left to chance.
  await expect.poll(() => backend.toasts).toEqual(['已提交重新生成'])
  arrive()
  await reload
  await expect.poll(() => root.textContent).toContain('总结生成中')
  expect(root.textContent).not.toContain('重新生成')
})

it('shows the new summary of a regeneration that got no answer, on a later page, too', async () => {
  const staff = '/staff/app/sales-center/staff/5/detail'
  // Only the second page has a retryable entry, so the tap on the button below can't hit the first
  // page.
  const pages = [
    { items: [{ taskId: '1', summaryStatus: 'FAILED' }], hasMore: true, nextCursorId: '1' },
    { items: [{ taskId: '2', summaryStatus: 'FAILED', retryable: true }], hasMore: false },
  ]
  const backend = useBackend({
    [`GET ${staff}/info`]: { data: { canViewHistoryAndRecords: true } },
    [`GET ${staff}/summary/history`]: ({ data }) => ({ data: pages[data.cursorId ? 1 : 0] }),
    // The retry takes effect on the stored page but its caller gets an error, as when the answer
    // is lost on the way. Only reading that page again can reveal task 3.
    [`POST ${staff}/summary/history/2/retry`]: () => {
      pages[1].items = [{ taskId: '3', summaryStatus: 'PROCESSING', retryable: false }]
      return new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const { page, root, tap } = mount(SummaryHistory, {}, '?targetUserId=5')
  await expect.poll(() => root.textContent).toContain('总结生成失败')
  for (const loadMore of page.hooks.reachBottom) void loadMore()
  await tap('重新生成')
  await expect.poll(() => root.textContent).toContain('总结生成中')
})

it('loads further pages after a regeneration without a network', async () => {
  const staff = '/staff/app/sales-center/staff/5/detail'
  const items = [{ taskId: '1', summaryStatus: 'FAILED', retryable: true }]
  const lost = new Error('request:fail')
  let isOffline = false
  const backend = useBackend({
    [`GET ${staff}/info`]: () => (isOffline ? lost : { data: { canViewHistoryAndRecords: true } }),
    [`GET ${staff}/summary/history`]: ({ data }) =>
      data.cursorId
        ? { data: { items: [], hasMore: false } }
        : { data: { items, hasMore: true, nextCursorId: '1' } },
    // The comma expression cuts the connection first and then fails the retry, so the info and the
    // retry fail from this moment on.
    [`POST ${staff}/summary/history/1/retry`]: () => ((isOffline = true), lost),
  })
  onTestFinished(backend.end)
  const { page, root, tap } = mount(SummaryHistory, {}, '?targetUserId=5')
  await tap('重新生成')
  await expect.poll(() => root.textContent).toContain('点击重试')
  isOffline = false
  for (const loadMore of page.hooks.reachBottom) void loadMore()
  // The cursor '1' came with the first page. Seeing it in the last request shows that the failed
  // regeneration did not lose the place in the list.
  await expect.poll(() => backend.requests.at(-1)?.data.cursorId).toBe('1')
})
