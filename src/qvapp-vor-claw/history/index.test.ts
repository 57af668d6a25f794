/*
 * Drives the mounted history page by tapping names against a faked back end, once for a rename and
 * once for a delete. Each test ends its fakes when it finishes, so they don't reach the next one.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import History from './index.page.vue'

// Without a layout no row is in view.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(item => slots.default({ item })),
}))

it('keeps a title that is longer than a typed one may be when nothing was changed', async () => {
  setEstateInfoSync({ id: 'p1' })
  const title = '对比一下城西和城北两个项目最近三十天的来访转化情况'
  const backend = useBackend({
    'GET /vorclaw/app/v3/conversations': { data: { items: [{ conversationId: 'a', title }] } },
  })
  onTestFinished(backend.end)
  const { tap } = mount(History)
  for (const name of [`更多：${title}`, '重命名', '确定']) await tap(name)
  // Nothing was typed before the confirmation, so the request has to carry all 25 characters and
  // not a shortened title. It is polled because it may go out after the last tap has returned.
  await expect.poll(() => backend.requests.at(-1)).toMatchObject({ method: 'PATCH', data: { title } })
})

it('drops a conversation that was deleted without an answer', async () => {
  setEstateInfoSync({ id: 'p1' })
  const items = [{ conversationId: 'a', title: '来访分析' }]
  // The delete takes the row away and then answers with an error, as when the server did the work
  // but its reply was lost. The list route is a function, so a later request sees what is left.
  const backend = useBackend({
    'GET /vorclaw/app/v3/conversations': () => ({ data: { items: [...items] } }),
    'DELETE /vorclaw/app/v3/conversations/a': () => (items.pop(), new Error('request:fail')),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { root, tap } = mount(History)
  for (const name of ['更多：来访分析', '删除']) await tap(name)
  await expect.poll(() => root.textContent).toContain('暂无历史会话')
})
