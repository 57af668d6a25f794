import { createApp, h, nextTick } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { getActiveTabId, setActiveTabId } from '@/qv-base/utils/globalData'
import { setTabMenus, type MenuItem } from '@/qv-base/utils/gutils'
import QvTabBar from './QvTabBar.vue'

vi.mock('@/platform/pages', async original => ({
  ...(await original<typeof import('@/platform/pages')>()),
  onPageShow: () => {},
  pageStack: () => [{ route: 'pages/workbench/index' }],
}))

const closings: (() => void)[] = []
afterEach(() => closings.splice(0).forEach(close => close()))

it('keeps the mark on the page that is there when a tab does not open, unless another was tapped since', async () => {
  const answers: ((moved: unknown) => void)[] = []
  const relaunch = () => new Promise(answer => answers.push(answer))
  closings.push(standIn('pages', { relaunch }))
  const tabs = ['/pages/workbench/index', '/missing', '/there'].map(
    pagePath => ({ id: pagePath, pagePath }) as MenuItem,
  )
  setTabMenus(tabs)
  setActiveTabId(tabs[0].id)
  let bar: any
  const app = createApp({ render: () => h(QvTabBar, { ref: (one: any) => (bar = one) }) })
  app.mount(document.createElement('div'))
  closings.push(() => app.unmount())
  await nextTick()
  const tap = (id: string) => bar.changeItem(tabs.find(tab => tab.id === id))
  const refused = { ok: false }

  const missing = tap('/missing')
  expect(getActiveTabId()).toBe('/missing')
  answers[0](refused)
  await missing
  expect(getActiveTabId()).toBe(tabs[0].id)

  const again = tap('/missing')
  void tap('/there')
  answers[1](refused)
  await again
  expect(getActiveTabId()).toBe('/there')
})
