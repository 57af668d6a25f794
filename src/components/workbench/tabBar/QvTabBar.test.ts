import { createApp, h, nextTick } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { getActiveTabId, setActiveTabId, tabBarEvents } from '@/qv-base/utils/globalData'
import { setTabMenus, type MenuItem } from '@/qv-base/utils/gutils'
import { tabbar } from '@/qv-base/utils/hlv'
import { setAllMenu } from '@/qv-base/utils/store'
import QvTabBar from './QvTabBar.vue'

vi.mock('@/platform/pages', async original => ({
  ...(await original<typeof import('@/platform/pages')>()),
  onPageShow: () => {},
  pageStack: () => [{ route: 'pages/workbench/index' }],
}))

const closings: (() => void)[] = []
afterEach(() => closings.splice(0).forEach(close => close()))

function mountBar() {
  let bar: any
  const root = document.createElement('div')
  const app = createApp({ render: () => h(QvTabBar, { ref: (one: any) => (bar = one) }) })
  app.mount(root)
  closings.push(() => app.unmount())
  return { root, bar }
}
const tabOf = (pagePath: string) => ({ id: pagePath, text: pagePath, pagePath }) as MenuItem

it('shows the applications of the project that a jump has opened', async () => {
  setTabMenus(['/a', '/b'].map(tabOf))
  const { root } = mountBar()
  const texts = () => [...root.querySelectorAll('nav .text')].map(({ textContent }) => textContent)
  setTabMenus(['/a', '/c'].map(tabOf))
  events.emit(tabBarEvents.upTabBar, {})
  await nextTick()
  expect(texts()).toEqual(['/a', '/c'])
  // Signing out empties the menus before the page is gone.
  setTabMenus([])
  events.emit(tabBarEvents.upTabBar, {})
  await nextTick()
  expect(texts()).toEqual(['/a', '/c'])
})

it('marks "more" while an application behind it has something new', async () => {
  setTabMenus([tabOf('/a'), { ...tabOf('/more'), contentType: 'popup' }])
  const { root } = mountBar()
  const marked = () => [...root.querySelectorAll('nav button:has(i)')].map(({ textContent }) => textContent)
  closings.push(() => tabbar.hideTabBarAllRedDot())
  closings.push(() => setAllMenu([]))
  setAllMenu([tabOf('message')])
  tabbar.showTabBarRedDot('gone')
  await nextTick()
  expect(marked()).toEqual([])
  tabbar.showTabBarRedDot('message')
  await nextTick()
  expect(marked()).toEqual(['/more'])
  tabbar.hideTabBarRedDot('message')
  tabbar.showTabBarRedDot('/a')
  await nextTick()
  expect(marked()).toEqual(['/a'])
})

it('keeps the mark on the page that is there when a tab does not open, unless another was tapped since', async () => {
  const answers: ((moved: unknown) => void)[] = []
  const relaunch = () => new Promise(answer => answers.push(answer))
  closings.push(standIn('pages', { relaunch }))
  const tabs = ['/pages/workbench/index', '/missing', '/there'].map(tabOf)
  setTabMenus(tabs)
  setActiveTabId(tabs[0].id)
  const { bar } = mountBar()
  await nextTick()
  const tap = (id: string) => bar.changeItem(tabs.find(tab => tab.id === id))
  const refused = { ok: false }

  const missing = tap('/missing')
  expect(getActiveTabId()).toBe('/missing')
  await expect.poll(() => answers).toHaveLength(1)
  answers[0](refused)
  await missing
  expect(getActiveTabId()).toBe(tabs[0].id)

  const again = tap('/missing')
  void tap('/there')
  await expect.poll(() => answers).toHaveLength(3)
  answers[1](refused)
  await again
  expect(getActiveTabId()).toBe('/there')
})

it("has the picture of a tab's other state before the first tap", async () => {
  const fetched: string[] = []
  vi.stubGlobal(
    'Image',
    class {
      set src(address: string) {
        fetched.push(address)
      }
    },
  )
  closings.push(() => vi.unstubAllGlobals())
  const tabs = ['/a', '/b'].map(path => ({
    ...tabOf(path),
    iconPath: `${path}.png`,
    selectedIconPath: `${path}-on.png`,
  }))
  setTabMenus(tabs)
  setActiveTabId('/a')
  mountBar()
  await vi.waitFor(() => expect(fetched).toEqual(['/a.png', '/b-on.png']))
})
