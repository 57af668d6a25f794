/*
 * Mounts the learning page as the first of the user's tabs and expects its navigation to name the
 * customer tab, so that nobody is stuck there.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { menuCatalogue, setTabMenus } from '@/qv-base/utils/gutils'
import { setAllMenu } from '@/qv-base/utils/store'
import Learning from './index.page.vue'

it('leads on to the other tabs where it is the first one', () => {
  const { APP_LEARNING, APP_CUSTOMER, more } = menuCatalogue
  const tabs = [APP_LEARNING, APP_CUSTOMER, more]
  setAllMenu(tabs)
  setTabMenus(tabs)
  const { root } = mount(Learning)
  expect(root.querySelector('nav')?.textContent).toContain('客户')
})
