import { expect, it, onTestFinished, vi } from 'vitest'
import { getFieldComments } from '@/api/customerCommentApi'
import { useLoad } from '@/composables/useLoad'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { setUserInfoSync } from '@/qv-base/utils/store'
import AllCommentPop from '@/qvapp-customer/components/AllCommentPop.vue'
import { useCommentPost } from './useCommentPost'

it.each([
  ['was stored', '9', 0],
  ['never arrived', '', 1],
  ["never arrived, but a colleague's like it did", '8', 1],
])('stores a comment once when its first sending got no answer and %s', async (_, commentatorId, times) => {
  setUserInfoSync({ id: '9' })
  const list = [{ commentId: '1', commentatorId: '9', comments: '已联系' }]
  const backend = useBackend({
    'GET /customer/comment/list': () => ({ data: [...list] }),
    'POST /customer/comment': () => {
      if (commentatorId) list.push({ commentId: '2', commentatorId, comments: '已联系' })
      return new Error('offline')
    },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(AllCommentPop, { visible: true, vorId: '1' })
  await vi.waitFor(() => expect(root.textContent).toContain('已联系'))
  const field = root.querySelector('textarea')
  await typeInto(field, '已联系')
  await tap('发送')
  await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
  expect(field!.value).toBe('已联系')

  const send = vi.fn(() => ({}))
  backend.answers['POST /customer/comment'] = send
  await tap('发送')
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('评论成功'))
  expect(send).toHaveBeenCalledTimes(times)
})

it('asks of each target again whether its comment was stored, until there is an answer', async () => {
  const path = 'POST /customer/comment'
  const listPath = 'GET /customer/comment/field-list'
  setUserInfoSync({ id: '9' })
  const stored: { commentId: string; commentatorId: string; targetId: string; comments: string }[] = []
  const list = ({ data }: { data: { fieldId: string } }) => ({
    data: stored.filter(({ targetId }) => targetId === data.fieldId),
  })
  const backend = useBackend({
    [listPath]: list,
    [path]({ data }) {
      stored.push({ ...data, commentId: String(stored.length), commentatorId: '9' })
      return new Error('offline')
    },
  })
  onTestFinished(backend.end)
  let targetId = 'a'
  const comments = useLoad(() => getFieldComments('1', targetId))
  const post = useCommentPost(
    () => ({ vorId: '1', targetId }),
    () => comments,
  )
  const sent = () => post('已联系').catch(() => 'failed')

  for (targetId of ['a', 'b']) {
    await comments.load()
    expect(await sent()).toBe('failed')
  }
  backend.answers[listPath] = new Error('offline')
  expect(await sent()).toBe('failed')
  backend.answers[listPath] = list
  expect(await sent()).toBeUndefined()
  expect(stored.map(one => one.targetId)).toEqual(['a', 'b'])
})
