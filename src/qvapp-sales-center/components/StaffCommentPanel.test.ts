import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import StaffCommentPanel from './StaffCommentPanel.vue'

it('takes no words that a comment under way would lose, and gives it back after a refusal', async () => {
  const backend = useBackend({
    'GET /staff/app/sales-center/staff/5/detail/comments': { data: { items: [], hasMore: false } },
  })
  onTestFinished(backend.end)
  let respond = (_: object) => {}
  backend.answers['POST /staff/app/sales-center/staff/5/detail/comments'] = () =>
    new Promise(done => (respond = done))
  const { root, tap } = mount(StaffCommentPanel, { targetUserId: '5' })
  const field = () => root.querySelector('textarea')
  const isLocked = () => !!field()?.closest('[inert]')

  await tap('写下你的评论…')
  await typeInto(field(), '开场很自然')
  await tap('发送')
  await vi.waitFor(() => expect(isLocked()).toBe(true))
  respond({ code: '500', msg: '服务繁忙' })
  await vi.waitFor(() => expect(isLocked()).toBe(false))
  expect(field()!.value).toBe('开场很自然')

  await tap('发送')
  await vi.waitFor(() => expect(isLocked()).toBe(true))
  respond({ data: { id: '1', content: '开场很自然', authorUserId: '9' } })
  await vi.waitFor(() => expect(root.querySelector('[role=dialog]:not(.panel-leave-active)')).toBeNull())
  expect(root.textContent).toContain('开场很自然')
})
