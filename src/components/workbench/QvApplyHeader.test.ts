/*
 * Checks that the header shows the current name once its page is shown again, after the stored
 * name has changed while the page was hidden.
 */
import { nextTick } from 'vue'
import { expect, it } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { mount } from '@/qv-base/testing/mount'
import { setUserInfoSync } from '@/qv-base/utils/store'
import QvApplyHeader from './QvApplyHeader.vue'

it('shows the name that the user has changed on another page', async () => {
  setUserInfoSync({ id: '1', name: '许诺' })
  const { page, root } = mount(QvApplyHeader)
  expect(root.textContent).toContain('许诺')
  hidePage(page)
  setUserInfoSync({ name: '许一诺' })
  showPage(page)
  // Vue renders the change in the next tick.
  await nextTick()
  expect(root.textContent).toContain('许一诺')
})
