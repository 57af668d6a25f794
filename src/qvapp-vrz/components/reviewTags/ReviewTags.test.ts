/*
 * Opens the tag popup through the customer actions, as a card would, and compares what is sent to
 * '/bind-tag' with what was tapped. The cases cover a failed save, tags changed elsewhere since
 * the card was loaded, and how a chosen tag is marked. `answerWith` supplies the responses and
 * returns `sent`, which gives the requests made to a path.
 */
import { h } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { mount } from '@/qv-base/testing/mount'
import CustomerActionPopups from '../customerActions/CustomerActionPopups.vue'
import ReviewGroupTag from '../reviewGroupTag/index.vue'

it('keeps the chosen tags on screen until they are saved', async () => {
  // Declines to give up the changes, so Escape leaves the popup open with its choice.
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  // The first save fails and the second goes through.
  const sent = answerWith({
    '/tag-tree': [{ tagName: '关注', childrenTags: [{ tagId: '1', tagName: '学区' }] }],
    '/bind-tag': vi.fn().mockImplementationOnce(failsWith('-88')),
  })
  // Assigned in `setup`, which runs during `mount`, so it is ready for the lines after it.
  let actions!: ReturnType<typeof useCustomerActions>
  const { root, tap } = mount({
    setup() {
      actions = useCustomerActions({ offers: () => [], onChange() {} })
      return () => h(CustomerActionPopups, { actions })
    },
  })
  await actions.run('bq', { cusId: '1', tagList: [] })
  await tap('学区')
  root.querySelector('[role=dialog]')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  await expect.poll(() => ask.mock.calls.length).toBe(1)
  await tap('确定')
  await expect.poll(() => sent('/bind-tag')).toHaveLength(1)
  // The popup is locked while a save runs; a second tap before it is released would not count.
  await expect.poll(() => root.querySelector('[inert]')).toBeNull()
  await tap('确定')
  // Two requests with the same tag show that the choice survived the failure.
  await expect.poll(() => sent('/bind-tag')).toMatchObject([1, 2].map(() => ({ tags: [{ tagId: '1' }] })))
  await expect.poll(() => actions.tags.popup.show).toBe(false)
})

it('adds a tag to those that the customer has now, and sends nothing without a change', async () => {
  const tagged = (id: string, tagName: string) => ({
    tagName: '活动',
    childrenTags: [{ tagId: id, tagName }],
  })
  // The card below knows tag 7 alone, while the customer now has 7 and 8.
  const sent = answerWith({
    '/tag-tree': [{ tagName: '关注', childrenTags: [{ tagId: '1', tagName: '学区' }] }],
    // The second one is a colleague's, and the project no longer offers either.
    '/single-info': { tagList: [tagged('7', '开盘日'), tagged('8', '样板间')] },
  })
  let actions!: ReturnType<typeof useCustomerActions>
  const { tap } = mount({
    setup() {
      actions = useCustomerActions({ offers: () => [], onChange() {} })
      return () => h(CustomerActionPopups, { actions })
    },
  })
  const card = { oppId: '2', cusId: '1', tagList: [tagged('7', '开盘日')] }
  await actions.run('bq', card)
  await tap('确定')
  await expect.poll(() => actions.tags.popup.show).toBe(false)
  // Confirming an unchanged choice closes the popup without a request.
  expect(sent('/bind-tag')).toEqual([])

  // Opened with the same outdated card on purpose: tag 8 can only come from '/single-info'.
  // Sending just 1 and 7 would drop the colleague's tag.
  await actions.run('bq', card)
  await tap('学区')
  await tap('确定')
  await expect
    .poll(() => sent('/bind-tag'))
    .toMatchObject([{ tags: [{ tagId: '1' }, { tagId: '7' }, { tagId: '8' }] }])
})

it.each([null, 0, 1, 2])('shows that a tag of the source %s is chosen', tagSource => {
  // Both tags share the source, so the chosen id alone can make the difference between them.
  const childrenTags = ['1', '2'].map(tagId => ({ tagId, tagName: tagId, tagSource }))
  const { root } = mount(ReviewGroupTag, { groupTag: { childrenTags }, selectedIds: ['1'] })
  const pressed = [...root.querySelectorAll('button')].map(tag => tag.getAttribute('aria-pressed'))
  expect(pressed).toEqual(['true', 'false'])
})
