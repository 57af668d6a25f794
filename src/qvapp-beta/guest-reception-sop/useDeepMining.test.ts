/*
 * Comments twice on the same explanation while the first request fails. Before posting again, the
 * comment list has to be searched for the user's own earlier comment.
 */
import { expect, it, onTestFinished } from 'vitest'
import { type SentRequest, useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import { useDeepMining } from './useDeepMining'

it.each([
  ['stored', 1],
  // A colleague has posted the same explanation before.
  ['lost', 2],
])('posts an explanation once, though the answer to a %s comment never came', async (fate, posts) => {
  setLoginInfoSync({ userinfo: { id: '1' } } as never)
  // The text is the same but the author is user 2, so it must not pass for a comment of user 1.
  const comments = [{ commentatorId: '2', comments: '看重学区' }]
  let sent = 0
  const backend = useBackend({
    'POST /panke/panke/sop/deeplyExplore': { data: '看重学区' },
    'GET /customer/comment/field-list': () => ({ data: comments }),
    'POST /customer/comment': ({ data }: SentRequest) => {
      if (sent++) return {}
      // In the stored case the comment appears under user 1, and the second try succeeds without a
      // post. In the lost case it has to post again, which makes 2.
      if (fate === 'stored') comments.push({ commentatorId: '1', comments: data.comments })
      return new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const info = { fieldId: '1', title: '关注点', bizValueType: 3, value: '学区' }
  const { result } = mountSetup(() => useDeepMining({ info, sopId: '5', vorId: '7' }))
  result.load()
  await expect.poll(() => result.result.data).toBe('看重学区')
  await result.comment()
  expect(backend.toasts).not.toContain('评论成功')
  await result.comment()
  expect([sent, backend.toasts.at(-1)]).toEqual([posts, '评论成功'])
})
