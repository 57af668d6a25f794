import { createApp } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import QvDrag from './QvDrag.vue'

// The expected numbers build on each other: 742 less 104 is the raised 638, and a tab bar takes
// off another 50 for 588. Centred, 157.5 is half of 375 less 60.
it.each([
  ['at the bottom right', {}, '305px, 742px'],
  ['above the tab bar', { existTabBar: true, gapBottom: 16 }, '305px, 676px'],
  ['in the middle', { centerX: true }, '157.5px, 742px'],
  ['raised', { isRaised: true }, '305px, 638px'],
  ['raised above the tab bar', { isRaised: true, existTabBar: true }, '305px, 588px'],
])('starts %s', (_place, options, corner) => {
  const screen = { windowWidth: 375, windowHeight: 812, statusBarHeight: 44, safeAreaInsets: { bottom: 0 } }
  onTestFinished(standIn('screen', { screenInfo: () => screen }))
  const root = document.createElement('div')
  const app = createApp(QvDrag, { slotW: 120, slotH: 120, ...options })
  app.mount(root)
  onTestFinished(() => app.unmount())
  expect(root.querySelector<HTMLElement>('.drag')!.style.transform).toBe(`translate(${corner})`)
})
