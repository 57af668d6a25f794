/*
 * Mounts the comment panel against a fake backend and drives it by taps and typing. The first test
 * keeps the POST open by hand, so that the locked field can be watched, then answers with a
 * refusal and, after a second send, with a success. The second test stores the comment but loses
 * the answer, so the panel has to find the new comment by reading the list again.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import StaffCommentPanel from './StaffCommentPanel.vue'

it('takes no words that a comment under way would lose, and gives it back after a refusal', async () => {
  const backend = useBackend({
    'GET /staff/app/sales-center/staff/5/detail/comments': { data: { items: [], hasMore: false } },
  })
  onTestFinished(backend.end)
  // Each POST puts its own resolver here, so a call settles the newest request.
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
  // A closing dialog stays in the DOM while its leave transition runs, so one with the leave class
  // counts as gone.
  await vi.waitFor(() => expect(root.querySelector('[role=dialog]:not(.panel-leave-active)')).toBeNull())
  expect(root.textContent).toContain('开场很自然')
})

it('lists a comment that was stored though its answer got lost, and keeps the open replies', async () => {
  const url = '/staff/app/sales-center/staff/5/detail/comments'
  const items = [{ id: '1', content: '开场很自然', authorUserId: '9', replyCount: 1 }]
  const backend = useBackend({
    // A function with a copy of the array makes each read answer with what is stored at that time.
    [`GET ${url}`]: () => ({ data: { items: [...items], hasMore: false } }),
    [`GET ${url}/1/replies`]: { data: { items: [{ id: '2', content: '谢谢' }], hasMore: false } },
    [`POST ${url}`]() {
      items.unshift({ id: '3', content: '语速可以慢一点', authorUserId: '9', replyCount: 0 })
      return new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(StaffCommentPanel, { targetUserId: '5' })
  await tap('展开 1 条回复')
  await vi.waitFor(() => expect(root.textContent).toContain('谢谢'))
  await tap('写下你的评论…')
  await typeInto(root.querySelector('textarea'), '语速可以慢一点')
  await tap('发送')
  await vi.waitFor(() => expect(root.querySelector('.staff-stack')!.textContent).toContain('语速可以慢一点'))
  await vi.waitFor(() => expect(root.textContent).toContain('谢谢'))
})
