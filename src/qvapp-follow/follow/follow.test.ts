/*
 * Mounts the follow-up page on a page stack of one and of two pages, and expects the back button
 * only where there is a page to go back to.
 */
import { expect, it, onTestFinished } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Follow from './follow.page.vue'

it.each([
  ['as a tab', 1, false],
  ['opened from the data board', 2, true],
])('%s, has a way back: %j', (_, pages, hasBack) => {
  onTestFinished(useBackend().end)
  // The stack is shared by the module, so it is emptied in place for the next test.
  onTestFinished(() => void stack.splice(0))
  for (let page = 0; page < pages; page++) stack.push(makePage('/qvapp-follow/follow/follow'))
  const { root } = mount(Follow)
  expect(!!root.querySelector('[aria-label="返回"]')).toBe(hasBack)
})
