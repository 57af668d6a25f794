/*
 * Loses the answer to a posted comment and checks that the list decides what happened: a comment
 * found there counts as stored, any other may be sent again. The first test goes through the
 * popup, the second calls the composable directly to change the field in the middle of a post.
 */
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
])('stores a comment once when its first sending got no answer and %s', async (_, commentatorId, repeats) => {
  setUserInfoSync({ id: '9' })
  // The same words by the same user are there from the start, so finding them is no proof that the
  // new comment was stored.
  const list = [{ commentId: '1', commentatorId: '9', comments: '已联系' }]
  const backend = useBackend({
    'GET /customer/comment/list': () => ({ data: [...list] }),
    'POST /customer/comment': () => {
      // An empty id stores nothing, '8' adds a colleague's comment and '9' the user's own; the
      // answer is lost in each case.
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
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe(repeats ? '网络开小差～' : '评论成功'))
  // The text stays in the field only when it still has to be sent.
  expect(field!.value).toBe(repeats ? '已联系' : '')

  // Counts from here on, so the first sending is not included.
  const send = vi.fn(() => ({}))
  backend.answers['POST /customer/comment'] = send
  if (repeats) await tap('发送')
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('评论成功'))
  expect(send).toHaveBeenCalledTimes(repeats)

  // The same words, on purpose.
  await typeInto(field, '已联系')
  // A repeat that the user typed again must go out: one call in all after a stored comment, two
  // after a lost one.
  await tap('发送')
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(repeats + 1))
})

it('takes no comment on another field, opened meanwhile, for one that never arrived', async () => {
  setUserInfoSync({ id: '9' })
  let targetId = 'empty'
  const backend = useBackend({
    'GET /customer/comment/field-list': ({ data }) => ({
      data: data.fieldId === 'budget' ? [{ commentId: '1', commentatorId: '9', comments: '已联系' }] : [],
    }),
    'POST /customer/comment': async () => {
      // The field changes while the post is under way, and the list now shows a comment with the
      // same words and author that was not there before.
      targetId = 'budget'
      await comments.load()
      return new Error('offline')
    },
  })
  onTestFinished(backend.end)
  const comments = useLoad(() => getFieldComments('1', targetId))
  await comments.load()
  const post = useCommentPost(
    () => ({ vorId: '1', targetId }),
    () => comments,
  )
  // The failure has to reach the caller instead of passing for a success.
  await expect(post('已联系')).rejects.toMatchObject({ code: '-88' })
})
