/*
 * Adds a tag through the customer page and checks that saving keeps the tags the clue already had,
 * even one that can no longer be chosen.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import Detail from './index.page.vue'

it('keeps a tag of the clue that is no longer offered', async () => {
  // The clue has tags 1 and 7, but the tree offers only 1 and 2.
  const sent = answerWith({
    '/clue/tag/v1/tags': ['1', '7'].map(tagId => ({ tagId, tagName: `标签${tagId}` })),
    '/tag-tree': [
      { tagName: '关注', childrenTags: ['1', '2'].map(tagId => ({ tagId, tagName: `标签${tagId}` })) },
    ],
  })
  const info = encodeURIComponent(JSON.stringify({ clueId: '9', nickName: '周宁' }))
  const { tap } = mount(Detail, {}, `?index=1&info=${info}`)
  await tap('添加标签')
  await tap('标签2')
  await tap('确定')
  // Tag 7 must be sent along with the new 2, in a single request that names the clue.
  await expect.poll(() => sent('/batch-tag')).toMatchObject([{ clueId: '9', batchTagIds: ['1', '7', '2'] }])
})
